using Rollendra.Engine.Input;

namespace Rollendra.Game.Scripting;

/// <summary>Remembers the open script after each change, and goes back and forth with Ctrl+Z and Ctrl+Shift+Z.</summary>
public sealed class UndoRedoSnapshots : Component
{
    private readonly List<string> snapshots = [];
    private ScriptGraphEditor? scriptEditor;

    /// <summary>The index of the snapshot that the graph shows.</summary>
    private int i = -1;
    private bool ignoreCallback;

    /// <summary>Setting another editor begins a new history with the editor's present graph.</summary>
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
    /// Adds a step to the history if anything has changed. Changes of values, names and positions raise no event, so they become a step
    /// just before the next change or undo.
    /// </summary>
    public void AddSnapshot()
    {
        if (scriptEditor is null || ignoreCallback) return;
        var text = scriptEditor.Text;
        if (i >= 0 && text == snapshots[i]) return;

        // The steps that were undone can't be redone any more.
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

        // Each key event says whether Control was held. By the end of a long frame, Control may have been released.
        foreach (var key in Keyboard.Events)
        {
            var isControlZ = key is { Key: KeyCode.Z, Down: true, Repeated: false } && key.Modifiers.HasFlag(KeyModifiers.Control);
            if (!isControlZ) continue;
            if (key.Modifiers.HasFlag(KeyModifiers.Shift)) Redo();
            else Undo();
        }
    }

    protected override void OnDestroy() => ScriptEditor = null;

    private void GoTo(int step)
    {
        ApplySnapshot(snapshots[step]);
        i = step;

        // Some values, such as an empty text or a number out of range, change when they are read back. That must not count as an edit.
        snapshots[i] = scriptEditor!.Text;
    }
}
