namespace Rollendra.Engine.Scene;

/// <summary>
/// Compares objects by their place in the hierarchy: parents come before their children, and siblings are ordered by index.
/// </summary>
internal static class HierarchyOrder
{
    public static int Compare(SceneObject a, SceneObject b)
    {
        if (ReferenceEquals(a, b)) return 0;
        if (a.Scene != b.Scene) return a.Scene.Id.CompareTo(b.Scene.Id);

        var (first, second) = (PathOf(a), PathOf(b));
        for (var i = 0; i < first.Count && i < second.Count; i++)
            if (first[i] != second[i]) return first[i].CompareTo(second[i]);
        return first.Count.CompareTo(second.Count);
    }

    private static List<int> PathOf(SceneObject item)
    {
        var path = new List<int>();
        for (var current = item.Transform; current is not null; current = current.Parent) path.Add(current.SiblingIndex);
        path.Reverse();
        return path;
    }
}
