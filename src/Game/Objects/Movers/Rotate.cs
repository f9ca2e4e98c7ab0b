using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Turns a block about its own axes.</summary>
public sealed class Rotate : TranslateTween
{
    protected override IEnumerable<Tween> getTween()
    {
        var start = Quaternion.Identity;
        yield return Tween.To(Begin, Turn, Distance, TravelTime).Eased(Ease.Linear);

        Vector3 Begin()
        {
            start = translateData.Ground.TraceTurn(Transform.Rotation);
            return Vector3.Zero;
        }

        void Turn(Vector3 degrees) => rigi.MoveTo(Transform.Position, translateData.Ground.CarryTurn(start) * Quaternion.Euler(degrees));
    }
}
