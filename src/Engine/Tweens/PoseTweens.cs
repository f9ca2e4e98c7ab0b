using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>
/// Tweens that move and rotate an object. Each begins at the pose that the object has when the tween starts, and stops without callbacks
/// when the object is destroyed. Use <see cref="TweenClock.Physics"/> for objects that push or carry balls, so that they do the same at
/// every frame rate.
/// </summary>
public static class PoseTweens
{
    /// <summary>Only changes the height, so that other code can move the object horizontally.</summary>
    public static Tween TweenHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.Position.y, y => transform.Position = transform.Position with { y = y }, end, seconds).OwnedBy(transform);

    /// <inheritdoc cref="TweenHeight"/>
    public static Tween TweenLocalHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.LocalPosition.y, y => transform.LocalPosition = transform.LocalPosition with { y = y }, end, seconds)
            .OwnedBy(transform);

    /// <summary>Rotates the object about its own axes. Angles above 180° aren't shortened, and the sign gives the direction.</summary>
    public static Tween TweenTurn(this Transform transform, Vector3 degrees, float seconds)
    {
        var start = Quaternion.Identity;
        return Tween.To(StoreStart, angles => transform.LocalRotation = start * Quaternion.Euler(angles), degrees, seconds)
            .OwnedBy(transform);

        // Called once when the tween starts. The tweened angles are relative to this rotation, so they start at zero.
        Vector3 StoreStart()
        {
            start = transform.LocalRotation;
            return Vector3.Zero;
        }
    }
}
