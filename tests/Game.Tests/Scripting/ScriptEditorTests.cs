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
    private const string Discard = "YOU HAVE UNSAVED CHANGES. DO YOU WANT TO DISCARD THEM?";

    private string Folder => Directory.CreateDirectory(Path.Combine(Data.Path, "Level", "scripts")).FullName;

    private static GraphEditor Editor => SceneManager.Find<GraphEditor>()!;

    private static GraphEditorUi Board => SceneManager.Find<GraphEditorUi>()!;

    private static ScriptToolbar Keys => SceneManager.Find<ScriptToolbar>()!;

    private static CanvasNavigation Ground => SceneManager.Find<CanvasNavigation>()!;

    private IEnumerable<string> Files => Directory.GetFiles(Folder).Select(file => Path.GetFileName(file)).Order(StringComparer.Ordinal);

    [Fact]
    public void OpensByItselfOnAFolderOfItsOwn()
    {
        LevelLoader.Instance.load("Scripting", ScriptingScene.Name, true, true);
        Host.Step(2);
        User.Press(KeyCode.Enter);
        Assert.Null(FocusScope.Top);
        NewScript(null);
        Assert.True(File.Exists(Path.Combine(Context.LooseScriptsFolder, "New Script.json")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AButtonAlwaysShowsItsPanelOrAlwaysHidesIt(bool active)
    {
        var key = Page.Add(Widgets.PushButton(null, "PANEL"));
        var toggle = key.SceneObject.AddComponent<ToggleObjectActive>();
        toggle.button = key;
        toggle.target = new SceneObject("Panel") { Active = !active };
        toggle.active = active;
        Host.Step();

        User.Click(key);
        User.Click(key);
        Assert.Equal(active, toggle.target.Active);
    }

    [Fact]
    public void NewScriptsGetFreeNamesWithinTheFolder()
    {
        Enter(null);
        NewScript(null);
        NewScript(null);
        NewScript(" new script ");
        Assert.True(User.Sees("/new script (2).json"));

        LoggedErrors.Expect("can't be the name");
        NewScript("../outside");
        Assert.Equal(["New Script (1).json", "New Script.json", "new script (2).json"], Files);
        Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(Folder)!));
    }

    [Theory]
    [InlineData("{ broken")]
    [InlineData("")]
    [InlineData("""{"Nodes":[null]}""")]
    [InlineData("""{"Nodes":[{"Id":"t:nothing","Guid":"1"}]}""")]
    public void AFileThatFailedToOpenIsNeverSavedOver(string text)
    {
        File.WriteAllText(Path.Combine(Folder, "Bad.json"), text);
        Open("s:start");
        LoggedErrors.Expect("Exception");
        User.Click(Keys.openButton);
        User.Click("Bad");
        User.Find("OPEN SCRIPT");
        User.Click(Keys.saveButton);
        Assert.Equal(text, File.ReadAllText(Path.Combine(Folder, "Bad.json")));
        Assert.True(User.Sees("/Door.json"));
    }

    [Fact]
    public void ADeletedScriptCannotBeSaved()
    {
        Open("s:start");
        User.Click(Keys.deleteButton);
        User.Find("ARE YOU SURE YOU WANT TO DELETE [DOOR]");
        User.Click(GoogleIcons.close);
        Assert.Single(Files);
        User.Click(Keys.deleteButton);
        User.Click(GoogleIcons.check);
        LoggedErrors.Expect("No script is open");
        User.Click(Keys.saveButton);
        Assert.Empty(Files);
    }

    [Fact]
    public void ExitAsksAboutChangesAndReturnsToTheEditedLevel()
    {
        var catalogue = Context.Instance.LevelManager;
        var level = catalogue.CreateLevel(catalogue.MiscCampaign).Level!;
        LevelLoader.Instance.LoadMenu();
        Host.Step(2);
        LevelSession.Settings.Level = level;
        Enter(null, Utils.CreateDir(level.Path!, "scripts").FullName);
        NewScript("Door");
        Add("frame", new Vector2(300, 400));
        User.Click(Keys.closeButton);
        User.Find(Discard);
        User.Click(GoogleIcons.close);
        User.Click(Keys.saveButton);
        User.Click(Keys.closeButton);
        Assert.True(Host.StepUntil(() => SceneManager.Active.Name == BuilderScene.Name, 5));
        Assert.Same(level, LevelSession.Settings.Level);
        Assert.Single(level.ResourceManager!.ScriptProvider.Scripts["Door"].Nodes);
    }

    [Fact]
    public void ClosingTheWindowAsksAboutChanges()
    {
        Open("s:start");
        Add("frame", new Vector2(300, 200));
        Application.RequestQuit();
        User.Find("YOU HAVE UNSAVED CHANGES IN YOUR SCRIPT, ARE YOU SURE YOU WANT TO QUIT ?");
    }

    [Fact]
    public void ReturnAddsANodeAtThePointerAndDoesNotReopenTheList()
    {
        Open("s:start");
        User.Click(Keys.saveButton);
        Add("frame", new Vector2(300, 200));
        Assert.True((User.CenterOf(Board.Panels[NodeOf("Frame Trigger")]) - new Vector2(300, 200)).Length < 1);
        Assert.Null(FocusScope.Top);
    }

    [Fact]
    public void EveryOfferedNodeCanBeShownExplainedAndSaved()
    {
        Open("s:start");
        var model = new ScriptGraphEditor();
        foreach (var choice in NodeChoice.For([])) model.AddNode(choice.Make(model.Graph));
        foreach (var choice in NodeChoice.For(model.Graph).Where(choice => choice.Generic is not null))
            model.AddNode(choice.Make(model.Graph));
        model.Graph = Serializer.DeserializeGraph(Serializer.SerializeGraph(model.Graph));
        var before = JsonUtils.ToJson(Serializer.SerializeGraph(model.Graph));
        Board.OpenScript(model);
        Host.Step(0.1f);

        Assert.Distinct(NodeChoice.For(model.Graph).Select(choice => choice.Text));
        Assert.Equal(84, model.Graph.DistinctBy(node => node.Instance.GetType().Name).Count());
        foreach (var (node, panel) in Board.Panels)
        {
            panel.OnPointerClick(new PointerEvent { ClickCount = 1 });
            Assert.True(User.Sees(NodeDocuments.Read(node.Instance.GetType())), node.Name);
        }

        Assert.Equal(before, JsonUtils.ToJson(Serializer.SerializeGraph(model.Graph)));
    }

    [Theory]
    [InlineData("s>", ">f", "s>f")]
    [InlineData(">f", "s>", "s>f")]
    [InlineData("f.iteration", ">n", "f.iteration>n")]
    [InlineData(">n", "f.iteration", "f.iteration>n")]
    [InlineData("f.i", "n.t", "f.i>n.t")]
    [InlineData("n.t", "f.i", "f.i>n.t")]
    public void SocketsAreLinkedFromEitherEndAndUnlinkedByADoubleClick(string from, string to, string link)
    {
        const string nodes = "s:start f:for n:sin";
        Open(nodes);
        User.Drag(SocketAt(from), SocketAt(to));
        Assert.Equal(Links(Sketch.Graph($"{nodes} {link}")), Links(Board.Panels.Keys));

        var line = Assert.Single(SceneManager.FindAll<ConnectionLineUi>());
        User.DoubleClick(line.Middle);
        Assert.False(Editor.IsUnsavedChanges());
        User.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.Equal(Links(Sketch.Graph($"{nodes} {link}")), Links(Board.Panels.Keys));
    }

    [Theory]
    [InlineData("n>", ">s", "Loops are illegal")]
    [InlineData("c.value", ">n", "does not exist")]
    [InlineData("s.t", "n.t", "does not exist")]
    [InlineData("c.value", "n.t", null)]
    [InlineData("n.t", "n.t", null)]
    public void RefusedLinksChangeNothing(string from, string to, string? reason)
    {
        Open("c:color=1,0,0,1 s:cos n:sin s>n");
        if (reason is not null) LoggedErrors.Expect(reason);
        User.Drag(SocketAt(from) - new Vector2(6, 0), SocketAt(to) + new Vector2(6, 0));
        if (reason is not null) User.Find("CONNECT");
        Assert.False(Editor.IsUnsavedChanges());
        Assert.Single(SceneManager.FindAll<ConnectionLineUi>());
    }

    [Fact]
    public void AValueIsRenamedSwitchedEditedAndDeleted()
    {
        Open("k:float=2");
        var node = NodeOf("k");
        var panel = Board.Panels[node];
        var title = panel.GetComponentInChildren<Label>()!;
        User.ClickAt(title.Rect.WorldCorners[0] + new Vector3(4, 8, 0));
        User.Type("SpeedOfTheSecondDoor");
        User.Press(KeyCode.Enter);
        Assert.Null(FocusScope.Top);
        Assert.InRange(title.PreferredWidth, 0, title.Rect.Rect.Size.x);
        User.Click(GoogleIcons.swap_horiz);
        Assert.Equal(("SpeedOfTheSecondDoor", NodeType.Attribute), (node.Name, node.Type));

        foreach (var text in (string[])["1.5", "abc", "NaN"])
        {
            User.Fill(panel.GetComponentInChildren<InputBox>()!, text);
            User.Press(KeyCode.Enter);
        }

        Assert.Equal(1.5f, ((IConstant)node.Instance).Value);
        User.DoubleClick("Float");
        Assert.Empty(Board.Panels);
    }

    [Fact]
    public void UndoAndRedoLoseNoTypedValue()
    {
        Open("k:float=2");
        Type("3");
        User.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.Equal(2f, Value());
        User.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z);
        Assert.Equal(3f, Value());

        Type("4");
        User.DoubleClick("Float");
        User.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.Equal(4f, Value());

        Type("5");
        User.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z);
        Assert.Equal(5f, Value());

        static object? Value() => ((IConstant)NodeOf("k").Instance).Value;

        void Type(string text)
        {
            User.Fill(Board.Panels[NodeOf("k")].GetComponentInChildren<InputBox>()!, text);
            EventSystem.Select(null);
            Host.Step();
        }
    }

    /// <summary>These texts are different once they have been stored and read again.</summary>
    [Theory]
    [InlineData("string=x", "")]
    [InlineData("float=1", "200000000")]
    [InlineData("vector3=1,2,3", "3e38")]
    public void UndoAndRedoPassEveryTypedValue(string constant, string text)
    {
        Open($"k:{constant}");
        User.Fill(Board.Panels[NodeOf("k")].GetComponentInChildren<InputBox>()!, text);
        EventSystem.Select(null);
        for (var i = 0; i < 3; i++) Add("frame", new Vector2(300, 200));

        Assert.Equal([3, 2, 1, 1], Enumerable.Range(0, 4).Select(_ => Press(KeyCode.LeftControl, KeyCode.Z)));
        Assert.False(Editor.IsUnsavedChanges());
        Assert.Equal([1, 2, 3, 4], Enumerable.Range(0, 4).Select(_ => Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z)));

        int Press(params KeyCode[] keys)
        {
            User.Press(keys);
            return Board.Panels.Count;
        }
    }

    [Theory]
    [InlineData("s:start n:sin", 3e38f)]
    [InlineData("s:start n:sin", float.NaN)]
    [InlineData("n:sin s:start", 3e38f)]
    public void ANodeThatIsNowhereHidesNoOther(string sketch, float x)
    {
        var graph = Sketch.Graph(sketch);
        graph.Find(node => node.Name == "n")!.Position = new Vector2(x, 0);
        File.WriteAllText(Path.Combine(Folder, "Far.json"), JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(graph) }));
        Enter("Far");
        Assert.True(Ground.Rect().Rect.Contains(Ground.Rect().InverseTransformPoint(User.CenterOf(Board.Panels[NodeOf("s")]))));
        Assert.True(Board.Panels.Values.All(panel => panel.Transform.Position.IsFinite));
        Assert.False(Editor.IsUnsavedChanges());
    }

    [Fact]
    public void TheConsoleFollowsTheGraph()
    {
        Open("s:start p:print k:@float=2");
        Assert.Single(Board.errorListUi.Logs);
        User.Drag(SocketAt("s>"), SocketAt(">p"));
        Assert.Empty(Board.errorListUi.Logs);
        User.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.Equal("There is no node connected to trigger", Assert.Single(Board.errorListUi.Logs).Message);
        NewScript(null);
        Assert.Equal("There is no trigger in the graph", Assert.Single(Board.errorListUi.Logs).Message);
    }

    [Fact]
    public void TheMiddleButtonPansAndTheWheelZoomsAboutThePointer()
    {
        Open("s:start");
        var panel = Board.Panels[NodeOf("s")];
        var position = User.CenterOf(panel);
        var target = position + new Vector2(100, 50);
        User.MoveTo(position);
        Mouse.Press(MouseButton.Middle);
        Host.Step();
        Mouse.MoveTo(target);
        Mouse.Release(MouseButton.Middle);
        User.MoveTo(position);
        User.MoveTo(target);
        Mouse.Turn(Vector2.Up);
        Host.Step();
        Assert.Equal(1.1f, Ground.Zoom, 0.001f);
        Assert.True((User.CenterOf(panel) - target).Length < 0.1f);
        Assert.False(Editor.IsUnsavedChanges());

        User.Press(KeyCode.Enter);
        Mouse.Turn(Vector2.Up);
        Host.Step();
        Assert.Equal(1.1f, Ground.Zoom, 0.001f);
    }

    [Fact]
    public void ChangesThatTheSystemLeftNoTimeToSaveComeBackOnce()
    {
        Open("s:start p:print");
        Application.Terminate();
        Enter("Door");
        Assert.False(Editor.IsUnsavedChanges());

        User.Drag(SocketAt("s>"), SocketAt(">p"));
        Application.Terminate();
        Enter("Door");
        User.Find("YOUR CHANGES ARE BACK");
        Assert.NotNull(NodeOf("s").NextRunNode);
        Assert.True(Editor.IsUnsavedChanges());
        User.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.Null(NodeOf("s").NextRunNode);
        Assert.False(Editor.IsUnsavedChanges());

        Enter("Door");
        Assert.False(Editor.IsUnsavedChanges());
        Assert.Equal(["Door.json"], Files);
    }

    [Theory]
    [InlineData("", "There is no trigger in the graph")]
    [InlineData("s:start", "There is no node connected to trigger")]
    [InlineData("s:start p:print s>p Speed:@float=1 speed:@float=2", "same name")]
    [InlineData("s:start p:print s>p Graph:@float=1", null)]
    [InlineData("s:start u:update p:print s>p", null)]
    [InlineData("s:start p:cos a:sin b:sin s>p a.result>p.t a.result>b.t b.result>a.t", "Cyclic")]
    public void OpeningTellsWhatIsWrong(string graph, string? message)
    {
        Open(graph);
        var messages = SceneManager.Find<ErrorConsole>()!.Logs.Select(log => log.Message);
        if (message is null) Assert.Empty(messages);
        else Assert.Contains(message, Assert.Single(messages));
        Assert.False(Editor.IsUnsavedChanges());
    }

    [Theory]
    [InlineData(400, 0, 4, 25, 0)]
    [InlineData(400, 200, 10, 38.9f, 4.2f)]
    [InlineData(-200, 100, 36, 25, 50)]
    [InlineData(0, 0, 2002, 0, 0)]
    public void LinesBendUntilAStraightPartJoinsThem(float x, float y, int count, float middleX, float middleY)
    {
        var points = ConnectionLineUi.CreateCurved(Vector2.Zero, new Vector2(x, y), 25, 32);
        Assert.Equal(count, points.Count);
        Assert.True((points[count / 2 - 1] - new Vector2(middleX, middleY)).Length < 0.1f);
    }

    private static Node NodeOf(string name) => Board.Panels.Keys.Single(node => node.Name == name);

    private static string? Links(IEnumerable<Node> graph) =>
        JsonUtils.ToJson(Serializer.SerializeGraph(graph).Select(node => (node.NextNodeGuid, node.RunNodeGuids, node.Connections)));

    /// <summary>"a.b" is a named socket, "a>" and ">a" are the main run sockets.</summary>
    private static Vector2 SocketAt(string text)
    {
        var parts = text.Trim('>').Split('.');
        var sockets = Board.Panels[NodeOf(parts[0])].SceneObject.GetComponentsInChildren<Socket>();
        return User.CenterOf(sockets.Single(socket => parts.Length > 1
            ? parts[1].Equals(socket.Field?.Name, StringComparison.OrdinalIgnoreCase)
            : socket.Field is null && socket.socketType == (text[0] == '>' ? SocketType.Input : SocketType.Output)));
    }

    private void Enter(string? name, string? folder = null)
    {
        LevelLoader.Instance.LoadVisualScripting(folder ?? Folder, name);
        Assert.True(Host.StepUntil(() => SceneManager.Active.Name == ScriptingScene.Name, 5));
        Host.Step(1);
    }

    private void Open(string sketch)
    {
        var graph = Sketch.Graph(sketch);
        foreach (var (i, node) in graph.Index()) node.Position = new Vector2(i * 560 - 560, 240);
        File.WriteAllText(Path.Combine(Folder, "Door.json"), JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(graph) }));
        Enter("Door");
    }

    private void NewScript(string? name)
    {
        User.Click(Keys.addButton);
        User.Find("SCRIPT NAME");
        if (name is not null) User.Type(name);
        User.Press(KeyCode.Enter);
    }

    private void Add(string search, Vector2 position)
    {
        User.MoveTo(position);
        User.Press(KeyCode.Enter);
        User.Type(search);
        User.Press(KeyCode.Enter);
        Host.Step(0.5f);
    }
}
