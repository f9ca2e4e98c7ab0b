using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>A leather ball: hits dent it for a moment, and when it breaks the air goes out.</summary>
public sealed class SoccerSkin : Skin
{
    private const float DentTime = 0.125f, DeflateTime = 0.25f;

    /// <summary>Hits from above can be harder than any that the ball survives from below.</summary>
    private const float FlattestDent = 0.1f;

    public AudioClip? contactSounds;
    public AudioClip? thudSound;
    public AudioClip? deflateSound;
    public AudioClip? fallSound;

    /// <summary>Stands above the skin and is squashed along its own x axis, whichever way the ball rolls.</summary>
    private Transform scaleBoi = null!;
    private Tween? squash;

    /// <summary>The side that was hit stays where it is; the middle comes nearer to it.</summary>
    protected override void Update()
    {
        if (!InSync || Player == null) return;

        var ball = Player!.Transform;
        positionOffset = scaleBoi.Right * ((scaleBoi.LocalScale.x - 1) * ball.LocalScale.x);

        // Squashing pulls everything towards this point.
        scaleBoi.Position = ball.Position + positionOffset;
        Follow();
    }

    protected override void OnAttached()
    {
        Transform.LocalScale = Player!.Transform.LocalScale;
        scaleBoi = new SceneObject("Scaleboi").Transform;
        Transform.SetParent(scaleBoi);
    }

    protected override void OnBallBreaks(Vector3 force)
    {
        Squash(force.Normalized, 0.1f, DeflateTime);
        Play(deflateSound, 0.7f);
    }

    protected override void OnBallFalls() => Play(fallSound, 0.5f);

    protected override void OnBallHit(Vector3 normal, float power)
    {
        Squash(normal, MathF.Max(1 - power * 0.5f, FlattestDent), DentTime)?.Loops(2, TweenLoop.Yoyo);
        PlayContact(contactSounds, thudSound, power, power * 0.5f);
    }

    private Tween? Squash(Vector3 along, float size, float time)
    {
        squash?.Kill();
        scaleBoi.LocalScale = Vector3.One;
        scaleBoi.Rotation = Quaternion.FromToRotation(Vector3.Right, along);
        return squash = Tween.To(() => scaleBoi.LocalScale.x, scaleBoi.SetLocalScaleX, size, time)
            .Eased(Ease.InCubic).For(this);
    }

    protected override void OnEntityRevived()
    {
        squash?.Kill();
        scaleBoi.LocalScale = Vector3.One;
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (scaleBoi is not null) DestroyLater(scaleBoi.SceneObject);
    }
}
