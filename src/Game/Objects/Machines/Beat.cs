namespace Rollendra.Game.Objects;

/// <summary>
/// The rhythm of a machine: a round that repeats for ever. It counts physics steps, so it is the same at every frame rate and in every
/// race, and stands still in the pause and while its machine is hidden.
/// </summary>
/// <param name="length">The duration of one round in seconds; at least one physics step.</param>
/// <param name="delay">The seconds before the first round.</param>
public sealed class Beat(float length, float delay = 0)
{
    /// <summary>Longer than anybody plays, and short enough that sums of such times stay exact to the step.</summary>
    private const float MaxTime = 100_000;

    /// <summary>A moment that falls on a step must not be missed by rounding.</summary>
    private const double Slack = 1e-4;

    private readonly double length = Math.Max(length, Clock.StepLength);
    private long steps;

    /// <summary>How many rounds are over.</summary>
    public long Round => (long)Math.Floor(Math.Max(Now, 0) / length);

    /// <summary>Seconds into the round; below 0 during the delay.</summary>
    public float Time => (float)(Now < 0 ? Now : Now % length);

    /// <summary>Outside the physics step, this is the interpolated time at which bodies are drawn.</summary>
    private double Now => TimeAt(Clock.InPhysicsStep ? steps : Math.Max(steps - 1.0 + Clock.Blend, 0));

    private double TimeAt(double step) => step * Clock.StepLength - ValidSeconds(delay) + Slack;

    /// <summary>Turns a time from a level file, which may hold anything, into one that a beat can count.</summary>
    public static float ValidSeconds(float stored) => stored > 0 ? MathF.Min(stored, MaxTime) : 0;

    /// <summary>To be called once in each physics step.</summary>
    public void Step() => steps++;

    /// <summary>The progress of one part of the round: 0 before that part, 1 after it.</summary>
    public float Progress(float start, float duration)
    {
        var elapsed = Time - start;
        if (elapsed < 0) return 0;
        return elapsed >= duration ? 1 : elapsed / duration;
    }

    /// <summary>Whether the last step reached this moment of a round.</summary>
    public bool Reached(float moment)
    {
        var sinceMoment = TimeAt(steps) - moment;
        if (sinceMoment < 0) return false;
        if (steps == 1) return true;

        // After its first time, the moment comes again with each full round.
        var sinceMomentBefore = TimeAt(steps - 1) - moment;
        return Math.Floor(sinceMoment / length) > Math.Floor(sinceMomentBefore / length);
    }

    /// <summary>Rises from 0 to 1 in the last seconds before a moment of the round, and is 0 again after it.</summary>
    public float Nearing(float moment, float seconds)
    {
        var secondsLeft = moment - Time;
        if (secondsLeft < 0) secondsLeft += (float)length;
        return Math.Clamp(1 - secondsLeft / seconds, 0, 1);
    }
}
