namespace Rollendra.Game.Core;

public static class EngineObjectExtensions
{
    /// <summary>
    /// The object goes at the end of the frame, but leaves its parent at once, so that nobody counts it any more. Nothing happens to
    /// one that is gone already.
    /// </summary>
    public static void Destroy(this EngineObject? obj)
    {
        if (obj is SceneObject { IsAlive: true } item) item.Transform.SetParent(null, keepWorld: false);
        EngineObject.DestroyLater(obj);
    }
}
