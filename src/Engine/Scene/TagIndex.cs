/*
 * Keeps one list of objects per tag, updated by the Tag setter and when an object is removed.
 * Activity and hierarchy order are only checked during a lookup, so changes to them need no update
 * here.
 */
namespace Rollendra.Engine.Scene;

/// <summary>Finds objects by their tag without searching the scene, so that this is cheap enough for every frame.</summary>
internal static class TagIndex
{
    private static readonly Dictionary<string, List<SceneObject>> objects = [];

    public static void Add(string tag, SceneObject item)
    {
        // Untagged objects aren't indexed, so searching for an empty tag finds nothing.
        if (tag.Length == 0) return;
        if (!objects.TryGetValue(tag, out var list)) objects[tag] = list = [];
        list.Add(item);
    }

    public static void Remove(string tag, SceneObject item)
    {
        if (objects.TryGetValue(tag, out var list)) list.Remove(item);
    }

    public static SceneObject? First(string tag)
    {
        if (!objects.TryGetValue(tag, out var list)) return null;
        SceneObject? first = null;
        // The list is in tagging order, so finding the first in the hierarchy takes a full pass.
        foreach (var item in list)
            if (item.ActiveInHierarchy && (first is null || HierarchyOrder.Compare(item, first) < 0)) first = item;
        return first;
    }

    public static List<SceneObject> All(string tag, bool includeInactive)
    {
        // FindAll creates a new list, so sorting it leaves the index unchanged.
        var found = objects.TryGetValue(tag, out var list) ? list.FindAll(item => includeInactive || item.ActiveInHierarchy) : [];
        found.Sort(HierarchyOrder.Compare);
        return found;
    }

    public static void Clear() => objects.Clear();
}
