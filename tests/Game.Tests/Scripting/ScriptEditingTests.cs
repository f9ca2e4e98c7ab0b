using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Scripting;
using Xunit;

namespace Rollendra.Game.Tests.Scripting;

public class ScriptEditingTests
{
    /// <summary>Eight nodes, written as in <see cref="ScriptNotation"/>.</summary>
    private readonly ScriptGraphEditor editor = new()
    {
        Graph = ScriptNotation.Parse("a:if b:for c:add d:add k:float=1 red:color=0xFF0000FF h:currentgameobject p:position "
            + "a>b>c k.value>c.a k.value>d.a"),
    };

    private Node this[string name] => editor.Graph.Find(node => node.Name == name)!;

    [Fact]
    public void Refused_edits_leave_the_graph_as_it_is()
    {
        editor.OnGraphChanged += () => Assert.Fail("The graph has changed.");

        // The graph runs a, b and c in this order. The inputs "a" of c and d get the value of k.
        (Action Edit, string Message)[] refused =
        [
            (() => editor.ConnectRuns(this["d"], this["d"]), "Loops are illegal"),
            (() => editor.ConnectRuns(this["c"], this["a"]), "Loops are illegal"),
            (() => editor.ConnectRuns(this["a"], "TRUE", this["c"]), "Loops are illegal"), // c already follows a
            (() => editor.ConnectRuns(this["c"], this["c"].Outputs[0], this["d"]), "field [result] does not exist on node [Add]"),
            (() => editor.ConnectRuns(this["a"], new Node { Name = "x" }), "Node [x] does not exist in graph."),
            (() => editor.AddNode(this["a"]), "Node [a] is already present"),
            (() => editor.ConnectProperties(this["k"], "value", this["c"], "a"), "Connection already exist."),
            (() => editor.ConnectProperties(this["d"], "result", this["c"], "a"), "Input socket is already occupied."),
            (() => editor.ConnectProperties(this["c"], this["c"].Inputs[1], this["d"], this["d"].Inputs[1]),
                "field [b] does not exist on node [Add]"),
        ];

        Assert.All(refused, entry => Assert.Equal(entry.Message, Assert.Throws<InvalidOperationException>(entry.Edit).Message));

        // A colour is no number. Such a link is ignored without an error.
        editor.ConnectProperties(this["red"], "value", this["c"], "b");
    }

    [Theory]
    [InlineData("k", "value", "b", "count", typeof(FloatToIntConvertor))]
    [InlineData("b", "i", "d", "b", typeof(IntToFloatConvertor))]
    [InlineData("h", "gameObject", "p", "transform", typeof(ObjectToComponentConvertor))]
    [InlineData("c", "result", "d", "b", null)]
    public void A_link_gets_the_convertor_that_it_needs(string from, string output, string to, string input, Type? convertor)
    {
        editor.ConnectProperties(this[from], output, this[to], input);
        Assert.Equal(convertor, this[to].Incomming[^1].Convertor?.GetType());
    }

    [Fact]
    public void Removing_a_node_removes_only_its_own_links()
    {
        var nodeCount = editor.Graph.Count;
        editor.ConnectRuns(this["a"], "true", this["p"]);
        editor.Remove(this["p"]);
        editor.Remove(this["c"]);

        // k was linked to c and d.
        var remainingLink = Assert.Single(this["k"].Outgoing);
        Assert.Same(this["d"], remainingLink.ToNode);

        // Links to removed nodes would be errors.
        var reloaded = Serializer.DeserializeGraph(Serializer.SerializeGraph(editor.Graph));
        Assert.Equal(nodeCount - 2, reloaded.Count);
    }

    [Fact]
    public void The_previous_node_follows_changes_of_run_links()
    {
        // Replaces the link from b to c.
        editor.ConnectRuns(this["b"], this["d"]);
        Assert.Null(this["c"].PreviousRunNode);

        editor.ConnectRuns(this["p"], this["d"]);
        editor.DisconnectRuns(this["p"], this["d"]);
        Assert.Same(this["b"], this["d"].PreviousRunNode);
    }

    [Fact]
    public void Undone_edits_can_be_redone_until_the_next_edit()
    {
        using var host = new HeadlessHost();
        var history = new SceneObject().AddComponent<UndoRedoSnapshots>();
        history.ScriptEditor = editor;

        // Nothing to undo yet.
        history.Undo();

        // Leaves five of the eight nodes.
        foreach (var name in new[] { "a", "b", "c" }) editor.Remove(this[name]);
        Assert.Equal(6, PressAndCountNodes(KeyCode.LeftControl, KeyCode.Z)); // c is back
        Assert.Equal(7, PressAndCountNodes(KeyCode.LeftControl, KeyCode.Z)); // b is back
        Assert.Equal(6, PressAndCountNodes(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z)); // b is removed again

        // Now the removal of c can't be redone any more.
        editor.Remove(this["d"]);
        history.Redo();
        history.Undo();
        Assert.NotNull(this["d"]);
        Assert.NotNull(this["c"]);

        history.ScriptEditor = new ScriptGraphEditor();
        history.Undo();
        Assert.Empty(history.ScriptEditor.Graph);

        // All keys are released in the frame in which they were pressed, as it happens in a long frame.
        int PressAndCountNodes(params KeyCode[] keys)
        {
            foreach (var key in keys) Keyboard.Press(key);
            foreach (var key in keys) Keyboard.Release(key);
            host.Step();
            return editor.Graph.Count;
        }
    }
}
