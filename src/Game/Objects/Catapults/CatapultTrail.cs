using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>The ribbon behind a thrown ball: it fades in, stays a moment, fades out and is gone.</summary>
public sealed class CatapultTrail : Component
{
    private const float Strongest = 0.5f;
    private const float Fading = 0.4f, Staying = 0.5f;

    public void Follow(GameEntity ball)
    {
        var follow = SceneObject.AddComponent<SyncTransform>();
        follow.syncPosition = true;
        follow.Target = ball.Transform;

        var trail = GetComponent<TrailRenderer>()!;
        trail.StartColor = trail.StartColor.WithAlpha(0);
        Tween.Sequence().Append(Fade(Strongest).Eased(Ease.OutQuad)).AppendInterval(Staying).Append(Fade(0).Eased(Ease.InQuad))
            .For(this).OnComplete(() => DestroyLater(SceneObject));

        Tween Fade(float to) =>
            Tween.To(() => trail.StartColor.a, alpha => trail.StartColor = trail.StartColor.WithAlpha(alpha), to, Fading);
    }
}
