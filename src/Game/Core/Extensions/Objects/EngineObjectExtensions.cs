namespace Rollendra.Game.Core;

/// <summary>Copies objects into the world and takes them out of it.</summary>
public static class EngineObjectExtensions
{
    /// <summary>A copy without a parent, of an object or of the object that carries a component.</summary>
    public static T InstantiateNew<T>(this T source, Vector3 pos = default, Quaternion? rot = null) where T : EngineObject
    {
        using var hold = Waking.HoldBack();
        EngineObject made = source switch
        {
            SceneObject item => Copies.Make(item),
            Component component => Copies.Make(component),
            _ => throw new ArgumentException($"[{source.Name}] has no place in a scene.", nameof(source)),
        };
        var place = made is Component part ? part.Transform : ((SceneObject)made).Transform;
        place.SetPositionAndRotation(pos, rot ?? Quaternion.Identity);
        return (T)made;
    }

    /// <summary>
    /// The object goes at the end of the frame, but leaves its parent at once, so that nobody counts it any more. Nothing happens to
    /// one that is gone already.
    /// </summary>
    public static void Destroy(this EngineObject? obj)
    {
        if (obj is SceneObject { IsAlive: true } item) item.Transform.SetParent(null, keepWorld: false);
        EngineObject.DestroyLater(obj);
    }

    /// <param name="allowDestroyingAssets">Makes no difference: the engine guards no assets.</param>
    public static void Destroy(this EngineObject? obj, bool allowDestroyingAssets) => obj.Destroy();
}
