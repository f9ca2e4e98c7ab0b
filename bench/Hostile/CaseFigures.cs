namespace Rollendra.Bench;

/// <summary>What a case cost: its slowest step and drawing in seconds, and the process's memory at its peak and before the case.</summary>
internal sealed record CaseFigures(double Step, double Drawing, long Megabytes, long MegabytesBefore)
{
    public double LongestFrame => Math.Max(Step, Drawing);

    public bool IsNearALimit => LongestFrame > 2 || Megabytes > 800;

    public override string ToString() => $"step {Step:0.0} s, drawing {Drawing:0.0} s, {Megabytes} MB ({MegabytesBefore} before)";
}
