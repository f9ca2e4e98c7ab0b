/*
 * Ties three attribute names to the zone's properties through pairs of lambdas, so each access
 * goes straight to the zone and no value is kept here.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of an <see cref="InvincibleZone"/> in the level editor.</summary>
public sealed class InvincibleZoneFragment : ListedFragment
{
    /// <summary>
    /// Has to be set before a lambda is called, since they read this field at each call.
    /// </summary>
    public InvincibleZone zone = null!;

    public override string Name => "invinciblezone";

    protected override void Awake()
    {
        AddAttribute("MaxForce", () => zone.MaxForce, value => zone.MaxForce = value);
        AddAttribute("enableDizzyEffect", () => zone.EnableDizzyEffect, value => zone.EnableDizzyEffect = value);
        AddAttribute("IgnoreTerminalVelocity", () => zone.IgnoreTerminalVelocity, value => zone.IgnoreTerminalVelocity = value);
    }
}
