namespace Rollendra.Game.Core;

/// <summary>Copies and destroys scene objects.</summary>
public static class EngineObjectExtensions
{
    /// <summary>Creates a copy without a parent. For a component, copies the whole object that it belongs to.</summary>
    public static T InstantiateNew<T>(this T source, Vector3 pos = default, Quaternion? rot = null) where T : EngineObject
    {
        // Delays Awake until the copy has its position.
        using var hold = Waking.DeferAwake();
        EngineObject copy = source switch
        {
            SceneObject item => Copies.Make(item),
            Component component => Copies.Make(component),
            _ => throw new ArgumentException($"[{source.Name}] has no place in a scene.", nameof(source)),
        };
        var transform = copy is Component part ? part.Transform : ((SceneObject)copy).Transform;
        transform.SetPositionAndRotation(pos, rot ?? Quaternion.Identity);
        return (T)copy;
    }

    /// <summary>
    /// Destroys the object at the end of the frame, but detaches it from its parent immediately, so that it no longer counts as a child.
    /// Does nothing if the object is already destroyed.
    /// </summary>
    public static void Destroy(this EngineObject? obj)
    {
        if (obj is SceneObject { IsAlive: true } item) item.Transform.SetParent(null, keepWorld: false);
        EngineObject.DestroyLater(obj);
    }

    /// <param name="allowDestroyingAssets">Has no effect, because the engine doesn't protect assets.</param>
    public static void Destroy(this EngineObject? obj, bool allowDestroyingAssets) => obj.Destroy();
}
