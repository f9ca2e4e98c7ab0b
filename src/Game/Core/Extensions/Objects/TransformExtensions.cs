using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lists, adds, moves and removes objects in the hierarchy, including inactive ones.</summary>
public static partial class TransformExtensions
{
    /// <summary>Returns the direct children.</summary>
    public static List<Transform> Children(this Transform transform, bool includeItself = false)
    {
        var found = new List<Transform>(transform.ChildCount + 1);
        if (includeItself) found.Add(transform);
        for (var i = 0; i < transform.ChildCount; i++) found.Add(transform.GetChild(i));
        return found;
    }

    /// <summary>Returns all descendants. Each object comes before its own children.</summary>
    public static List<Transform> AllChildren(this Transform transform, bool includeItself = false)
    {
        var found = new List<Transform>();
        if (includeItself) found.Add(transform);
        AddDescendants(transform, found);
        return found;
    }

    /// <summary>Enumerates the direct children, including those that are added during the enumeration.</summary>
    public static IEnumerable<Transform> ChildrenEnumerable(this Transform transform, bool includeItself = false)
    {
        if (includeItself) yield return transform;
        for (var i = 0; i < transform.ChildCount; i++) yield return transform.GetChild(i);
    }

    /// <summary>Enumerates all descendants. Lists the descendants of each child only when the enumeration reaches it.</summary>
    public static IEnumerable<Transform> allChildrenEnumerable(this Transform transform, bool includeItself = false)
    {
        var descendants = transform.ChildrenEnumerable().SelectMany(child => child.AllChildren(includeItself: true));
        return includeItself ? descendants.Prepend(transform) : descendants;
    }

    private static void AddDescendants(Transform transform, List<Transform> found)
    {
        for (var i = 0; i < transform.ChildCount; i++)
        {
            found.Add(transform.GetChild(i));
            AddDescendants(transform.GetChild(i), found);
        }
    }

    /// <summary>Copies the source's object as a child of `parent`. Keeps its local position and rotation, but resets the scale.</summary>
    /// <param name="worldPositionStays">Keeps the world position and rotation of the source instead of the local ones.</param>
    public static T Instantiate<T>(this Transform parent, T source, bool worldPositionStays = false) where T : Component
    {
        // Delays Awake until the copy has its position.
        using var hold = Waking.DeferAwake();
        var copy = Copies.Make(source, parent);
        if (worldPositionStays) copy.Transform.SetPositionAndRotation(source.Transform.Position, source.Transform.Rotation);
        copy.Transform.LocalScale = Vector3.One;
        return copy;
    }

    /// <summary>Copies the source's object as a child of `parent`, and resets its local position, rotation and scale.</summary>
    public static T InstantiateChild<T>(this Transform parent, T source) where T : Component
    {
        // Delays Awake until the copy has its position.
        using var hold = Waking.DeferAwake();
        var copy = Copies.Make(source, parent);
        if (copy.Transform is RectTransform rect) rect.AnchoredPosition = Vector2.Zero;
        else copy.Transform.LocalPosition = Vector3.Zero;
        copy.Transform.LocalRotation = Quaternion.Identity;
        copy.Transform.LocalScale = Vector3.One;
        return copy;
    }

    public static void Activate(this Transform t) => t.SceneObject.Activate();
    public static void Deactivate(this Transform t) => t.SceneObject.Deactivate();

    /// <summary>Destroys the children at the end of the frame. Until then, they remain children.</summary>
    public static void RemoveAllChildren(this Transform transform)
    {
        foreach (var child in transform.Children()) EngineObject.DestroyLater(child.SceneObject);
    }

    /// <summary>Makes the object the last child of its grandparent. Keeps the world position.</summary>
    public static void MoveHierarchyLeft(this Transform t)
    {
        if (t.Parent?.Parent is { } grandparent) t.SetParent(grandparent, keepWorld: true);
    }

    public static void MoveHierarchyUp(this Transform t)
    {
        if (t.Parent is not null) t.SiblingIndex = Math.Max(t.SiblingIndex - 1, 0);
    }

    public static void MoveHierarchyDown(this Transform t)
    {
        if (t.Parent is { } parent) t.SiblingIndex = Math.Min(t.SiblingIndex + 1, parent.ChildCount - 1);
    }
}
