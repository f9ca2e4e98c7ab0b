namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Runs the code now, and then again after each interval in seconds of real time, but at most once per frame.</summary>
    public static void Repeat(this Component behaviour, float interval, Action codeBlock) =>
        behaviour.StartRoutine(Repeat(interval, codeBlock));

    public static IEnumerator<Wait> Repeat(float interval, Action codeBlock)
    {
        while (true)
        {
            codeBlock();
            yield return Wait.RealSeconds(interval);
        }
    }

    /// <summary>Runs the code after a delay in seconds of real time, even while the game is paused. Waits for at least one frame.</summary>
    public static void RunDelayed(this Component behaviour, float delay, Action codeBlock) =>
        behaviour.StartRoutine(RunDelayed(delay, codeBlock));

    public static IEnumerator<Wait> RunDelayed(float delay, Action codeBlock)
    {
        yield return Wait.RealSeconds(delay);
        codeBlock();
    }

    /// <summary>Completes after the frame was drawn, but never if the component's object is destroyed or deactivated before.</summary>
    public static Task WaitForEndOfFrame(this Component behaviour)
    {
        var done = new TaskCompletionSource();
        behaviour.StartRoutine(WaitForEndOfFrame(done.SetResult));
        return done.Task;
    }

    public static IEnumerator<Wait> WaitForEndOfFrame(Action codeBlock)
    {
        yield return Wait.EndOfFrame;
        codeBlock();
    }
}
