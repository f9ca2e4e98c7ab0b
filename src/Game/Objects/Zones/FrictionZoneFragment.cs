using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a friction zone's settings to level authors.</summary>
public sealed class FrictionZoneFragment : ListedFragment
{
    public FrictionZone zone = null!;

    public override string Name => "frictionzone";

    protected override void Awake() => Offer("Friction", () => zone.Friction, value => zone.Friction = value);
}
