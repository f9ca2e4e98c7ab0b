using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors set the timing of a boxing glove.</summary>
public sealed class PunchFragment : ListedFragment
{
    public override string Name => "punch";

    protected override void Awake()
    {
        var punch = GetComponent<Punch>()!;
        Offer("PunchTime", () => punch.punchTime, value => punch.punchTime = value);
        Offer("RetractTime", () => punch.retractTime, value => punch.retractTime = value);
        Offer("Interval", () => punch.interval, value => punch.interval = value);
    }
}
