using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a friction zone in the level editor.</summary>
public sealed class FrictionZoneFragment : ListedFragment
{
    public FrictionZone zone = null!;

    public override string Name => "frictionzone";

    protected override void Awake() => AddAttribute("Friction", () => zone.Friction, value => zone.Friction = value);
}
