namespace Rollendra.Engine.App;

/// <summary>Plays the real game without a window, as fast as the processor allows and the same each time.</summary>
public sealed class HeadlessHost : IDisposable
{
    private readonly FrameLoop loop;
    private readonly SynchronizationContext? previousContext = SynchronizationContext.Current;

    /// <summary>How long one frame lasts; a physics step by default.</summary>
    public float FrameLength
    {
        get;
        set
        {
            field = value;
            Physics.PhysicsScene.DrawsBetweenSteps = value != Clock.StepLength;
        }
    }

    public HeadlessHost()
    {
        Physics.PhysicsScene.Repeatable = true;

        // An earlier host may have left another size. A window sets its own.
        if (Screen.Window == null) Screen.Resize(1280, 720);
        FrameLength = Clock.StepLength;
        loop = new FrameLoop();
    }

    public Action? ReadInput
    {
        get => loop.ReadInput;
        set => loop.ReadInput = value;
    }

    /// <summary>No limit by default; otherwise the number of frames that a skip takes would depend on the machine.</summary>
    public TimeSpan LongestSkip
    {
        get => loop.LongestSkip;
        set => loop.LongestSkip = value;
    }

    /// <summary>Plays frames for this many seconds, but at least one frame. Background work is finished after each frame.</summary>
    public void Step(float seconds = 0)
    {
        var frames = Math.Max(1, (int)MathF.Round(seconds / FrameLength));
        for (var i = 0; i < frames; i++)
        {
            loop.Frame(FrameLength);
            FinishBackgroundWork();
        }
    }

    /// <summary>
    /// Waits for all background work, and runs the code that awaits it. That code may start more work, which is finished as well.
    /// </summary>
    private void FinishBackgroundWork()
    {
        bool wasBusy;
        do
        {
            var hadWork = Background.Finish();
            var hadAwaitingCode = loop.RunMainThread();
            wasBusy = hadWork || hadAwaitingCode;
        }
        while (wasBusy);
    }

    /// <summary>Plays until the condition holds. Returns false if it still doesn't after the given seconds.</summary>
    public bool StepUntil(Func<bool> condition, float maxSeconds)
    {
        for (var time = 0f; time < maxSeconds; time += FrameLength)
        {
            if (condition()) return true;
            Step();
        }

        return condition();
    }

    public void Dispose()
    {
        Background.Finish();
        FrameLoop.End();
        SynchronizationContext.SetSynchronizationContext(previousContext);
    }
}
