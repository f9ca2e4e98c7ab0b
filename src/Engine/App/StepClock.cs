namespace Rollendra.Engine.App;

/// <summary>Turns uneven frame times into whole physics steps.</summary>
public sealed class StepClock(float step, int mostSteps)
{
    private double pending;

    /// <summary>How far the frame lies between the last step and the next one, for drawing in between.</summary>
    public float Blend => (float)(pending / step);

    internal float Pending => (float)pending;

    public int Advance(float frameTime)
    {
        // A frame of exactly one step must give one step, whatever rounding says.
        const double rounding = 1e-6;
        pending += frameTime;
        var steps = (int)((pending + rounding) / step);
        pending = Math.Max(0, pending - steps * (double)step);

        // After a hitch the lost time is forgotten: catching up would make the next frame late as well.
        return Math.Min(steps, mostSteps);
    }
}
