/*
 * Registers named attributes whose accessors read and write the fields of the neighbouring Punch
 * component directly, so no second copy is kept here.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors set the timing of a boxing glove.</summary>
public sealed class PunchFragment : ListedFragment
{
    public override string Name => "punch";

    protected override void Awake()
    {
        var punch = GetComponent<Punch>()!;
        // Set these before Punch.Start, which adds the three times up to a fixed cycle length;
        // later writes don't change that length.
        AddAttribute("PunchTime", () => punch.punchTime, value => punch.punchTime = value);
        AddAttribute("RetractTime", () => punch.retractTime, value => punch.retractTime = value);
        AddAttribute("Interval", () => punch.interval, value => punch.interval = value);
    }
}
