namespace Rollendra.Game.Core;

/// <summary>Extension methods for scene objects and their components.</summary>
public static partial class GameObjectExtensions
{
    /// <summary>Creates a copy at the world's origin, without rotation and without a parent.</summary>
    public static SceneObject Instantiate(this SceneObject gameObject) => gameObject.InstantiateNew();

    public static void Activate(this SceneObject go) => go.Active = true;
    public static void Deactivate(this SceneObject go) => go.Active = false;
    public static void ToggleActive(this SceneObject go) => go.Active = !go.Active;
    public static void SetActiveIfNot(this SceneObject go, bool to) => go.Active = to;

    public static void SetLayerRecursive(this SceneObject gameObject, int layer)
    {
        foreach (var part in gameObject.Transform.AllChildren(includeItself: true)) part.SceneObject.Layer = layer;
    }

    /// <summary>Detaches all children immediately, and destroys them at the end of the frame.</summary>
    public static void DestroyChildren(this Transform target)
    {
        foreach (var child in target.Children()) child.SceneObject.Destroy();
    }

    public static void DestroyChildren(this SceneObject target) => target.Transform.DestroyChildren();

    /// <param name="immediate">Destroys the children immediately. Otherwise, they remain children until the end of the frame.</param>
    public static void DestroyChildren(this Transform target, bool immediate)
    {
        foreach (var child in target.Children())
        {
            if (immediate) EngineObject.DestroyNow(child.SceneObject);
            else EngineObject.DestroyLater(child.SceneObject);
        }
    }

    public static void DestroyChildren(this SceneObject target, bool immediate) => target.Transform.DestroyChildren(immediate);

    /// <summary>Destroys all active descendants in reverse order. With a predicate, destroys only the matching ones.</summary>
    public static void ClearChildren(this SceneObject go, Func<SceneObject, bool>? predicate = null)
    {
        // Skip the object itself.
        var descendants = go.GetComponentsInChildren<Transform>().Skip(1).Select(part => part.SceneObject);
        foreach (var item in descendants.Reverse())
            if (predicate?.Invoke(item) ?? true) item.Destroy();
    }
}
