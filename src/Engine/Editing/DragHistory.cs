using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>The drags that can be undone and redone.</summary>
internal sealed class DragHistory
{
    private readonly Stack<Entry> done = [];
    private readonly Stack<Entry> undone = [];

    public sealed record Entry(Transform Target, Transform? Parent, GizmoKind Kind, LocalPose Before, LocalPose After)
    {
        /// <summary>False if the object was destroyed or got another parent. The poses are only valid relative to the old parent.</summary>
        public bool IsValid => Target.IsAlive && ReferenceEquals(Target.Parent, Parent);
    }

    public void Add(Entry entry)
    {
        done.Push(entry);
        undone.Clear();
    }

    public Entry? Undo() => Move(done, undone);

    public Entry? Redo() => Move(undone, done);

    public void Clear()
    {
        done.Clear();
        undone.Clear();
    }

    private static Entry? Move(Stack<Entry> from, Stack<Entry> to)
    {
        while (from.TryPop(out var entry))
        {
            if (!entry.IsValid) continue;
            to.Push(entry);
            return entry;
        }

        return null;
    }
}
