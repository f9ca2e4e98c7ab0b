namespace Rollendra.Game.Objects;

/// <summary>
/// The timing of a machine, which repeats the same cycle for ever. It counts physics steps, so it is the same at every frame rate and in
/// every race, and stops while the game is paused or the machine is hidden.
/// </summary>
/// <param name="length">Duration of one cycle in seconds; at least one physics step.</param>
/// <param name="delay">Time before the first cycle, in seconds.</param>
public sealed class Beat(float length, float delay = 0)
{
    /// <summary>Longer than anybody plays, and short enough that sums of such times stay exact to the physics step.</summary>
    private const float MaxTime = 100_000;

    /// <summary>Added to the time, so that rounding errors can't delay an event by a physics step.</summary>
    private const double Slack = 1e-4;

    private readonly double length = Math.Max(length, Clock.StepLength);
    private long steps;

    public long CompletedCycles => (long)Math.Floor(Math.Max(Now, 0) / length);

    /// <summary>Time since the current cycle began, in seconds. Negative during the delay.</summary>
    public float Time => (float)(Now < 0 ? Now : Now % length);

    /// <summary>Outside of physics steps, this is interpolated like the positions at which bodies are drawn.</summary>
    private double Now => TimeAt(Clock.InPhysicsStep ? steps : Math.Max(steps - 1.0 + Clock.Blend, 0));

    private double TimeAt(double step) => step * Clock.StepLength - ValidSeconds(delay) + Slack;

    /// <summary>Limits a duration from a level file, which may contain any number, to a valid range.</summary>
    public static float ValidSeconds(float stored) => stored > 0 ? MathF.Min(stored, MaxTime) : 0;

    /// <summary>Must be called once per physics step.</summary>
    public void Step() => steps++;

    /// <summary>Progress of one part of the cycle, from 0 to 1. It is 0 before that part and 1 after it.</summary>
    public float Progress(float start, float duration)
    {
        var elapsed = Time - start;
        if (elapsed < 0) return 0;
        return elapsed >= duration ? 1 : elapsed / duration;
    }

    /// <summary>Whether the given time of the cycle falls into the current physics step. True in only one step of each cycle.</summary>
    public bool Reached(float moment)
    {
        var elapsed = TimeAt(steps) - moment;
        if (elapsed < 0) return false;

        // There is no earlier step to compare with, and whatever is due at the very start counts as reached now.
        if (steps == 1) return true;

        // Compare how often the moment had been repeated after this step and after the previous one.
        var repetitions = Math.Floor(elapsed / length);
        var repetitionsBefore = Math.Floor((TimeAt(steps - 1) - moment) / length);
        return repetitions > repetitionsBefore;
    }

    /// <summary>Rises from 0 to 1 during the last seconds before the given time of a cycle, and is 0 otherwise.</summary>
    public float RampUpTo(float moment, float seconds)
    {
        var secondsLeft = moment - Time;
        if (secondsLeft < 0) secondsLeft += (float)length;
        return Math.Clamp(1 - secondsLeft / seconds, 0, 1);
    }
}
