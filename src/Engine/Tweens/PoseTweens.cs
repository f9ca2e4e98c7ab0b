using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>
/// Tweens that move and rotate an object. Each begins at the pose that the object has when the tween starts, and ends without any calls
/// when the object is destroyed. Use <see cref="TweenClock.Physics"/> for objects that push or carry balls, so that they do the same at
/// every frame rate.
/// </summary>
public static class PoseTweens
{
    /// <summary>Leaves the other two axes to whoever else moves the object.</summary>
    public static Tween TweenHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.Position.y, y => transform.Position = transform.Position with { y = y }, end, seconds).OwnedBy(transform);

    /// <inheritdoc cref="TweenHeight"/>
    public static Tween TweenLocalHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.LocalPosition.y, y => transform.LocalPosition = transform.LocalPosition with { y = y }, end, seconds)
            .OwnedBy(transform);

    /// <summary>Rotates the object about its own axes. Angles of 180° and more are turned in full, in the direction of the sign.</summary>
    public static Tween TweenTurn(this Transform transform, Vector3 degrees, float seconds)
    {
        var start = Quaternion.Identity;
        return Tween.To(Begin, turned => transform.LocalRotation = start * Quaternion.Euler(turned), degrees, seconds).OwnedBy(transform);

        Vector3 Begin()
        {
            start = transform.LocalRotation;
            return Vector3.Zero;
        }
    }
}
