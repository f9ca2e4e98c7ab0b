using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors edit the path and timing of a knife.</summary>
public sealed class KnifeFragment : ListedFragment
{
    public Knife knife = null!;

    public override string Name => "knife";

    public BlockAttribute<BezierCurve> Path { get; private set; } = null!;

    protected override void Awake()
    {
        Path = new(() => knife.path, SetPath, "Path");
        Offer(Path);
        Offer("Time", () => knife.time, value => knife.time = value);
        Offer("Delay", () => knife.delay, value => knife.delay = value);
        Offer("EaseHorizontal", () => knife.easeHorizontal, value => knife.easeHorizontal = value);
        Offer("EaseVertical", () => knife.easeVertical, value => knife.easeVertical = value);
        Offer("Circular", () => knife.circular, value => knife.circular = value);
    }

    private void SetPath(BezierCurve? path)
    {
        knife.path = path ?? knife.path;
        knife.LaySlot();
    }
}
