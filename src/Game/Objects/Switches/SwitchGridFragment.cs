using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a <see cref="SwitchGrid"/> in the level editor.</summary>
public sealed class SwitchGridFragment : BoundFragment<SwitchGrid>
{
    public override string Name => "switchgrid";

    public SwitchGrid? SwitchGrid { get => Bound; set => Bound = value; }

    protected override void Offer(SwitchGrid grid)
    {
        Offer("State", () => grid.States, value => grid.States = value ?? []);
        Offer("Ease", () => grid.Ease, value => grid.Ease = value);
        Offer("AnimationDuration", () => grid.AnimationDuration, value => grid.AnimationDuration = value);
        Offer("RestDuration", () => grid.RestDuration, value => grid.RestDuration = value);
        Offer("Distance", () => grid.Distance, value => grid.Distance = value);
    }
}
