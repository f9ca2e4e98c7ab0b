/*
 * Keeps the ordered list of a scene's root objects, and destroys them together.
 */
namespace Rollendra.Engine.Scene;

public sealed class LoadedScene(string name, int id)
{
    private readonly List<SceneObject> roots = [];

    public string Name { get; } = name;

    internal int Id { get; } = id;

    public IReadOnlyList<SceneObject> Roots => roots;

    internal void AddRoot(SceneObject item)
    {
        item.Transform.SetScene(this);
        roots.Add(item);
    }

    internal void RemoveRoot(SceneObject item) => roots.Remove(item);

    internal int IndexOf(SceneObject item) => roots.IndexOf(item);

    internal void MoveRoot(SceneObject item, int index)
    {
        roots.Remove(item);
        // The item is already removed here, so with three roots an index of 3 is clamped to 2, the
        // end.
        roots.Insert(Math.Clamp(index, 0, roots.Count), item);
    }

    /// <summary>
    /// Skips roots that are already being destroyed, because DestroyNow ignores them and the loop
    /// might not end.
    /// </summary>
    internal void DestroyAll()
    {
        // Callbacks can create new objects while others are destroyed, so repeat this until none is left.
        while (roots.FindLast(static root => !root.IsBeingDestroyed) is { } root) EngineObject.DestroyNow(root);
    }
}
