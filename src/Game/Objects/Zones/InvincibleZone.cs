/*
 * The zone only holds settings and applies none of them itself: it passes its own instance to the
 * ball on entry and again on exit.
 */
namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls survive harder hits.</summary>
public sealed class InvincibleZone : PreciseTrigger<BreakableBall>
{
    [field: Stored] public float MaxForce { get; set; }
    [field: Stored] public bool IgnoreTerminalVelocity { get; set; }
    [field: Stored] public bool EnableDizzyEffect { get; set; } = true;

    protected override void OnEnter(BreakableBall ball) => ball.VisitZone(this);

    protected override void OnExit(BreakableBall ball) => ball.LeaveZone(this);

    /// <summary>
    /// Covers a zone that is switched off while balls are still inside.
    /// </summary>
    protected override void OnDisable() => ReleaseOccupants();
}
