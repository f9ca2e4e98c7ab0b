using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers level authors the settings of a zone in which marbles survive harder hits.</summary>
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
