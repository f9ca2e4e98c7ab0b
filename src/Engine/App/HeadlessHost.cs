namespace Rollendra.Engine.App;

/// <summary>Runs the game without a window, as fast as possible and with the same result each time. Used by tests and tools.</summary>
public sealed class HeadlessHost : IDisposable
{
    private readonly FrameLoop loop;
    private readonly SynchronizationContext? previousContext = SynchronizationContext.Current;

    /// <summary>Game time of one frame. By default, this is the length of a physics step.</summary>
    public float FrameLength
    {
        get;
        set
        {
            field = value;
            Physics.PhysicsScene.InterpolatesBodies = value != Clock.StepLength;
        }
    }

    public HeadlessHost()
    {
        Physics.PhysicsScene.Deterministic = true;

        // Set the size again, because an earlier host may have changed it.
        if (Screen.Window == null) Screen.Resize(1280, 720);
        FrameLength = Clock.StepLength;
        loop = new FrameLoop();
    }

    public Action? ReadInput
    {
        get => loop.ReadInput;
        set => loop.ReadInput = value;
    }

    /// <summary>Unlimited by default, so that a <see cref="TimeSkip"/> takes one frame on any machine.</summary>
    public TimeSpan SkipBudgetPerFrame
    {
        get => loop.SkipBudgetPerFrame;
        set => loop.SkipBudgetPerFrame = value;
    }

    /// <summary>Plays this many seconds, but at least one frame. After each frame, waits for all background work.</summary>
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
