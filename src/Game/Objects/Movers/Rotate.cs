using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Turns a block about its own axes.</summary>
public sealed class Rotate : TranslateTween
{
    /// <summary>Creates one tween, which turns the block by <see cref="TranslateTween.Distance"/> degrees about each axis.</summary>
    protected override IEnumerable<Tween> getTween()
    {
        var startRotation = Quaternion.Identity;
        yield return Tween.To(RecordStart, TurnBy, Distance, TravelTime).Eased(Ease.Linear);

        // The tween calls this when it begins, which may be long after it was created. Returns its start value: no degrees.
        Vector3 RecordStart()
        {
            startRotation = translateData.Ground.RotationFromWorld(Transform.Rotation);
            return Vector3.Zero;
        }

        void TurnBy(Vector3 degrees) =>
            rigi.MoveTo(Transform.Position, translateData.Ground.RotationToWorld(startRotation) * Quaternion.Euler(degrees));
    }
}
