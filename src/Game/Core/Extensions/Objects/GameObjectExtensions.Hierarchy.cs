using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Enumerates the direct children, without those that are added during the enumeration.</summary>
    /// <param name="includeInactive">Has no effect: inactive children are always included.</param>
    public static IEnumerable<SceneObject> GetChildren(this SceneObject parent, bool includeInactive = false)
    {
        var count = parent.Transform.ChildCount;
        for (var i = 0; i < count; i++) yield return parent.Transform.GetChild(i).SceneObject;
    }

    /// <summary>Enumerates the ancestors, starting with the parent.</summary>
    public static IEnumerable<Transform> GetParents(this Transform transform, bool includeItself = false)
    {
        if (includeItself) yield return transform;
        for (var ancestor = transform.Parent; ancestor is not null; ancestor = ancestor.Parent) yield return ancestor;
    }

    public static IEnumerable<SceneObject> EnumerateParentObjects(this SceneObject go) =>
        go.Transform.GetParents().Select(parent => parent.SceneObject);

    public static SceneObject[] GetParents(this SceneObject go) => [.. go.EnumerateParentObjects()];

    public static string GetParentName(this SceneObject source) => source.Transform.Parent?.Name ?? "";

    /// <summary>Returns the names of all ancestors and of the object itself, such as "Level.Track.Start".</summary>
    public static string GetLongName(this SceneObject gameObject) =>
        gameObject.Transform.GetParents(includeItself: true).Reverse().JoinString(".", part => part.Name);

    /// <param name="recursive">Searches all descendants, depth first, instead of only the direct children.</param>
    public static SceneObject? GetChild(this SceneObject inside, string wanted, bool recursive = false)
    {
        var candidates = recursive ? inside.Transform.allChildrenEnumerable() : inside.Transform.ChildrenEnumerable();
        return candidates.FirstOrDefault(child => child.Name == wanted)?.SceneObject;
    }

    /// <summary>Returns the nearest ancestor with this name.</summary>
    public static SceneObject? GetParent(this SceneObject child, string wanted) =>
        child.EnumerateParentObjects().FirstOrDefault(parent => parent.Name == wanted);

    /// <summary>Creates an empty object. The callback has to attach it to the hierarchy.</summary>
    public static SceneObject AddRelative(this SceneObject from, string name, Action<Transform> setParent)
    {
        var relative = new SceneObject(name);
        setParent(relative.Transform);
        return relative;
    }

    public static SceneObject AddChild(this SceneObject parent, string name) => new(name, parent.Transform);

    /// <summary>Creates a root object at the world's origin, makes it the parent of the child and resets the child's transform.</summary>
    public static SceneObject AddParent(this SceneObject child, string name) => child.AddRelative(name, parent =>
    {
        child.Transform.SetParent(parent);
        child.Transform.Reset();
    });

    public static SceneObject GetOrAddChild(this SceneObject parent, string name, bool recursive = false) =>
        parent.GetChild(name, recursive) ?? parent.AddChild(name);

    public static SceneObject GetOrAddParent(this SceneObject child, string name) => child.GetParent(name) ?? child.AddParent(name);

    public static void ResetTransform(this Transform child) => child.Reset();

    [return: NotNullIfNotNull(nameof(transform))]
    public static TreeNode<Transform>? ChildrenTree(this Transform? transform) =>
        transform is null ? null : new TreeNode<Transform>(transform, transform.Children().ConvertAll(child => child.ChildrenTree()));

    /// <summary>Returns a copy of the tree with converted items. Converts parents before their children.</summary>
    public static TreeNode<TResult> Select<TSource, TResult>(this TreeNode<TSource> source, Func<TSource, TResult> selector) =>
        new(selector(source.Item), source.Children.ConvertAll(child => child.Select(selector)));

    /// <summary>Calls the action for each node, children before their parents.</summary>
    public static void ForEach<T>(this TreeNode<T> source, Action<TreeNode<T>> selector)
    {
        foreach (var child in source.Children) child.ForEach(selector);
        selector(source);
    }
}
