namespace Rollendra.Game.Objects;

/// <summary>Nothing impresses it.</summary>
public sealed class BlackHoleSkin : Skin
{
    protected override void OnAttached()
    {
    }

    protected override void OnBallBreaks(Vector3 force)
    {
    }

    protected override void OnBallFalls()
    {
    }

    protected override void OnBallHit(Vector3 normal, float power)
    {
    }

    protected override void OnEntityRevived()
    {
    }

    protected override void OnDetached()
    {
    }
}
