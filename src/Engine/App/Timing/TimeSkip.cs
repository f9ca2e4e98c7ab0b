namespace Rollendra.Engine.App;

/// <summary>Lets game time pass before the next frame is drawn, step by step as if it were played, while real time stands still.</summary>
public static class TimeSkip
{
    private static int steps;
    private static TaskCompletionSource? done;

    /// <summary>The seconds that are still to be skipped.</summary>
    internal static float Left => steps * Clock.StepLength;

    internal static bool IsPending => done != null;

    /// <summary>Skips this much game time. Code that awaits this continues right after the skip, in the same frame.</summary>
    public static Task Of(float seconds)
    {
        steps = Math.Max(steps, (int)MathF.Round(seconds / Clock.StepLength));
        return (done ??= new TaskCompletionSource()).Task;
    }

    internal static bool TakeStep()
    {
        if (steps == 0) return false;
        steps--;
        return true;
    }

    internal static void End()
    {
        var ended = done;
        done = null;
        ended?.SetResult();
    }

    internal static void Clear()
    {
        steps = 0;
        done = null;
    }
}
