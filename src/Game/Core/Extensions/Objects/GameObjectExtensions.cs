namespace Rollendra.Game.Core;

/// <summary>What game code does with scene objects and their components again and again.</summary>
public static partial class GameObjectExtensions
{
    /// <summary>A copy at the origin of the world, not turned, without a parent.</summary>
    public static SceneObject Instantiate(this SceneObject gameObject) => gameObject.InstantiateNew();

    public static void Activate(this SceneObject go) => go.Active = true;
    public static void Deactivate(this SceneObject go) => go.Active = false;
    public static void ToggleActive(this SceneObject go) => go.Active = !go.Active;
    public static void SetActiveIfNot(this SceneObject go, bool to) => go.Active = to;

    public static void SetLayerRecursive(this SceneObject gameObject, int layer)
    {
        foreach (var part in gameObject.Transform.AllChildren(includeItself: true)) part.SceneObject.Layer = layer;
    }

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

    /// <summary>Destroys the active objects at any depth below, or those of them that match, the last one first.</summary>
    public static void ClearChildren(this SceneObject go, Func<SceneObject, bool>? predicate = null)
    {
        var below = go.GetComponentsInChildren<Transform>().Skip(1).Select(part => part.SceneObject).Reverse();
        foreach (var item in below)
            if (predicate?.Invoke(item) ?? true) item.Destroy();
    }
}
