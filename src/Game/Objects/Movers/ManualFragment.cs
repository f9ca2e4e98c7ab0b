using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors move a block by the value of another block's trigger.</summary>
public abstract class ManualFragment : BoundFragment<ManualMover>
{
    protected override void Offer(ManualMover mover)
    {
        OfferValueInput("Value", value => mover.Value = value);
        Offer("distance", () => mover.Distance, value => mover.Distance = value);
        Offer("ease", () => mover.Ease, value => mover.Ease = value);
    }
}
