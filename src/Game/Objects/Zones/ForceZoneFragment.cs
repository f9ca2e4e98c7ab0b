using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a force zone's push to level authors.</summary>
public sealed class ForceZoneFragment : ListedFragment
{
    /// <summary>Set by the template.</summary>
    public ForceZone zone = null!;

    public override string Name => "forcezone";

    protected override void Awake() => Offer("Force", () => zone.force, value =>
    {
        zone.force = value;
        GetComponent<ForceMarks>()?.Fit();
    });
}
