using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Shows a script as panels and lines. Passes changes by the user to the <see cref="ScriptGraphEditor"/>.</summary>
public sealed class GraphEditorUi : Component, IView
{
    private const string Guide = """
        <size=140%><b>Scripts</b></size>

        The buttons at the top left open, create and save scripts.

        <b>Return</b>  <color=#9AA3AE>adds a node at the pointer</color>
        <b>Drag a socket</b>  <color=#9AA3AE>links it to another</color>
        <b>Click a node</b>  <color=#9AA3AE>explains it here</color>
        <b>Click its name</b>  <color=#9AA3AE>renames it</color>
        <b>Double click</b>  <color=#9AA3AE>deletes a node or a line</color>
        <b>Middle button, wheel</b>  <color=#9AA3AE>pan and zoom</color>
        <b>Ctrl+Z, Ctrl+Shift+Z</b>  <color=#9AA3AE>undo and redo</color>
        """;

    public ErrorConsole errorListUi = null!;
    public SidePanel sidePanel = null!;

    private readonly Dictionary<Node, NodeUi> nodeMap = [];
    private CanvasNavigation navigation = null!;
    private RectTransform nodeContainer = null!;
    private ScriptGraphEditor? scriptEditor;
    private bool selectingNode;

    public IReadOnlyDictionary<Node, NodeUi> Panels => nodeMap;

    /// <summary>Returns a message for each problem in the script.</summary>
    public static IEnumerable<string> Validate(ScriptGraphEditor scriptEditor)
    {
        var trigger = scriptEditor.Graph.Find(node => node.Type == NodeType.Trigger);
        if (trigger is null) yield return "There is no trigger in the graph";
        else if (trigger.NextRunNode is null) yield return "There is no node connected to trigger";

        // Levels store attribute names in lower case and without spaces, so names that only differ in these are duplicates.
        var names = scriptEditor.Attributes.Select(node => node.Name?.Replace(" ", "")).ToList();
        if (names.Distinct(StringComparer.OrdinalIgnoreCase).Count() < names.Count)
            yield return "There are multiple attributes with the same name";
        foreach (var node in scriptEditor.Attributes.Where(node => !ScriptGraphFragment.CanStoreValue(node)))
            yield return $"A block can't offer [{node.Name}]: there are no attributes of its type";

        if (FindBuildError(scriptEditor.Graph) is { Length: > 0 } message) yield return message;
    }

    public void OpenScript(ScriptGraphEditor editor)
    {
        scriptEditor = editor;
        editor.OnGraphChanged += () => SetupGraph(editor);
        SetupGraph(editor);
        navigation.FitPanels([.. nodeMap.Values.Select(panel => panel.Rect())], hiddenRight: sidePanel.IsOpen ? SidePanel.Width : 0);
    }

    /// <summary>Recreates all panels and lines.</summary>
    public void SetupGraph(ScriptGraphEditor editor)
    {
        // The old panels and lines still exist until the end of the frame.
        foreach (var old in nodeContainer.Children()) old.SceneObject.Active = false;
        nodeContainer.RemoveAllChildren();
        nodeMap.Clear();
        foreach (var node in editor.Graph) AddPanel(editor, node);
        foreach (var node in editor.Graph) nodeMap[node].ConnectNodes(nodeMap);
        ShowProblems(editor);
    }

    /// <summary>Shows a list of all available nodes, and adds the one that the user selects.</summary>
    public async Task GetAllNodes()
    {
        if (selectingNode || scriptEditor is not { } editor) return;
        selectingNode = true;
        try
        {
            var choice = await DialogUiManager.Instance.FilterDialog(
                NodeChoice.For(editor.Graph), item => item.Text, width: 1200, height: 800, limit: 100, searchDelay: 0.05f);
            if (choice is not null) PlaceNodeInGraph(choice.Make(editor.Graph));
        }
        finally
        {
            selectingNode = false;
        }
    }

    public void PlaceNodeInGraph(Node node)
    {
        node.Position = nodeContainer.InverseTransformPoint(Mouse.Position);
        scriptEditor!.AddNode(node);
    }

    /// <summary>Adds a link between two sockets. A field is null if the link starts or ends at a main run socket.</summary>
    public void Connect(Node fromNode, NodeField? fromField, Node toNode, NodeField? toField)
    {
        if (fromField is not null && toField is not null) scriptEditor!.ConnectProperties(fromNode, fromField, toNode, toField);
        else if (fromField is not null) scriptEditor!.ConnectRuns(fromNode, fromField, toNode);
        else if (toField is not null) scriptEditor!.ConnectRuns(toNode, toField, fromNode);
        else scriptEditor!.ConnectRuns(fromNode, toNode);
    }

    public void Disconnect(Node fromNode, NodeField? fromField, Node toNode, NodeField? toField)
    {
        if (fromField is not null && toField is not null) scriptEditor!.DisconnectProperties(fromNode, fromField, toNode, toField);
        else if (fromField is not null) scriptEditor!.DisconnectRuns(fromNode, fromField, toNode);
        else if (toField is not null) scriptEditor!.DisconnectRuns(toNode, toField, fromNode);
        else scriptEditor!.DisconnectRuns(fromNode, toNode);
    }

    void IView.Build()
    {
        var side = Area().Fill();
        side.AnchorMin = Corner.BottomRight;
        side.OffsetMin = new Vector2(-SidePanel.Width, 0);
        this.Holds(
            navigation = View<CanvasNavigation>().Fill(),
            side,
            errorListUi = View<ErrorConsole>().At(Corner.BottomLeft, Space.Small, Space.Small, 1000, 360));
        nodeContainer = navigation.content;

        // With the default of 0.001, the graph could become too small to be seen. Also, zooming in again in steps of 0.1 would never reach
        // exactly 1.
        navigation.minZoom = 0.1f;
        errorListUi.Visible = true;
        sidePanel = View<SidePanel>();
        sidePanel.maxHeight = 900;
        sidePanel.DockInto(side);
    }

    protected override void Start() => sidePanel.SetContent(Guide);

    protected override void Update()
    {
        if (!Keyboard.WentDown(KeyCode.Enter) && !Keyboard.WentDown(KeyCode.NumpadEnter)) return;

        // If a control has the focus, the Return key is meant for that control.
        var hasFocusedControl = EventSystem.Selected?.GetComponent<Selectable>() is { HasFocus: true };
        if (!hasFocusedControl) GetAllNodes().Forget();
    }

    private void AddPanel(ScriptGraphEditor editor, Node node)
    {
        // Awake() must not be called before the panel shows its node.
        using var hold = Waking.DeferAwake();
        var panel = nodeContainer.Add(View<NodeUi>());

        // Connect() throws if the link isn't allowed. LogError() shows the message as a toast.
        panel.OnConnect += (from, fromField, to, toField) => Toasts.LogError("Connect", () => Connect(from, fromField, to, toField));
        panel.OnDisconnect += Disconnect;
        panel.OnRelabel += () => ShowProblems(editor);
        panel.OnDeleteNode += () => editor.Remove(node);
        panel.OnSelectNode += () => sidePanel.SetContent(NodeDocuments.Read(node.Instance.GetType()));
        panel.Show(node);
        nodeMap[node] = panel;
    }

    /// <summary>Updates the list of problems in the error console.</summary>
    private void ShowProblems(ScriptGraphEditor editor)
    {
        var messages = Validate(editor).ToList();
        if (messages.SequenceEqual(errorListUi.Logs.Select(log => log.Message))) return;
        errorListUi.Clear();
        errorListUi.AppendLogs(messages.Select(message => new Log { Message = message }));
    }

    /// <summary>Returns the error that prevents the script from running, or null.</summary>
    private static string? FindBuildError(List<Node> graph)
    {
        try
        {
            // Use copies of the nodes, because ScriptRuntime never unsubscribes from their events.
            _ = new ScriptRuntime(Serializer.DeserializeGraph(Serializer.SerializeGraph(graph)), null);
            return null;
        }
        catch (Exception error)
        {
            return error.Message;
        }
    }
}
