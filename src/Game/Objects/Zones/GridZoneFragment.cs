using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a grid in the level editor. Once the level is loaded, each change rebuilds the grid.</summary>
public sealed class GridZoneFragment : ListedFragment
{
    /// <summary>Set by the template.</summary>
    public GridZone zone = null!;
    private bool loaded;

    public override string Name => "gridzone";

    protected override void Awake()
    {
        OfferWithRebuild("Pattern", () => zone.Pattern, value => zone.Pattern = value);
        OfferWithRebuild("PatternWidth", () => zone.PatternWidth, value => zone.PatternWidth = value);
        OfferWithRebuild("Size", () => zone.Size, value => zone.Size = value);
        OfferWithRebuild("Slope", () => zone.Slope, value => zone.Slope = value);
    }

    private void OfferWithRebuild<T>(string name, Func<T> get, Action<T> set) => AddAttribute(name, get, value =>
    {
        set(value);
        if (loaded) zone.Build();
    });

    /// <summary>Builds the grid only now, when the blocks of the pattern are complete.</summary>
    public override void OnLoaded()
    {
        base.OnLoaded();
        loaded = true;
        zone.Build();
    }
}
