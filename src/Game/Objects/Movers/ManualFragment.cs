using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors connect a block's movement or rotation to a value of another block, such as a proximity sensor.</summary>
public abstract class ManualFragment : BoundFragment<ManualMover>
{
    protected override void AddAttributes(ManualMover mover)
    {
        AddValueInput("Value", value => mover.Value = value);
        AddAttribute("distance", () => mover.Distance, value => mover.Distance = value);
        AddAttribute("ease", () => mover.Ease, value => mover.Ease = value);
    }
}
