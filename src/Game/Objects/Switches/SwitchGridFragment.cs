/*
 * Passes edits straight to the grid's properties, some of which the grid evaluates only in Start
 * and others while it runs.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a <see cref="SwitchGrid"/> in the level editor.</summary>
public sealed class SwitchGridFragment : BoundFragment<SwitchGrid>
{
    public override string Name => "switchgrid";

    public SwitchGrid? SwitchGrid { get => Bound; set => Bound = value; }

    protected override void AddAttributes(SwitchGrid grid)
    {
        // Null becomes an empty list, which makes the grid's Width 0, so its Start returns before
        // it prepares tiles.
        AddAttribute("State", () => grid.States, value => grid.States = value ?? []);
        AddAttribute("Ease", () => grid.Ease, value => grid.Ease = value);
        // Start derives the glide time from this once, so later edits don't change a running beat.
        AddAttribute("AnimationDuration", () => grid.AnimationDuration, value => grid.AnimationDuration = value);
        AddAttribute("RestDuration", () => grid.RestDuration, value => grid.RestDuration = value);
        AddAttribute("Distance", () => grid.Distance, value => grid.Distance = value);
    }
}
