/*
 * Each fragment ties the settings of one kind of zone to attribute names, by passing Offer a
 * getter and a setter in Awake. The lambdas work on the zone itself, so no fragment holds a copy
 * of a value. The hint fragment finds its zone with GetComponent, while the others rely on a field
 * that is set from outside.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

public sealed class ForceZoneFragment : ListedFragment
{
    /// <summary>Set by the template, as with the others here.</summary>
    public ForceZone zone = null!;

    public override string Name => "forcezone";

    /// <summary>
    /// The lambdas read the field only when called, so it must be set before the first access.
    /// </summary>
    protected override void Awake() => Offer("Force", () => zone.force, value => zone.force = value);
}

public sealed class FrictionZoneFragment : ListedFragment
{
    public FrictionZone zone = null!;

    public override string Name => "frictionzone";

    protected override void Awake() => Offer("Friction", () => zone.Friction, value => zone.Friction = value);
}

public sealed class InvincibleZoneFragment : ListedFragment
{
    public InvincibleZone zone = null!;

    public override string Name => "invinciblezone";

    protected override void Awake()
    {
        Offer("MaxForce", () => zone.MaxForce, value => zone.MaxForce = value);
        Offer("enableDizzyEffect", () => zone.EnableDizzyEffect, value => zone.EnableDizzyEffect = value);
        Offer("IgnoreTerminalVelocity", () => zone.IgnoreTerminalVelocity, value => zone.IgnoreTerminalVelocity = value);
    }
}

public sealed class HintZoneFragment : ListedFragment
{
    /// <summary>Without its "n", as it stands in stored levels.</summary>
    public override string Name => "hitzone";

    protected override void Awake()
    {
        // Looked up only once, so the HintZone has to exist when Awake runs.
        var zone = GetComponent<HintZone>()!;
        Offer("hint", () => zone.Text, value => zone.Text = value);
    }
}
