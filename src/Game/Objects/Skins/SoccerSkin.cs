using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>A leather ball that is squashed for a moment by hits, and deflates when it breaks.</summary>
public sealed class SoccerSkin : Skin
{
    private const float DentTime = 0.125f, DeflateTime = 0.25f;

    /// <summary>Limit for how flat a hit squashes the ball. Hits from above can be arbitrarily hard, because they never break it.</summary>
    private const float MinSquashedWidth = 0.1f;
    private const float DeflatedWidth = 0.1f;

    public AudioClip? contactSounds;
    public AudioClip? thudSound;
    public AudioClip? deflateSound;
    public AudioClip? fallSound;

    /// <summary>Parent of the skin. Squashes the skin along its own x axis, which doesn't turn with the rolling ball.</summary>
    private Transform scaleBoi = null!;
    private Tween? squash;

    protected override void Update()
    {
        if (!InSync || Player == null) return;

        // While the ball is squashed, shift it by the part of its radius that is missing, so that it keeps touching what it has hit.
        // The ball's scale is its radius.
        var ball = Player!.Transform;
        positionOffset = scaleBoi.Right * ((scaleBoi.LocalScale.x - 1) * ball.LocalScale.x);

        // Keep the parent in the centre of the skin, because scaling it moves the skin towards the parent's position.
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
        Squash(force.Normalized, DeflatedWidth, DeflateTime);
        Play(deflateSound, 0.7f);
    }

    protected override void OnBallFalls() => Play(fallSound, 0.5f);

    protected override void OnBallHit(Vector3 normal, float power)
    {
        Squash(normal, MathF.Max(1 - power * 0.5f, MinSquashedWidth), DentTime)?.Loops(2, TweenLoop.Yoyo);
        PlayContact(contactSounds, thudSound, power, power * 0.5f);
    }

    /// <param name="direction">Direction in which the ball gets narrower.</param>
    /// <param name="width">Final width of the ball in that direction, as a fraction of its diameter.</param>
    private Tween? Squash(Vector3 direction, float width, float seconds)
    {
        squash?.Kill();
        scaleBoi.LocalScale = Vector3.One;
        scaleBoi.Rotation = Quaternion.FromToRotation(Vector3.Right, direction);
        squash = Tween.To(() => scaleBoi.LocalScale.x, scaleBoi.SetLocalScaleX, width, seconds).Eased(Ease.InCubic).OwnedBy(this);
        return squash;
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
