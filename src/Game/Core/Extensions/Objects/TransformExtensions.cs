using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Walks, fills and empties the hierarchy. Inactive objects count like active ones.</summary>
public static partial class TransformExtensions
{
    /// <summary>The direct children.</summary>
    public static List<Transform> Children(this Transform transform, bool includeItself = false)
    {
        var found = new List<Transform>(transform.ChildCount + 1);
        if (includeItself) found.Add(transform);
        for (var i = 0; i < transform.ChildCount; i++) found.Add(transform.GetChild(i));
        return found;
    }

    /// <summary>All descendants. A child comes before everything below it.</summary>
    public static List<Transform> AllChildren(this Transform transform, bool includeItself = false)
    {
        var found = new List<Transform>();
        if (includeItself) found.Add(transform);
        AddDescendants(transform, found);
        return found;
    }

    /// <summary>The direct children, including those that are added during the enumeration.</summary>
    public static IEnumerable<Transform> ChildrenEnumerable(this Transform transform, bool includeItself = false)
    {
        if (includeItself) yield return transform;
        for (var i = 0; i < transform.ChildCount; i++) yield return transform.GetChild(i);
    }

    /// <summary>All descendants. Those of a child are only looked up when the enumeration reaches the child.</summary>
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

    /// <summary>Copies the template's object below the parent, with the template's local position and rotation, and scale 1.</summary>
    /// <param name="worldPositionStays">Gives the copy the template's position and rotation in the world instead.</param>
    public static T Instantiate<T>(this Transform parent, T source, bool worldPositionStays = false) where T : Component
    {
        // The copy's components wake only when it is in its place.
        using var hold = Waking.HoldBack();
        var copy = Copies.Make(source, parent);
        if (worldPositionStays) copy.Transform.SetPositionAndRotation(source.Transform.Position, source.Transform.Rotation);
        copy.Transform.LocalScale = Vector3.One;
        return copy;
    }

    /// <summary>Copies the template's object to the parent's origin, as a child without rotation and with scale 1.</summary>
    public static T InstantiateChild<T>(this Transform parent, T source) where T : Component
    {
        // The copy's components wake only when it is in its place.
        using var hold = Waking.HoldBack();
        var copy = Copies.Make(source, parent);
        if (copy.Transform is RectTransform rect) rect.AnchoredPosition = Vector2.Zero;
        else copy.Transform.LocalPosition = Vector3.Zero;
        copy.Transform.LocalRotation = Quaternion.Identity;
        copy.Transform.LocalScale = Vector3.One;
        return copy;
    }

    public static void Activate(this Transform t) => t.SceneObject.Activate();
    public static void Deactivate(this Transform t) => t.SceneObject.Deactivate();

    /// <summary>Destroys the children at the end of the frame. Until then they still count as children.</summary>
    public static void RemoveAllChildren(this Transform transform)
    {
        foreach (var child in transform.Children()) EngineObject.DestroyLater(child.SceneObject);
    }

    /// <summary>Makes the object the last child of its grandparent, without moving it in the world.</summary>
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
