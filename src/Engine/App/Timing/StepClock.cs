namespace Rollendra.Engine.App;

/// <summary>Turns uneven frame times into whole physics steps.</summary>
public sealed class StepClock(float step)
{
    private double pending;

    /// <summary>How far the frame lies between the last step and the next one, for drawing in between.</summary>
    public float Blend => Math.Max(0, (float)(pending / step));

    /// <summary>
    /// Returns the number of steps that are due. No step is ever left out; otherwise physics and clocks would drift apart.
    /// </summary>
    public int Advance(float frameTime)
    {
        // A frame of exactly one step must give one step, whatever rounding says.
        const double rounding = 1e-6;
        pending += frameTime;
        var steps = (int)((pending + rounding) / step);
        pending -= steps * (double)step;
        return steps;
    }
}
