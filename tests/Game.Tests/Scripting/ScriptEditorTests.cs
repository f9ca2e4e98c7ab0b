/*
 * Drives the script editor as a user would, with a simulated pointer and keyboard, and checks both
 * the board on the screen and the files in a temporary folder. Most scenarios begin in OpenScript,
 * which turns a sketch in ScriptNotation into Door.json and then loads the scripting scene through
 * OpenEditor. The static properties look their objects up in the current scene on every read, so
 * they still work after a test has opened the editor again, whereas a stored panel or node may
 * belong to an earlier board. An error that an action will log is announced with
 * LoggedErrors.Expect before that action.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Scripting;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Scripting;

public sealed class ScriptEditorTests : ScreenTest
{
    private const string DiscardQuestion = "YOU HAVE UNSAVED CHANGES. DO YOU WANT TO DISCARD THEM?";

    /// <summary>
    /// Creating a folder that exists does nothing, so this can be read at any time, also before the
    /// first script is written.
    /// </summary>
    private string Folder => Directory.CreateDirectory(Path.Combine(Data.Path, "Level", "scripts")).FullName;

    private static bool HasUnsavedChanges => SceneManager.Find<GraphEditor>()!.IsUnsavedChanges();

    private static GraphEditorUi Board => SceneManager.Find<GraphEditorUi>()!;

    private static ScriptToolbar Toolbar => SceneManager.Find<ScriptToolbar>()!;

    private static CanvasNavigation Navigation => SceneManager.Find<CanvasNavigation>()!;

    /// <summary>
    /// Sorted because GetFiles promises no order. Ordinal order puts "New Script (1).json" before
    /// "New Script.json", as a space comes before a dot, and capitals before small letters.
    /// </summary>
    private IEnumerable<string> Files => Directory.GetFiles(Folder).Select(file => Path.GetFileName(file)).Order(StringComparer.Ordinal);

    [Fact]
    public void The_folder_for_loose_scripts_opens_by_default()
    {
        // Loads the scene directly and not through LoadVisualScripting, so no folder is passed and
        // the default one has to be used.
        LevelLoader.Instance.load("Scripting", ScriptingScene.Name, sceneAsyncAllowSceneActivation: true, autoUnlock: true);
        Host.Step(2);

        // Without a script, there is no list of nodes.
        User.Press(KeyCode.Enter);
        Assert.Null(FocusScope.Top);
        // The suggested name is kept, hence the "New Script.json" expected below.
        NewScript(null);
        Assert.True(File.Exists(Path.Combine(Context.LooseScriptsFolder, "New Script.json")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_button_always_shows_its_panel_or_always_hides_it(bool active)
    {
        var button = Page.Add(Widgets.PushButton(null, "PANEL"));
        var toggle = button.SceneObject.AddComponent<ToggleObjectActive>();
        toggle.button = button;
        // The panel begins in the opposite state, so the test fails if the clicks do nothing.
        toggle.target = new SceneObject("Panel") { Active = !active };
        toggle.active = active;
        Host.Step();

        User.Click(button);
        // The second click tells setting from toggling: with active = true the panel is shown by
        // the first click, and a toggle would hide it again here.
        User.Click(button);
        Assert.Equal(active, toggle.target.Active);
    }

    [Fact]
    public void New_scripts_get_unused_names_and_cannot_leave_the_folder()
    {
        OpenEditor(null);
        NewScript(null);
        NewScript(null);
        // Spaces at the ends are dropped and case is ignored in the search for an unused name.
        // "New Script" and "New Script (1)" are taken, so this becomes "new script (2)", in the
        // case that was typed.
        NewScript(" new script ");
        Assert.True(User.Sees("/new script (2).json"));

        LoggedErrors.Expect("can't be the name");
        NewScript("../outside");
        Assert.Equal(["New Script (1).json", "New Script.json", "new script (2).json"], Files);
        // "../outside" would have landed here, in the parent of the scripts folder.
        Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(Folder)!));
    }

    [Theory]
    [InlineData("{ broken")]
    [InlineData("")]
    [InlineData("""{"Nodes":[null]}""")]
    [InlineData("""{"Nodes":[{"Id":"t:nothing","Guid":"1"}]}""")]
    public void Saving_never_overwrites_a_file_that_could_not_be_opened(string text)
    {
        File.WriteAllText(Path.Combine(Folder, "Bad.json"), text);
        // Door is open before the attempt with Bad, so that there is a script to save after the
        // failure. The danger is that its content goes into Bad.json.
        OpenScript("s:start");

        LoggedErrors.Expect("Exception");
        User.Click(Toolbar.openButton);
        User.Click("Bad");
        User.Find("OPEN SCRIPT"); // the error's title
        User.Click(Toolbar.saveButton);

        Assert.Equal(text, File.ReadAllText(Path.Combine(Folder, "Bad.json")));
        // The failed attempt leaves Door as the open script, and Save goes on writing to it.
        Assert.True(User.Sees("/Door.json"));
    }

    [Fact]
    public void A_deleted_script_cannot_be_saved()
    {
        OpenScript("s:start");
        User.Click(Toolbar.deleteButton);
        User.Find("ARE YOU SURE YOU WANT TO DELETE [DOOR]");
        // The close icon answers no, so the file must still be there.
        User.Click(GoogleIcons.close);
        Assert.Single(Files);

        User.Click(Toolbar.deleteButton);
        User.Click(GoogleIcons.check);
        // After the deletion no script is open. Save must report that and not create the file
        // again from the nodes that were on the board.
        LoggedErrors.Expect("No script is open");
        User.Click(Toolbar.saveButton);
        Assert.Empty(Files);
    }

    [Fact]
    public void Exit_asks_about_changes_and_returns_to_the_edited_level()
    {
        var catalogue = Context.Instance.LevelManager;
        var level = catalogue.CreateLevel(catalogue.MiscCampaign).Level!;
        LevelLoader.Instance.LoadMenu();
        Host.Step(2);
        LevelSession.Settings.Level = level;

        // The scripts folder lies inside the level's own folder, which is why the level's
        // ScriptProvider can find "Door" at the end.
        OpenEditor(null, Utils.CreateDir(level.Path!, "scripts").FullName);
        NewScript("Door");
        AddNode("frame", new Vector2(300, 400));

        User.Click(Toolbar.closeButton);
        User.Find(DiscardQuestion);
        // Declining to discard keeps the editor open with the change, so it can still be saved.
        // The next click on the close button then leaves without a question.
        User.Click(GoogleIcons.close);
        User.Click(Toolbar.saveButton);
        User.Click(Toolbar.closeButton);

        Assert.True(Host.StepUntil(() => SceneManager.Active.Name == BuilderScene.Name, 5));
        Assert.Same(level, LevelSession.Settings.Level);
        // The new script was empty, so the single node is the one added above, and it was saved.
        Assert.Single(level.ResourceManager!.ScriptProvider.Scripts["Door"].Nodes);
    }

    [Fact]
    public void Closing_the_window_asks_about_changes()
    {
        OpenScript("s:start");
        AddNode("frame", new Vector2(300, 200));
        // Takes the way of a closed window, not of the toolbar's button, and this has a question
        // of its own.
        Application.RequestQuit();
        User.Find("YOU HAVE UNSAVED CHANGES IN YOUR SCRIPT, ARE YOU SURE YOU WANT TO QUIT ?");
    }

    [Fact]
    public void Enter_adds_a_node_at_the_pointer_and_closes_the_list()
    {
        OpenScript("s:start");
        User.Click(Toolbar.saveButton);
        AddNode("frame", new Vector2(300, 200));
        // The middle of the new panel, not its corner, is placed at the pointer.
        Assert.True((User.CenterOf(Board.Panels[NodeOf("Frame Trigger")]) - new Vector2(300, 200)).Length < 1);
        Assert.Null(FocusScope.Top);
    }

    /// <summary>
    /// A new node class has to be added to the number 84 below. Variants of one generic class have
    /// the same type name and count once.
    /// </summary>
    [Fact]
    public void Every_node_in_the_list_can_be_added_explained_and_saved()
    {
        OpenScript("s:start");
        var model = new ScriptGraphEditor();
        foreach (var choice in NodeChoice.For([])) model.AddNode(choice.Make(model.Graph));

        // Generic nodes are offered for the types of the present sockets.
        foreach (var choice in NodeChoice.For(model.Graph).Where(choice => choice.Generic is not null))
            model.AddNode(choice.Make(model.Graph));
        model.Graph = Serializer.DeserializeGraph(Serializer.SerializeGraph(model.Graph));
        // Taken after the round trip through the serializer, so that a value which changes in
        // saving isn't mistaken for a change made by the board.
        var before = model.Text;
        Board.OpenScript(model);
        Host.Step(0.1f);

        Assert.Distinct(NodeChoice.For(model.Graph).Select(choice => choice.Text)); // so that the user can tell them apart

        // the number of node classes
        Assert.Equal(84, model.Graph.DistinctBy(node => node.Instance.GetType().Name).Count());
        foreach (var (node, panel) in Board.Panels)
        {
            panel.OnPointerClick(new PointerEvent { ClickCount = 1 });
            Assert.True(User.Sees(NodeDocuments.Read(node.Instance.GetType())), node.Name);
        }

        // Neither showing the nodes nor clicking on their panels may alter the script.
        Assert.Equal(before, model.Text);
    }

    // The sockets are named as in SocketAt.
    [Theory]
    [InlineData("s>", ">f", "s>f")]
    [InlineData(">f", "s>", "s>f")]
    [InlineData("f.iteration", ">n", "f.iteration>n")]
    [InlineData(">n", "f.iteration", "f.iteration>n")]
    [InlineData("f.i", "n.t", "f.i>n.t")]
    [InlineData("n.t", "f.i", "f.i>n.t")]
    public void Sockets_are_linked_from_either_end_and_unlinked_by_a_double_click(string from, string to, string link)
    {
        const string nodes = "s:start f:for n:sin";
        OpenScript(nodes);
        User.Drag(SocketAt(from), SocketAt(to));
        // The expected links come from parsing the same nodes with the link written out. The
        // direction of the drag must not matter: from ">f" to "s>" also gives s>f.
        Assert.Equal(Links(ScriptNotation.Parse($"{nodes} {link}")), Links(Board.Panels.Keys));

        var line = Assert.Single(SceneManager.FindAll<ConnectionLineUi>());
        User.DoubleClick(line.Middle);
        // Linking and unlinking lead back to the content of the file, so nothing counts as unsaved
        // although two edits were made.
        Assert.False(HasUnsavedChanges);
        Undo();
        Assert.Equal(Links(ScriptNotation.Parse($"{nodes} {link}")), Links(Board.Panels.Keys));
    }

    [Theory]
    [InlineData("n>", ">s", "Loops are illegal")]
    [InlineData("c.value", ">n", "does not exist")]
    [InlineData("s.t", "n.t", "does not exist")]
    [InlineData("c.value", "n.t", null)] // a colour is no number: ignored
    [InlineData("n.t", "n.t", null)] // dropped where it began: ignored
    public void Invalid_links_change_nothing(string from, string to, string? error)
    {
        // s already runs before n, so a link from n to s would close a loop. This link is also the
        // one line that must remain at the end.
        OpenScript("c:color=1,0,0,1 s:cos n:sin s>n");
        if (error is not null) LoggedErrors.Expect(error);

        // Moves far enough for a drag even from a socket to itself.
        User.Drag(SocketAt(from) - new Vector2(6, 0), SocketAt(to) + new Vector2(6, 0));
        if (error is not null) User.Find("CONNECT"); // the error's title
        Assert.False(HasUnsavedChanges);
        Assert.Single(SceneManager.FindAll<ConnectionLineUi>());
    }

    [Fact]
    public void A_value_can_be_renamed_made_an_attribute_edited_and_deleted()
    {
        OpenScript("k:float=2");
        // Kept in a variable because NodeOf("k") would find nothing once the node has its new
        // name.
        var node = NodeOf("k");
        var panel = Board.Panels[node];
        var title = panel.GetComponentInChildren<Label>()!;
        User.ClickAt(title.Rect.WorldCorners[0] + new Vector3(4, 8, 0)); // just inside its corner
        User.Type("SpeedOfTheSecondDoor");
        User.Press(KeyCode.Enter);

        // Enter hasn't opened the list of nodes, and the long name fits into the title.
        Assert.Null(FocusScope.Top);
        Assert.InRange(title.PreferredWidth, 0, title.Rect.Rect.Size.x);
        User.Click(GoogleIcons.swap_horiz);
        Assert.Equal(("SpeedOfTheSecondDoor", NodeType.Attribute), (node.Name, node.Type));

        // The valid text comes first: "abc" and "NaN" must then leave 1.5 in place.
        foreach (var text in (string[])["1.5", "abc", "NaN"])
        {
            User.Fill(panel.GetComponentInChildren<InputBox>()!, text);
            User.Press(KeyCode.Enter);
        }

        Assert.Equal(1.5f, ((IConstant)node.Instance).Value);
        // A double click on the panel's type name deletes the node.
        User.DoubleClick("Float");
        Assert.Empty(Board.Panels);
    }

    [Fact]
    public void Undo_and_redo_keep_typed_values()
    {
        OpenScript("k:float=2");
        Type("3");
        Undo();
        Assert.Equal(2f, Value());
        Redo();
        Assert.Equal(3f, Value());

        // Deletes the node.
        Type("4");
        User.DoubleClick("Float");
        // Brings the node back with the typed 4, not with the 2 from the file.
        Undo();
        Assert.Equal(4f, Value());

        // Typing after an undo is a new edit, so the deletion can't be redone and Redo must change
        // nothing.
        Type("5");
        Redo();
        Assert.Equal(5f, Value());

        // Looks the node up on every call, so it doesn't depend on undo keeping the same Node
        // object.
        static object? Value() => ((IConstant)NodeOf("k").Instance).Value;

        void Type(string text)
        {
            User.Fill(Board.Panels[NodeOf("k")].GetComponentInChildren<InputBox>()!, text);
            // Taking the focus away finishes the input without Enter.
            EventSystem.Select(null);
            Host.Step();
        }
    }

    [Theory]
    [InlineData("string=x", "")]
    [InlineData("float=1", "200000000")]
    [InlineData("vector3=1,2,3", "3e38")]
    public void Values_that_change_when_they_are_saved_do_not_stop_undo(string constant, string text)
    {
        OpenScript($"k:{constant}");
        User.Fill(Board.Panels[NodeOf("k")].GetComponentInChildren<InputBox>()!, text);
        EventSystem.Select(null);
        // With k there are now four nodes. The history holds four steps: the typing and three
        // additions.
        for (var i = 0; i < 3; i++) AddNode("frame", new Vector2(300, 200));

        // The fourth step undoes the typing.
        Assert.Equal([3, 2, 1, 1], Enumerable.Range(0, 4).Select(_ => CountNodesAfter(Undo)));
        // All steps are undone, so the script must equal its file again, even though the typed
        // value doesn't survive saving unchanged.
        Assert.False(HasUnsavedChanges);
        // The first step only redoes the typing, so the count stays at 1 before the three nodes
        // return.
        Assert.Equal([1, 2, 3, 4], Enumerable.Range(0, 4).Select(_ => CountNodesAfter(Redo)));

        static int CountNodesAfter(Action action)
        {
            action();
            return Board.Panels.Count;
        }
    }

    [Theory]
    [InlineData("s:start n:sin", 3e38f)]
    [InlineData("s:start n:sin", float.NaN)]
    [InlineData("n:sin s:start", 3e38f)]
    public void A_node_far_away_does_not_hide_the_others(string sketch, float x)
    {
        // Written by hand and not with OpenScript, which would replace the extreme position. The
        // sketches have n both first and last, as the order of the nodes must not matter.
        var graph = ScriptNotation.Parse(sketch);
        graph.Find(node => node.Name == "n")!.Position = new Vector2(x, 0);
        File.WriteAllText(Path.Combine(Folder, "Far.json"), JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(graph) }));
        OpenEditor("Far");
        var visible = Navigation.Rect();
        var center = User.CenterOf(Board.Panels[NodeOf("s")]);
        // The panel's centre is converted to the local space of the navigation area, in which its
        // rectangle is given.
        Assert.True(visible.Rect.Contains(visible.InverseTransformPoint(center)));
        Assert.True(Board.Panels.Values.All(panel => panel.Transform.Position.IsFinite));
        // Putting the far node at a usable place must not count as an edit.
        Assert.False(HasUnsavedChanges);
    }

    [Fact]
    public void The_console_shows_the_present_faults()
    {
        OpenScript("s:start p:print k:@float=2");
        Assert.Single(Board.errorListUi.Logs);

        User.Drag(SocketAt("s>"), SocketAt(">p"));
        Assert.Empty(Board.errorListUi.Logs);
        Undo();
        Assert.Equal("There is no node connected to trigger", Assert.Single(Board.errorListUi.Logs).Message);

        // The fault of the previous script must give way to that of the empty one, so there is
        // still just one entry.
        NewScript(null);
        Assert.Equal("There is no trigger in the graph", Assert.Single(Board.errorListUi.Logs).Message);
    }

    [Fact]
    public void The_middle_button_pans_and_the_wheel_zooms_about_the_pointer()
    {
        OpenScript("s:start");
        var panel = Board.Panels[NodeOf("s")];
        var position = User.CenterOf(panel);
        var target = position + new Vector2(100, 50);
        User.MoveTo(position);
        Mouse.Press(MouseButton.Middle);
        Host.Step();
        // The move and the release come without a step between them, so the pan must include a
        // movement that ends in the same frame as the press of the button.
        Mouse.MoveTo(target);
        Mouse.Release(MouseButton.Middle);

        // The graph no longer follows the pointer.
        User.MoveTo(position);
        User.MoveTo(target);
        Mouse.Turn(Vector2.Up);
        Host.Step();
        Assert.Equal(1.1f, Navigation.Zoom, 0.001f);
        // The pan moved the panel's centre by (100, 50) to the target. The pointer is there during
        // the zoom, and the point under it stays where it is.
        Assert.True((User.CenterOf(panel) - target).Length < 0.1f);
        Assert.False(HasUnsavedChanges);

        // The open list of nodes gets the wheel.
        User.Press(KeyCode.Enter);
        Mouse.Turn(Vector2.Up);
        Host.Step();
        Assert.Equal(1.1f, Navigation.Zoom, 0.001f);
    }

    [Fact]
    public void Unsaved_changes_come_back_once_after_the_system_ends_the_game()
    {
        OpenScript("s:start p:print");
        // Ends the game without changes first: the next start must have nothing to bring back.
        Application.Terminate();
        OpenEditor("Door");
        Assert.False(HasUnsavedChanges);

        User.Drag(SocketAt("s>"), SocketAt(">p"));
        Application.Terminate();
        OpenEditor("Door");
        User.Find("YOUR CHANGES ARE BACK");
        Assert.NotNull(NodeOf("s").NextRunNode);
        Assert.True(HasUnsavedChanges);
        // The recovered changes are one step in the history, and undoing it leads back to the
        // saved file.
        Undo();
        Assert.Null(NodeOf("s").NextRunNode);
        Assert.False(HasUnsavedChanges);

        // The changes were offered once already, so this time the file is opened as it is, and no
        // additional file remains in the folder.
        OpenEditor("Door");
        Assert.False(HasUnsavedChanges);
        Assert.Equal(["Door.json"], Files);
    }

    /// <summary>
    /// Null stands for a script without faults. "Speed" and "speed" clash although their case
    /// differs. The unconnected u:update is accepted beside s&gt;p, while a lone s:start is not.
    /// </summary>
    [Theory]
    [InlineData("", "There is no trigger in the graph")]
    [InlineData("s:start", "There is no node connected to trigger")]
    [InlineData("s:start p:print s>p Speed:@float=1 speed:@float=2", "same name")]
    [InlineData("s:start p:print s>p Graph:@float=1", null)]
    [InlineData("s:start u:update p:print s>p", null)]
    [InlineData("s:start p:cos a:sin b:sin s>p a.result>p.t a.result>b.t b.result>a.t", "Cyclic")]
    public void Opening_a_script_shows_its_fault(string graph, string? message)
    {
        OpenScript(graph);
        var messages = SceneManager.Find<ErrorConsole>()!.Logs.Select(log => log.Message);
        if (message is null) Assert.Empty(messages);
        else Assert.Contains(message, Assert.Single(messages));
        Assert.False(HasUnsavedChanges);
    }

    // end of the line, number of points, end of the first bend
    [Theory]
    [InlineData(400, 0, 4, 25, 0)]
    [InlineData(400, 200, 10, 38.9f, 4.2f)]
    [InlineData(-200, 100, 36, 25, 50)]
    [InlineData(0, 0, 2002, 0, 0)]
    public void Lines_consist_of_two_bends_and_a_straight_part(float x, float y, int pointCount, float bendX, float bendY)
    {
        // With 32 segments to a circle, a bend turns in steps of 11.25 degrees. For (400, 200) the
        // first half has five points: the start, (25, 0) and three steps. These make 33.75
        // degrees, so the bend ends at x = 25 + 25 * sin = 38.9 and y = 25 - 25 * cos = 4.2. For
        // (-200, 100) it takes 16 steps, a half circle that ends at (25, 50).
        var points = ConnectionLineUi.CreateCurved(Vector2.Zero, new Vector2(x, y), radius: 25, segments: 32);
        Assert.Equal(pointCount, points.Count);
        // Both halves have the same number of points, so this is the last one of the first half:
        // index 4 of 10.
        var endOfFirstBend = points[pointCount / 2 - 1];
        Assert.True((endOfFirstBend - new Vector2(bendX, bendY)).Length < 0.1f);
    }

    /// <summary>
    /// Fails unless exactly one node has the name, which is compared with its case.
    /// </summary>
    private static Node NodeOf(string name) => Board.Panels.Keys.Single(node => node.Name == name);

    /// <summary>
    /// Names, positions and values are left out, so only links are compared. Nodes are identified
    /// by Guid, so two graphs match only if their nodes have equal Guids.
    /// </summary>
    private static string? Links(IEnumerable<Node> graph) =>
        JsonUtils.ToJson(Serializer.SerializeGraph(graph).Select(node => (node.NextNodeGuid, node.RunNodeGuids, node.Connections)));

    /// <summary>"a.b" is a named socket, "a>" and ">a" are the main run sockets.</summary>
    private static Vector2 SocketAt(string text)
    {
        // "s>" and ">f" leave one part, the node's name, and the place of the arrow then selects
        // output or input. "f.i" gives two parts, and the second is matched with the socket's
        // field, ignoring case.
        var parts = text.Trim('>').Split('.');
        var sockets = Board.Panels[NodeOf(parts[0])].SceneObject.GetComponentsInChildren<Socket>();
        return User.CenterOf(sockets.Single(socket => parts.Length > 1
            ? parts[1].Equals(socket.Field?.Name, StringComparison.OrdinalIgnoreCase)
            : socket.Field is null && socket.socketType == (text[0] == '>' ? SocketType.Input : SocketType.Output)));
    }

    private void Undo() => User.Press(KeyCode.LeftControl, KeyCode.Z);

    private void Redo() => User.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z);

    private void OpenEditor(string? name, string? folder = null)
    {
        LevelLoader.Instance.LoadVisualScripting(folder ?? Folder, name);
        Assert.True(Host.StepUntil(() => SceneManager.Active.Name == ScriptingScene.Name, 5));
        // If the editor was open before, the scene's name can't tell the old scene from the new
        // one, so the wait above may end early. This step gives the load time to finish.
        Host.Step(1);
    }

    /// <summary>Saves the script as "Door", and opens it.</summary>
    private void OpenScript(string sketch)
    {
        var graph = ScriptNotation.Parse(sketch);
        // Replaces the positions with a row, 560 apart: -560, 0, 560 and so on. This keeps the
        // panels apart, so that a drag hits the intended socket.
        foreach (var (i, node) in graph.Index()) node.Position = new Vector2(i * 560 - 560, 240);
        File.WriteAllText(Path.Combine(Folder, "Door.json"), JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(graph) }));
        OpenEditor("Door");
    }

    private void NewScript(string? name)
    {
        User.Click(Toolbar.addButton);
        User.Find("SCRIPT NAME");
        // Typing replaces the suggested name. With null, Enter accepts the suggestion.
        if (name is not null) User.Type(name);
        User.Press(KeyCode.Enter);
    }

    private void AddNode(string search, Vector2 position)
    {
        // The pointer has to be in place before Enter opens the list, since the node is added
        // there. The second Enter takes the node that the search has found.
        User.MoveTo(position);
        User.Press(KeyCode.Enter);
        User.Type(search);
        User.Press(KeyCode.Enter);
        Host.Step(0.5f);
    }
}
