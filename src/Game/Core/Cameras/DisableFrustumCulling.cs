using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Makes a camera draw all objects, even those that seem to lie outside its view.</summary>
public sealed class DisableFrustumCulling : Component
{
    public Camera? camera;

    protected override void OnEnable() => camera?.NeverCull = true;

    // Repeated each frame, because the camera may be set after this component was enabled.
    protected override void AfterUpdate() => camera?.NeverCull = true;

    protected override void OnDisable() => camera?.NeverCull = false;
}
