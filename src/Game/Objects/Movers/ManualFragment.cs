using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors control how far a block moves or turns by a value from another block, such as a proximity sensor.</summary>
public abstract class ManualFragment : BoundFragment<ManualMover>
{
    protected override void Offer(ManualMover mover)
    {
        OfferValueInput("Value", value => mover.Value = value);
        Offer("distance", () => mover.Distance, value => mover.Distance = value);
        Offer("ease", () => mover.Ease, value => mover.Ease = value);
    }
}
