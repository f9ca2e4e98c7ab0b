using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Turns a block about its own axes.</summary>
public sealed class Rotate : TranslateTween
{
    protected override IEnumerable<Tween> getTween()
    {
        var start = Quaternion.Identity;
        yield return Tween.To(Begin, degrees => rigi.MoveTo(Transform.Position, start * Quaternion.Euler(degrees)), Distance, TravelTime)
            .Eased(Ease.Linear);

        Vector3 Begin()
        {
            start = Transform.Rotation;
            return Vector3.Zero;
        }
    }
}
