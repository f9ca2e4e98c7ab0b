using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Turns a block about its own axes.</summary>
public sealed class Rotate : TranslateTween
{
    /// <summary>A turn whose degrees about each axis are the block's <see cref="TranslateTween.Distance"/>.</summary>
    protected override IEnumerable<Tween> getTween()
    {
        var start = Quaternion.Identity;
        yield return Tween.To(RememberStart, TurnBy, Distance, TravelTime).Eased(Ease.Linear);

        // A tween asks for its start value when it begins, which may be long after it was made.
        Vector3 RememberStart()
        {
            start = translateData.Ground.UndoCarryRotation(Transform.Rotation);
            return Vector3.Zero;
        }

        void TurnBy(Vector3 degrees) =>
            rigi.MoveTo(Transform.Position, translateData.Ground.CarryRotation(start) * Quaternion.Euler(degrees));
    }
}
