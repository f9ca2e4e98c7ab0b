namespace Rollendra.Engine.App;

/// <summary>Lets game time pass before the next frame is drawn, step by step as if it were played, while real time stands still.</summary>
public static class TimeSkip
{
    private static int stepsLeft;
    private static TaskCompletionSource? completion;

    /// <summary>The seconds that are still to be skipped.</summary>
    internal static float Left => stepsLeft * Clock.StepLength;

    internal static bool IsPending => completion != null;

    /// <summary>Skips this much game time. Code that awaits this continues right after the skip, in the same frame.</summary>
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
        // Cleared first, because the code that awaits the skip runs within SetResult and may begin another one.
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
