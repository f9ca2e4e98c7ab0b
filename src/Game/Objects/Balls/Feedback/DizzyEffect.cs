/*
 * Spins two rings about the vertical at the position of a ball. The rings follow through a
 * SyncTransform that copies only the position, so they don't roll with the ball. Detaching fades
 * them out before the object goes.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Two rings that circle round a ball after a hard hit.</summary>
public sealed class DizzyEffect : Effect
{
    private const float FadeTime = 0.5f;

    public Renderer RingA = null!;
    public Renderer RingB = null!;

    public override void OnAttached(GameEntity entity)
    {
        Circle(RingA, Ease.InCubic);
        Circle(RingB, Ease.OutCubic);
        var follow = SceneObject.AddComponent<SyncTransform>();
        follow.Mode = SyncTransform.SyncMode.AfterFrame;
        follow.syncPosition = true;
        follow.Target = entity.Transform;
    }

    private static void Circle(Renderer ring, Ease ease)
    {
        var start = ring.Transform.Rotation;
        // Multiplying from the left turns the ring about the world's vertical and keeps its
        // starting tilt: a value of 0.25 is a turn of 90 degrees.
        Tween.Run(turns => ring.Transform.Rotation = Quaternion.AngleAxis(turns * 360, Vector3.Up) * start, 1)
            .Eased(Ease.Linear).Loops(-1).OwnedBy(ring);
        ring.Materials.DOFade(0.8f, FadeTime).Eased(ease).Loops(2, TweenLoop.Yoyo).OwnedBy(ring);
    }

    public override void OnDetached(GameEntity entity)
    {
        foreach (var ring in new[] { RingA, RingB }) ring.Materials.DOFade(0, FadeTime).Eased(Ease.InCubic).OwnedBy(ring);
        // The delay equals the fade time, so the rings don't vanish halfway.
        DestroyLater(SceneObject, FadeTime);
    }
}
