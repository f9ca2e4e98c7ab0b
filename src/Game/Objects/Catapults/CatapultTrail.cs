using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>The ribbon behind a thrown ball: it fades in, stays a moment, fades out and is gone.</summary>
public sealed class CatapultTrail : Component
{
    private const float FullAlpha = 0.5f;
    private const float FadeSeconds = 0.4f, StaySeconds = 0.5f;

    /// <summary>Ties the ribbon to a ball, and lets it appear and fade.</summary>
    public void Follow(GameEntity ball)
    {
        var follow = SceneObject.AddComponent<SyncTransform>();
        follow.syncPosition = true;
        follow.Target = ball.Transform;

        var trail = GetComponent<TrailRenderer>()!;
        trail.StartColor = trail.StartColor.WithAlpha(0);
        Tween.Sequence()
            .Append(FadeTo(FullAlpha).Eased(Ease.OutQuad))
            .AppendInterval(StaySeconds)
            .Append(FadeTo(0).Eased(Ease.InQuad))
            .OwnedBy(this).OnComplete(() => DestroyLater(SceneObject));

        Tween FadeTo(float end) =>
            Tween.To(() => trail.StartColor.a, alpha => trail.StartColor = trail.StartColor.WithAlpha(alpha), end, FadeSeconds);
    }
}
