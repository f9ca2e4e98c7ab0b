using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Has a camera draw also what seems to lie outside its view.</summary>
public sealed class DisableFrustumCulling : Component
{
    public Camera? camera;

    protected override void OnEnable() => camera?.NeverCull = true;

    // The camera may be given after the component has woken.
    protected override void AfterUpdate() => camera?.NeverCull = true;

    protected override void OnDisable() => camera?.NeverCull = false;
}
