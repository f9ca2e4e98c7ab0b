using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Shows a script as panels and lines, and passes the author's edits on to the <see cref="ScriptGraphEditor"/>.</summary>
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

    /// <summary>Returns a message for each fault in the script that its author should correct.</summary>
    public static IEnumerable<string> Validate(ScriptGraphEditor scriptEditor)
    {
        var trigger = scriptEditor.Graph.Find(node => node.Type == NodeType.Trigger);
        if (trigger is null) yield return "There is no trigger in the graph";
        else if (trigger.NextRunNode is null) yield return "There is no node connected to trigger";

        // In levels, attribute names have neither upper case nor spaces, so names that only differ in these are the same.
        var names = scriptEditor.Attributes.Select(node => node.Name?.Replace(" ", "")).ToList();
        if (names.Distinct(StringComparer.OrdinalIgnoreCase).Count() < names.Count)
            yield return "There are multiple attributes with the same name";
        foreach (var node in scriptEditor.Attributes.Where(node => !ScriptGraphFragment.CanOffer(node)))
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

    /// <summary>Makes all panels and lines anew.</summary>
    public void SetupGraph(ScriptGraphEditor editor)
    {
        // The old panels and lines still exist until the end of the frame.
        foreach (var old in nodeContainer.Children()) old.SceneObject.Active = false;
        nodeContainer.RemoveAllChildren();
        nodeMap.Clear();
        foreach (var node in editor.Graph)
        {
            using var hold = Waking.HoldBack();
            var panel = nodeContainer.Add(View<NodeUi>());

            // If a link isn't allowed, Connect throws, and LogError shows a toast that says why.
            panel.OnConnect += (from, fromField, to, toField) => Toasts.LogError("Connect", () => Connect(from, fromField, to, toField));
            panel.OnDisconnect += Disconnect;
            panel.OnRelabel += () => ShowFaults(editor);
            panel.OnDeleteNode += () => editor.Remove(node);
            panel.OnSelectNode += () => sidePanel.SetContent(NodeDocuments.Read(node.Instance.GetType()));
            panel.Show(node);
            nodeMap[node] = panel;
        }

        foreach (var node in editor.Graph) nodeMap[node].ConnectNodes(nodeMap);
        ShowFaults(editor);
    }

    /// <summary>Lets the author pick a node, and adds it.</summary>
    public async Task GetAllNodes()
    {
        if (selectingNode || scriptEditor is not { } editor) return;
        selectingNode = true;
        try
        {
            var picked = await DialogUiManager.Instance.FilterDialog(
                NodeChoice.For(editor.Graph), choice => choice.Text, width: 1200, height: 800, limit: 100, searchDelay: 0.05f);
            if (picked is not null) PlaceNodeInGraph(picked.Make(editor.Graph));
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

    /// <summary>If a field is null, the node's main run socket is meant.</summary>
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

        // With the default, 0.001, the graph could shrink out of sight, and the steps back would never reach exactly 1 again.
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

        // Otherwise, the key is meant for the control that has the focus.
        if (EventSystem.Selected?.GetComponent<Selectable>() is not { HasFocus: true }) GetAllNodes().Forget();
    }

    /// <summary>Replaces the messages in the console, so that it only shows present faults.</summary>
    private void ShowFaults(ScriptGraphEditor editor)
    {
        var faults = Validate(editor).ToList();
        if (faults.SequenceEqual(errorListUi.Logs.Select(log => log.Message))) return;
        errorListUi.Clear();
        errorListUi.AppendLogs(faults.Select(message => new Log { Message = message }));
    }

    /// <summary>Returns why the script can't be run; null if it can.</summary>
    private static string? FindBuildError(List<Node> graph)
    {
        try
        {
            // ScriptRuntime subscribes to its nodes for good, so it gets copies.
            _ = new ScriptRuntime(Serializer.DeserializeGraph(Serializer.SerializeGraph(graph)), null);
            return null;
        }
        catch (Exception error)
        {
            return error.Message;
        }
    }
}
