using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tweens;

/// <summary>
/// Tweens that move and turn. Each begins where its object stands when it starts, and ends silently with the object. What pushes or
/// carries balls belongs on <see cref="TweenClock.Physics"/>, so that it does the same at every frame rate.
/// </summary>
public static class PoseTweens
{
    /// <summary>Leaves the other two axes to whoever else moves the object.</summary>
    public static Tween TweenHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.Position.y, y => transform.Position = transform.Position with { y = y }, end, seconds).For(transform);

    /// <inheritdoc cref="TweenHeight"/>
    public static Tween TweenLocalHeight(this Transform transform, float end, float seconds) =>
        Tween.To(() => transform.LocalPosition.y, y => transform.LocalPosition = transform.LocalPosition with { y = y }, end, seconds)
            .For(transform);

    /// <summary>Adds angles about the object's own axes, all the way: half a turn and more go in the direction of their sign.</summary>
    public static Tween TweenTurn(this Transform transform, Vector3 degrees, float seconds)
    {
        var start = Quaternion.Identity;
        return Tween.To(Begin, turned => transform.LocalRotation = start * Quaternion.Euler(turned), degrees, seconds).For(transform);

        Vector3 Begin()
        {
            start = transform.LocalRotation;
            return Vector3.Zero;
        }
    }
}
