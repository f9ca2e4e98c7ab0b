using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a manual mover to level authors; the value of another block's trigger moves it.</summary>
public abstract class ManualFragment : BoundFragment<ManualMover>
{
    protected override void Offer(ManualMover mover)
    {
        OfferValueInput("Value", value => mover.Value = value);
        Offer("distance", () => mover.Distance, value => mover.Distance = value);
        Offer("ease", () => mover.Ease, value => mover.Ease = value);
    }
}
