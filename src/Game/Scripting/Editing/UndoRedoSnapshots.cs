using Rollendra.Engine.Input;

namespace Rollendra.Game.Scripting;

/// <summary>Remembers the open script after each change, and goes back and forth with Ctrl+Z and Ctrl+Shift+Z.</summary>
public sealed class UndoRedoSnapshots : Component
{
    private readonly List<string> snapshots = [];
    private ScriptGraphEditor? scriptEditor;

    /// <summary>The snapshot that the graph is at.</summary>
    private int i = -1;
    private bool ignoreCallback;

    /// <summary>Another editor begins another history, with its graph as it is now.</summary>
    public ScriptGraphEditor? ScriptEditor
    {
        get => scriptEditor;
        set
        {
            scriptEditor?.OnGraphChanging -= KeepEdits;
            scriptEditor?.OnGraphChanged -= AddSnapshot;
            scriptEditor = value;
            scriptEditor?.OnGraphChanging += KeepEdits;
            scriptEditor?.OnGraphChanged += AddSnapshot;
            snapshots.Clear();
            i = -1;
            AddSnapshot();
        }
    }

    public void AddSnapshot()
    {
        if (scriptEditor is null || ignoreCallback) return;
        snapshots.RemoveRange(i + 1, snapshots.Count - i - 1);
        snapshots.Add(scriptEditor.Text);
        i++;
    }

    public void Undo()
    {
        KeepEdits();
        if (i > 0) ApplySnapshot(snapshots[--i]);
    }

    public void Redo()
    {
        KeepEdits();
        if (i < snapshots.Count - 1) ApplySnapshot(snapshots[++i]);
    }

    /// <summary>Replaces every node of the graph.</summary>
    public void ApplySnapshot(string text)
    {
        ignoreCallback = true;
        try
        {
            scriptEditor!.Graph = Serializer.DeserializeGraph(JsonUtils.FromJson<List<NodeData>>(text)!);
        }
        finally
        {
            ignoreCallback = false;
        }
    }

    protected override void Update()
    {
        if (!Keyboard.WentDown(KeyCode.Z) || !Keyboard.Modifiers.HasFlag(KeyModifiers.Control) || Keyboard.TextFieldActive) return;
        if (Keyboard.Modifiers.HasFlag(KeyModifiers.Shift)) Redo();
        else Undo();
    }

    protected override void OnDestroy() => ScriptEditor = null;

    /// <summary>Values, names and places change without an event. They become a step before anything can take them away.</summary>
    private void KeepEdits()
    {
        if (scriptEditor is not null && scriptEditor.Text != snapshots[i]) AddSnapshot();
    }
}
