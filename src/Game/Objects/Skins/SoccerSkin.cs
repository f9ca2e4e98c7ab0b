using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>A leather ball: hits dent it for a moment, and the air goes out when it breaks.</summary>
public sealed class SoccerSkin : Skin
{
    private const float DentTime = 0.125f, DeflateTime = 0.25f;

    /// <summary>Hits from above don't break the ball, however hard they are, so the dent needs a limit.</summary>
    private const float MinDentHeight = 0.1f;
    private const float DeflatedWidth = 0.1f;

    public AudioClip? contactSounds;
    public AudioClip? thudSound;
    public AudioClip? deflateSound;
    public AudioClip? fallSound;

    /// <summary>The skin's parent. It is squashed along its local x axis, so that the dent doesn't turn with the rolling ball.</summary>
    private Transform scaleBoi = null!;
    private Tween? squash;

    /// <summary>Moves the skin's middle towards the side that was hit, so that this side stays in place.</summary>
    protected override void Update()
    {
        if (!InSync || Player == null) return;

        var ball = Player!.Transform;
        positionOffset = scaleBoi.Right * ((scaleBoi.LocalScale.x - 1) * ball.LocalScale.x);

        // Squashing pulls everything towards the parent's position, which therefore has to be the skin's middle.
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
        Squash(normal, MathF.Max(1 - power * 0.5f, MinDentHeight), DentTime)?.Loops(2, TweenLoop.Yoyo);
        PlayContact(contactSounds, thudSound, power, power * 0.5f);
    }

    /// <param name="width">The ball's width along this direction afterwards; 1 is round.</param>
    private Tween? Squash(Vector3 along, float width, float seconds)
    {
        squash?.Kill();
        scaleBoi.LocalScale = Vector3.One;
        scaleBoi.Rotation = Quaternion.FromToRotation(Vector3.Right, along);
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
