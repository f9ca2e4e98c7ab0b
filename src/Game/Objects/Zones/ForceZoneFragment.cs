using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

public sealed class ForceZoneFragment : ListedFragment
{
    /// <summary>Set by the template, as with the others here.</summary>
    public ForceZone zone = null!;

    public override string Name => "forcezone";

    protected override void Awake() => Offer("Force", () => zone.force, value => zone.force = value);
}
