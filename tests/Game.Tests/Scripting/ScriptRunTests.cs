/*
 * Runs scripts on the blocks of a test level and checks what they leave behind: printed lines,
 * reported problems, moved objects and saved attributes. A sketch becomes the content of a script
 * file, BuildLevel stores it, loads the scripts and builds the level, and level.Host.Step then
 * plays frames. The level and the recorder are new for each test case, because xunit makes an
 * instance of the class for each. Expected errors are announced through LoggedErrors before the
 * code that causes them. Script files that blocks name must exist before the level is built.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Scripting;

/// <summary>Scripts, written as in <see cref="ScriptNotation"/>, on the blocks of a level in which nobody races.</summary>
public sealed class ScriptRunTests : IDisposable
{
    /// <summary>
    /// Both constants end with a space, because sketches are joined to them as plain text.
    /// </summary>
    private const string NodeH = "h:currentgameobject "; // the block that has the script
    /// <summary>
    /// The count still fits an int but is far above the steps allowed in a frame, so a limit has to
    /// end the loop.
    /// </summary>
    private const string Forever = "n:int=2000000000 f:for n.value>f.count ";

    private readonly TestLevel level = new();
    private readonly LogRecorder heard = new();

    /// <summary>
    /// xunit calls this after each test case, also after a failed one.
    /// </summary>
    public void Dispose()
    {
        heard.Dispose();
        level.Dispose();
    }

    /// <summary>
    /// In the first row, 3.9 becomes the count 3, so the loop runs from 5 to 7. An "if" without a
    /// condition takes the path "false", and the main path goes on after it. Two start triggers run
    /// in the order of their nodes. Both inputs of one step get the same random number, hence 0. A
    /// property that was never written gives its default. The "while" reads the position again
    /// before each pass: x is 0, 1 and 2, and at 3 the condition fails.
    /// </summary>
    [Theory]
    [InlineData("a:float=5 n:float=3.9 f:for p:print s>f a.value>f.start n.value>f.count f.iteration>p f.i>p.object", "5 6 7")]
    [InlineData("c:if y:print z:print e:print k:int=1 m:int=2 s>c>e c.true>y c.false>z k.value>y.object m.value>z.object k.value>e.object",
        "2 1")]
    [InlineData("t:start a:print b:print k:int=1 m:int=2 t>b s>a k.value>a.object m.value>b.object", "1 2")]
    [InlineData("a:print b:print k:string=same s>a>b k.value>a.object k.value>b.object", "same same")]
    [InlineData("r:random d:substract p:print s>p r.random>d.a r.random>d.b d.result>p.object", "0")]
    [InlineData("k:string=else q:property[string] p:print s>p k.value>q.Default q.Read>p.object", "else")]
    [InlineData(NodeH + "g:position v:vector3properties k:float=3 l:lessthan w:while one:vector3=1,0,0 "
        + "sum:addvector3 set:setposition p:print "
        + "h.gameObject>g.transform g.position>v.input v.x>l.a k.value>l.b l.result>w.condition s>w w.iteration>p>set v.x>p.object "
        + "g.position>sum.a one.value>sum.b sum.result>set.position h.gameObject>set.transform", "0 1 2")]
    public void Steps_run_in_order(string sketch, string printed)
    {
        // The added trigger is the first node, so it runs before a second trigger in the sketch.
        Play("s:start " + sketch);
        Assert.Equal(printed, heard.Printed);
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void A_random_number_is_new_for_each_step()
    {
        // Within one step the number stays the same, as the row with "substract" above shows. Here
        // two steps read it, so the printed lines must differ.
        Play("s:start r:random a:print b:print s>a>b r.random>a.object r.random>b.object");
        Assert.Equal(2, heard.Lines.Distinct().Count());
    }

    // type key, inputs, outputs (the angles of sin, cos and tan are in turns, that of atan2 in radians)
    [Theory]
    [InlineData("add", "2 3", "5")]
    [InlineData("substract", "2 3", "-1")]
    [InlineData("multiply", "2 3", "6")]
    [InlineData("divide", "-1 0", "-Infinity")]
    [InlineData("sin", "0.25", "1")]
    [InlineData("cos", "0.5", "-1")]
    [InlineData("tan", "0.125", "1")]
    [InlineData("atan2", "1 0", "1.571")]
    [InlineData("lerp", "2 4 2", "4")]
    [InlineData("inverselerp", "2 6 3", "0.25")]
    [InlineData("inverselerp", "2 2 3", "0")]
    [InlineData("clamp01", "-3", "0")]
    [InlineData("oneminus", "0.25", "0.75")]
    [InlineData("negate", "2", "-2")]
    [InlineData("ease", "InQuad 2", "4")]
    [InlineData("ease", "InBack 0.5", "0.125")] // 0.5³, because it doesn't overshoot here
    [InlineData("greaterthan", "2 2", "False")]
    [InlineData("greaterthanorequal", "2 2", "True")]
    [InlineData("lessthan", "1 2", "True")]
    [InlineData("lessthanorequal", "3 2", "False")]
    [InlineData("equals", "1 1.000001", "False")]
    [InlineData("newvector2", "1 2", "(1, 2)")]
    [InlineData("newvector3", "1 2 3", "(1, 2, 3)")]
    [InlineData("addvector3", "1,2,3 1,1,1", "(2, 3, 4)")]
    [InlineData("substractvector3", "1,2,3 1,1,1", "(0, 1, 2)")]
    [InlineData("multiplyvector3", "1,2,3 2", "(2, 4, 6)")]
    [InlineData("dotvector3", "1,2,3 1,0,2", "7")]
    [InlineData("vector3lerp", "0,0,0 2,4,6 0.5", "(1, 2, 3)")]
    [InlineData("vector3distance", "1,0,0 1,3,4", "5")]
    [InlineData("vector2distance", "1,1 4,5", "5")]
    [InlineData("vector3properties", "1,2,3", "1 2 3")]
    [InlineData("toxz", "2,3", "(2, 0, 3)")]
    [InlineData("fromxz", "1,2,3", "(1, 3)")]
    [InlineData("createcolor", "2 0 0.5 1", "(2, 0, 0.5, 1)")]
    [InlineData("colorlerp", "0x000000FF 0xFF0000FF 0.5", "(0.5, 0, 0, 1)")]
    [InlineData("huetocolor", "0.5", "(-0.402, 0.598, 0.599, 1)")] // cyan, as bright as red
    public void Data_nodes_compute_outputs(string key, string inputs, string expected)
    {
        // No trigger is needed, because the test fills the inputs and calls Run itself.
        var node = ScriptNotation.Parse($"n:{key}")[0];
        // Inputs are filled in their declared order. A space separates them, so the parts of a
        // vector are joined by commas.
        foreach (var (input, text) in node.Inputs.Zip(inputs.Split(' ')))
            input.SetValue(node.Instance, TransformUtils.GetTransform(input.Type).Deserialize(text, null));

        ((NodeBase)node.Instance).Run();

        var outputs = string.Join(' ', node.Outputs.Select(output => FormattableString.Invariant($"{output.GetValue(node.Instance)}")));
        // Only numbers with three or more decimals are rounded: 1.5707964 becomes 1.571. A minus
        // sign stays in place because the match begins at the digit.
        var rounded = System.Text.RegularExpressions.Regex.Replace(
            outputs, @"\d\.\d{3,}", number => FormattableString.Invariant($"{number.Value.ToNullableFloat():0.###}"));
        // Several rows hold a rule at an edge. "lerp" with 2 stops at its end value 4, while
        // "ease" with 2 goes on to 2² = 4. "inverselerp" over the empty range from 2 to 2 gives 0,
        // dividing by zero gives an infinity instead of an error, and "equals" has no tolerance.
        Assert.Equal(expected, rounded);
    }

    [Theory]
    [InlineData("setlocalrotationx", 40, 20, 30)]
    [InlineData("setlocalrotationy", 10, 40, 30)]
    [InlineData("setlocalrotationz", 10, 20, 40)]
    public void Setting_one_angle_keeps_the_others(string key, float x, float y, float z)
    {
        // The first step sets the angles to 10, 20 and 30, and the second changes one of them to
        // 40.
        var block = Play(NodeH + $"s:start all:setlocalrotation one:{key} v:vector3=10,20,30 k:float=40 s>all>one v.value>all.rotation "
            + "k.value>one.rotation h.gameObject>all.transform h.gameObject>one.transform");
        // The distance leaves room for rounding in the angles.
        Assert.InRange(Vector3.Distance(new Vector3(x, y, z), block.Transform.LocalEulerAngles), 0, 0.01f);
    }

    /// <summary>
    /// The order of the steps decides the numbers. The block grows before it becomes the parent, so
    /// the copy stays 5 away and only its local position is halved. If it became the parent first,
    /// the copy would move out with it to a distance of 10. The node "own" has no input linked and
    /// gives the transform of the block that has the script.
    /// </summary>
    [Fact]
    public void A_copy_can_be_moved_measured_and_given_a_parent()
    {
        // Places a copy 5 in front of the block and turns it round. Then doubles the block and makes the copy its child.
        var block = Play(NodeH + """
            s:start copy:clone place:setlocalposition turn:setworldrotation grow:setlocalscale hang:setparent
            printPosition:print printDistance:print printAhead:print
            s>copy>place>turn>grow>hang>printPosition>printDistance>printAhead
            front:vector3=0,0,5 back:vector3=0,180,0 double:vector3=2,2,2 own:getComponent[transform]
            h.gameObject>copy.toClone
            copy.instance>place.transform front.value>place.position
            copy.instance>turn.transform back.value>turn.rotation
            own.component>grow.transform double.value>grow.scale
            copy.instance>hang.transform own.component>hang.parent
            local:getlocalposition copy.instance>local.transform local.position>printPosition.object
            far:transformdistance own.component>far.from copy.instance>far.to far.distance>printDistance.object
            way:getforward copy.instance>way.transform
            ahead:distanceindirection own.component>ahead.from copy.instance>ahead.to
            way.forward>ahead.direction ahead.distance>printAhead.object
            """);

        // In the doubled block, 5 is 2.5. The last distance is negative because the copy looks back at the block.
        Assert.Equal("(0, 0, 2.5) 5 -5", heard.Printed);
        // The copy hangs on the block itself, not on another copy.
        Assert.Equal(1, block.Transform.ChildCount);
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void Changes_to_a_shared_material_end_with_the_level()
    {
        // Paints the material red, moves its texture, and prints the colour.
        var block = Play(NodeH + """
            s:start m:getsharedmaterial paint:setmaterialcolorproperty move:setmaterialoffset get:getmaterialcolor p:print s>paint>move>p
            red:color=0xFF0000FF key:string=_Color by:vector2=1,2 h.gameObject>m.renderer
            m.material>paint.material key.value>paint.name red.value>paint.color
            m.material>move.material by.value>move.offset
            m.material>get.material get.color>p.object
            """);
        // Kept in a variable so that the same material can still be read after its level has
        // ended.
        var material = block.GetComponent<Renderer>()!.SharedMaterial!;
        // Shows that the paint step worked. Without this, a step that does nothing would pass the
        // check of the colour below.
        Assert.Equal("(1, 0, 0, 1)", heard.Printed);

        SceneManager.Register("Empty", () => { });
        SceneManager.Load("Empty");
        // The change of scene needs a step before the material is looked at.
        level.Host.Step(0.1f);

        Assert.NotEqual(new Color(1, 0, 0), material.Color);
        Assert.Equal(Vector2.Zero, material.MainTextureOffset);
    }

    [Fact]
    public void Steps_do_not_wait_for_the_sounds_of_others_and_a_missing_sound_ends_only_its_step()
    {
        // One wrong path leads to two errors: the refusal of the path and the script's report.
        LoggedErrors.Expect("Script [Test]");
        LoggedErrors.Expect("leads out of its folder");
        level.With("a.ogg", ""); // creates the folder for the real file
        // The last argument allows overwriting, which is needed because With has already made an
        // empty file of this name.
        File.Copy(Directory.GetFiles(AppContext.BaseDirectory, "tick.ogg", SearchOption.AllDirectories)[0],
            level.Resources.Path + "/a.ogg", true);

        // The first print needs a sound that loads, the second one that can't load, and the third
        // none. So the second never prints, and the other two must not depend on it.
        Play("""
            s:start p1:print p2:print p3:print s>p1>p2>p3
            load:loadaudioclip fail:loadaudioclip good:string=a.ogg bad:string=../../a.ogg
            good.value>load.path load.clip>p1.object
            bad.value>fail.path fail.clip>p2.object
            good.value>p3.object
            """);

        // The third step ends before the first has its sound.
        Assert.Collection(heard.Lines, line => Assert.Equal("a.ogg", line), line => Assert.Contains("AudioClip", line));
        // The report names the node that loads the sound, not the print step that wanted it.
        Assert.Contains(heard.Problems, error => error.Contains("failed at [fail]"));
    }

    [Fact]
    public void An_error_ends_the_path_until_the_next_frame()
    {
        LoggedErrors.Expect("Script [Test]");
        // The step "bad" has no transform linked, so it fails in each of the three frames after
        // "a" has printed. A 2 in the output would mean that the path went on to "b".
        Play("u:update a:print bad:setposition b:print k:int=1 m:int=2 u>a>bad>b k.value>a.object m.value>b.object");

        Assert.Equal("1 1 1", heard.Printed);
        Assert.Equal(Enumerable.Repeat("Script [Test] on [Box] failed at [bad]: [transform] is empty.", 3), heard.Problems);
    }

    /// <summary>
    /// The first rows can't run because of their links: a circle of steps, a circle of data, or a
    /// path into a trigger. Others run into a limit. With Forever, each pass adds a light or a
    /// part, so that limit is reached before the one for steps. In the last row, "last" remembers
    /// the newest copy and each new copy hangs on the one before, so the depth grows by one per
    /// pass. In the row before it, the copies hang on the block, and the steps run out instead.
    /// </summary>
    [Theory]
    [InlineData("a:add b:add u>a>b>a", "Loops are illegal")]
    [InlineData("a:add b:add c:add u>c a.result>b.a b.result>a.a b.result>c.a", "Cyclic dependency found.")]
    [InlineData("s:start s>u", "leads into the trigger")]
    [InlineData(Forever + "u>f", "steps in one frame")]
    [InlineData("yes:bool=True w:while yes.value>w.condition u>w", "steps in one frame")]
    [InlineData("c:if p:add u>p q:for one:int=1 one.value>q.count q.iteration>p q.i>p.a", "loops are nested")]
    [InlineData(Forever + "l:createlight u>f f.iteration>l", "Lights: at most")]
    [InlineData(Forever + "a:addComponent[collider] u>f f.iteration>a", "parts")]
    [InlineData(NodeH + Forever + "c:clone hang:setparent u>f f.iteration>c>hang h.gameObject>c.toClone c.instance>hang.transform "
        + "h.gameObject>hang.parent", "steps in one frame")]
    [InlineData(NodeH + Forever + "c:clone hang:setparent last:property[transform] u>f f.iteration>c>hang>last h.gameObject>c.toClone "
        + "c.instance>hang.transform last.Read>hang.parent c.instance>last.Write", "nests objects")]
    public void A_script_that_cannot_run_or_does_too_much_is_reported_once(string sketch, string reason)
    {
        LoggedErrors.Expect("Script [Test]");
        Play("u:update " + sketch);
        // Five more frames, in which a second report would show up.
        level.Host.Step(0.1f);

        var message = Assert.Single(level.Messages)!;
        Assert.StartsWith("Script [Test] on [Box]", message);
        Assert.Contains(reason, message);
    }

    [Fact]
    public void Copies_are_limited_by_the_room_in_the_level()
    {
        LoggedErrors.Expect("too large");
        // The print comes after the copy, so the number of lines is the number of copies that were
        // made.
        BuildBlock(ScriptNotation.ToFileContent(NodeH + "u:update c:clone p:print u>c>p h.gameObject>c.toClone c.instance>p.object"));
        var budget = LevelBudget.Current;
        // Takes all the room that is left except for three copies. This has to come after the
        // block is built, because Left must already count the level's own objects.
        budget.Reserve(new SceneObject(), BudgetKind.Objects, budget.Left(BudgetKind.Objects) - 3 * ScriptedObjects.CopyWeight);

        // Ten frames with one copy each would make ten copies if there were room.
        level.Host.Step(0.2f);

        Assert.Equal(3, heard.Lines.Count);
        Assert.Contains("makes the level too large", Assert.Single(level.Messages));
    }

    [Theory]
    [InlineData(9_000, null)]
    [InlineData(50_000, "10000 nodes at most")]
    public void Scripts_with_more_than_10000_nodes_are_refused(int length, string? refusal)
    {
        // Allowed and not expected, because only the row with 50000 nodes causes this error.
        LoggedErrors.Allow("Failed to deserialize");
        var nodes = Serializer.SerializeGraph(ScriptNotation.Parse("s:start p:print s>p"));

        // Node 0 leads to the print node, and each other to the one before.
        for (var i = 0; i < length; i++)
        {
            // The chain runs backwards: the last node has no input linked and starts with 0, and
            // node 0 hands the result to the print step. Printing therefore needs a value from
            // 9000 nodes deep.
            var (target, input) = i == 0 ? ("p", "object") : ($"{i - 1}", "value");
            // A link is stored in the node that gives the value and names the one that receives
            // it.
            var link = new NodeDataLink { Node = target, From = "oneMinus", To = input };
            nodes.Add(new NodeData { Id = "t:oneminus", Guid = $"{i}", Connections = [link] });
        }

        BuildBlock(JsonUtils.ToJson(new Script { Nodes = nodes })!);
        level.Host.Step();

        // An even number of nodes turns 0 into 1 and back.
        if (refusal is null) Assert.Equal("0", heard.Printed);
        else Assert.Contains(refusal, Assert.Single(level.Log.Logs).Exception);
    }

    [Fact]
    public void Small_scripts_go_on_when_all_together_take_too_many_steps()
    {
        LoggedErrors.Expect("Script [Test]");
        const int scripts = 30;
        // One script alone stays far below the limit, but 30 of them want 4500000 steps.
        const int stepsOfEach = 150_000;
        const int maxStepsPerFrame = 2_000_000;
        level.With("scripts/Modest.json", ScriptNotation.ToFileContent("u:update p:print k:int=1 u>p k.value>p.object"));
        // "Modest" is on the last block, so its turn comes after the large scripts have used up
        // the steps.
        string[] blocks = [.. Enumerable.Repeat(BlockWith("Test"), scripts), BlockWith("Modest")];
        BuildLevel(ScriptNotation.ToFileContent($"u:update n:int={stepsOfEach} f:for n.value>f.count u>f"), blocks);

        level.Host.Step(0.06f); // three frames

        Assert.Equal("1 1 1", heard.Printed);

        // The first scripts use up the frame's steps.
        const int stopped = scripts - maxStepsPerFrame / stepsOfEach;
        // The division rounds down: 2000000 / 150000 is 13, so 13 scripts finish with 1950000
        // steps and the other 17 are stopped. The count covers all three frames, so it also shows
        // that no script is reported later or twice.
        Assert.Equal(stopped, level.Messages.Count(message => message!.Contains("scripts together")));

        static string BlockWith(string script) => $$""" "Attributes": { "scriptgraph_0_graph": "{{script}}" }""";
    }

    [Fact]
    public void Attributes_set_on_a_block_stay_if_its_next_script_has_them_too()
    {
        level.With("scripts/Other.json",
            ScriptNotation.ToFileContent("Speed:@float=1 Size:@string=big Song:@string= l:loadaudioclip Song.value>l.path"));
        // The block's own 2.5 takes precedence over the 1 in the script file. Keys of attributes
        // are in lower case.
        var block = BuildBlock(
            ScriptNotation.ToFileContent("Speed:@float=1 Size:@float=7 Gone:@int=1 Hidden:float=2"), """, "scriptgraph_0_speed": "2.5" """);
        var fragment = block.GetComponent<ScriptGraphFragment>()!;

        // "Hidden" belongs to the script alone, because it has no "@".
        Assert.Equal(["Speed", "Size", "Gone", "graph"], fragment.Attributes.Select(attribute => attribute.Name));

        // A script that has only a name is enough, because the name is looked up among the loaded
        // scripts.
        fragment.GraphAttribute.Value = new Script { Name = "Other" };
        // The failed change leaves "Other" in place, as the saved value of "graph" shows below.
        Assert.Throws<KeyNotFoundException>(() => fragment.GraphAttribute.Value = new Script { Name = "Missing" });

        // Only "Speed" keeps its value: "Size" is a text in the other script. "Song" is empty, so it isn't saved.
        var saved = new Dictionary<string, string>();
        fragment.Save(saved);
        Assert.Equal(["speed=2.5", "size=big", "graph=Other"],
            saved.Select(entry => $"{entry.Key["scriptgraph_0_".Length..]}={entry.Value}"));

        // "Song" goes to an input for sounds.
        Assert.Equal(AttributeModifier.ResourceAudio, fragment.ListAttributes()["scriptgraph_0_song"].Modifier);
        Assert.Empty(level.Messages);
    }

    /// <summary>
    /// In lower case, "Graph" would get the key "scriptgraph_0_graph", which already holds the name
    /// of the script.
    /// </summary>
    [Fact]
    public void A_script_can_have_an_attribute_named_graph()
    {
        var block = BuildBlock(ScriptNotation.ToFileContent("Graph:@float=1"));
        var fragment = block.GetComponent<ScriptGraphFragment>()!;
        // The script's own attributes come before the one that chooses the script, so First is the
        // float.
        fragment.Attributes.First().Value = 2.5f;
        var saved = new Dictionary<string, string>();
        fragment.Save(saved);

        // Set to another value, so that 2.5 can only come back through Load.
        fragment.Attributes.First().Value = 1f;
        fragment.Load(saved);

        // Both values must survive: neither may have overwritten the other under a common key.
        Assert.Equal((2.5f, "Test"), (fragment.Attributes.First().Value, fragment.GraphAttribute.Value.Name));
        Assert.Empty(level.Messages);
    }

    [Fact]
    public void A_script_does_not_replace_a_built_in_fragment_of_its_name()
    {
        // Written before BuildBlock, which loads all the scripts in the folder and not only
        // "Test".
        level.With("scripts/Rotate.json", ScriptNotation.ToFileContent("s:start p:print k:int=1 s>p k.value>p.object"));

        // Only the built-in fragment has a duration. For the script, it would be an error.
        var block = BuildBlock(ScriptNotation.ToFileContent(""), """, "rotate_0_duration": "2" """);
        Assert.Empty(level.Messages);

        // In the editor's list, the script takes the fragment's place. It only prints while it's enabled.
        var addRotate = LevelDeserializer.DynamicComponents(level.Resources.ScriptProvider)["rotate"];
        var script = addRotate(block);
        // Switched off before the first frame, so the start trigger hasn't run yet and must wait
        // until the script is enabled.
        script.Enabled = false;
        level.Host.Step();
        Assert.Empty(heard.Lines);

        script.Enabled = true;
        level.Host.Step();
        Assert.Equal("1", heard.Printed);
    }

    /// <summary>Builds a block with this script and plays three frames.</summary>
    private SceneObject Play(string sketch)
    {
        // A frame takes 0.02 seconds, so 0.06 is three of them.
        var block = BuildBlock(ScriptNotation.ToFileContent(sketch));
        level.Host.Step(0.06f);
        return block;
    }

    /// <summary>
    /// The additional attributes follow directly after "Test", so they have to begin with a comma.
    /// </summary>
    private SceneObject BuildBlock(string scriptFile, string moreAttributes = "") =>
        BuildLevel(scriptFile, $$""" "Name": "Box", "ID": "Block", "Attributes": { "scriptgraph_0_graph": "Test"{{moreAttributes}} }""");

    /// <summary>Saves the script as "Test". Returns the first block.</summary>
    private SceneObject BuildLevel(string scriptFile, params string[] blocks)
    {
        // The scripts are loaded before Build, because the blocks refer to them by name.
        level.With("scripts/Test.json", scriptFile).WithBlocks(blocks).Resources.ScriptProvider.Load();
        return level.Build().Transform.GetChild(0).SceneObject;
    }
}
