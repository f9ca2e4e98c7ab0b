namespace Rollendra.Game.Core;

/// <summary>What game code does with scene objects and their components again and again.</summary>
public static partial class GameObjectExtensions
{
    /// <summary>The object's parents from the nearest up.</summary>
    public static IEnumerable<Transform> GetParents(this Transform transform, bool includeItself = false)
    {
        if (includeItself) yield return transform;
        for (var at = transform.Parent; at is not null; at = at.Parent) yield return at;
    }

    public static SceneObject[] GetParents(this SceneObject go) => [.. go.Transform.GetParents().Select(parent => parent.SceneObject)];

    /// <summary>A copy at the origin of the world, not turned, without a parent.</summary>
    public static SceneObject Instantiate(this SceneObject gameObject)
    {
        using var hold = Waking.HoldBack();
        var made = Copies.Make(gameObject);
        made.Transform.SetPositionAndRotation(Vector3.Zero, Quaternion.Identity);
        return made;
    }

    public static T GetOrAddComponent<T>(this SceneObject go) where T : Component, new() => go.GetComponent<T>() ?? go.AddComponent<T>();

    public static Component GetOrAddComponent(this SceneObject go, Type componentType) =>
        go.GetComponent(componentType) ?? go.AddComponent(componentType);

    /// <summary>The children leave at once and go at the end of the frame.</summary>
    public static void DestroyChildren(this Transform target)
    {
        foreach (var child in target.Children()) child.SceneObject.Destroy();
    }

    public static void DestroyChildren(this SceneObject target) => target.Transform.DestroyChildren();

    /// <param name="immediate">Gone when the call returns; else they go at the end of the frame and are counted until then.</param>
    public static void DestroyChildren(this Transform target, bool immediate)
    {
        foreach (var child in target.Children())
        {
            if (immediate) EngineObject.DestroyNow(child.SceneObject);
            else EngineObject.DestroyLater(child.SceneObject);
        }
    }

    public static void DestroyChildren(this SceneObject target, bool immediate) => target.Transform.DestroyChildren(immediate);
}
