namespace Rollendra.Engine.App;

/// <summary>Divides frame times into physics steps of equal length.</summary>
public sealed class StepClock(float step)
{
    private double pending;

    /// <summary>Where the current frame lies between the last step (0) and the next one (1).</summary>
    public float Blend => Math.Max(0, (float)(pending / step));

    /// <summary>Returns the number of steps that are due. All of them must be played, or physics and clocks would drift apart.</summary>
    public int Advance(float frameTime)
    {
        // Tolerance for rounding errors, so that a frame of exactly one step always gives one step.
        const double rounding = 1e-6;
        pending += frameTime;
        var steps = (int)((pending + rounding) / step);
        pending -= steps * (double)step;
        return steps;
    }
}
