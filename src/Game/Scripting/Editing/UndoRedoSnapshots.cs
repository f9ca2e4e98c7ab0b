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
            scriptEditor?.OnGraphChanging -= AddSnapshot;
            scriptEditor?.OnGraphChanged -= AddSnapshot;
            scriptEditor = value;
            scriptEditor?.OnGraphChanging += AddSnapshot;
            scriptEditor?.OnGraphChanged += AddSnapshot;
            snapshots.Clear();
            i = -1;
            AddSnapshot();
        }
    }

    /// <summary>
    /// Makes a step of what has changed. Values, names and places change without an event: they become a step before anything can take
    /// them away.
    /// </summary>
    public void AddSnapshot()
    {
        if (scriptEditor is null || ignoreCallback) return;
        var text = scriptEditor.Text;
        if (i >= 0 && text == snapshots[i]) return;

        snapshots.RemoveRange(i + 1, snapshots.Count - i - 1);
        snapshots.Add(text);
        i++;
    }

    public void Undo()
    {
        AddSnapshot();
        if (i > 0) GoTo(i - 1);
    }

    public void Redo()
    {
        AddSnapshot();
        if (i < snapshots.Count - 1) GoTo(i + 1);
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
        if (InputGate.IsClosed) return;

        // Control may be up again by the end of a long frame.
        foreach (var key in Keyboard.Events)
        {
            if (key is not { Key: KeyCode.Z, Down: true, Repeated: false } || !key.Modifiers.HasFlag(KeyModifiers.Control)) continue;
            if (key.Modifiers.HasFlag(KeyModifiers.Shift)) Redo();
            else Undo();
        }
    }

    protected override void OnDestroy() => ScriptEditor = null;

    private void GoTo(int step)
    {
        ApplySnapshot(snapshots[step]);
        i = step;

        // An empty text or a number beyond all limits reads back otherwise than it was written. That is no edit.
        snapshots[i] = scriptEditor!.Text;
    }
}
