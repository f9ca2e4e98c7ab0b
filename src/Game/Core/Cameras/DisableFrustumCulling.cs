using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Disables frustum culling, so that the camera draws all objects, even those outside its view.</summary>
public sealed class DisableFrustumCulling : Component
{
    public Camera? camera;

    protected override void OnEnable() => camera?.NeverCull = true;

    // Repeated in each frame, because the field may be set after OnEnable.
    protected override void AfterUpdate() => camera?.NeverCull = true;

    protected override void OnDisable() => camera?.NeverCull = false;
}
