namespace Rollendra.Engine.App;

/// <summary>Fast-forwards game time before the next frame is drawn. All physics steps are played, while real time stands still.</summary>
public static class TimeSkip
{
    private static int stepsLeft;
    private static TaskCompletionSource? completion;

    /// <summary>Remaining game time to skip, in seconds.</summary>
    internal static float Left => stepsLeft * Clock.StepLength;

    internal static bool IsPending => completion != null;

    /// <summary>Skips some seconds of game time. Code that awaits the task continues right after the skip, in the same frame.</summary>
    public static Task Of(float seconds)
    {
        stepsLeft = Math.Max(stepsLeft, (int)MathF.Round(seconds / Clock.StepLength));
        return (completion ??= new TaskCompletionSource()).Task;
    }

    internal static bool TakeStep()
    {
        if (stepsLeft == 0) return false;
        stepsLeft--;
        return true;
    }

    internal static void End()
    {
        // Reset this first, because SetResult runs the code that awaits the skip, which may start another one.
        var ended = completion;
        completion = null;
        ended?.SetResult();
    }

    internal static void Clear()
    {
        stepsLeft = 0;
        completion = null;
    }
}
