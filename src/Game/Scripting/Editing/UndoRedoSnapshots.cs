using Rollendra.Engine.Input;

namespace Rollendra.Game.Scripting;

/// <summary>Undo history of the script editor. Stores the whole graph after each change.</summary>
public sealed class UndoRedoSnapshots : Component
{
    private readonly List<string> snapshots = [];
    private ScriptGraphEditor? scriptEditor;

    /// <summary>Index of the current snapshot.</summary>
    private int i = -1;

    /// <summary>Set during an undo or redo. Replacing the graph raises the same event as an edit, but must not add a snapshot.</summary>
    private bool ignoreCallback;

    /// <summary>Setting this clears the history. The editor's current graph becomes the first snapshot.</summary>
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
    /// Adds a snapshot if the graph has changed. This is called before and after nodes or links change, and before an undo or redo. In
    /// between, values, names and positions may have been edited, which raises no event.
    /// </summary>
    public void AddSnapshot()
    {
        if (scriptEditor is null || ignoreCallback) return;
        var text = scriptEditor.Text;
        if (i >= 0 && text == snapshots[i]) return;

        // Discard the snapshots after the current one (i). They were undone, and can't be redone after a new change.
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

    /// <summary>Replaces the graph with the one from a snapshot.</summary>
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

        // Check the modifiers of the key events, because Control may have been released again in the same frame.
        foreach (var key in Keyboard.Events)
        {
            var isControlZ = key is { Key: KeyCode.Z, Down: true, Repeated: false } && key.Modifiers.HasFlag(KeyModifiers.Control);
            if (!isControlZ) continue;
            if (key.Modifiers.HasFlag(KeyModifiers.Shift)) Redo();
            else Undo();
        }
    }

    protected override void OnDestroy() => ScriptEditor = null;

    private void GoTo(int index)
    {
        ApplySnapshot(snapshots[index]);
        i = index;

        // Some values change when they are deserialized, such as empty texts or numbers out of range. This must not count as an edit.
        snapshots[i] = scriptEditor!.Text;
    }
}
