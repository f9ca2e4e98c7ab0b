using System.Diagnostics;
using System.Globalization;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.App;

/// <summary>Runs the steps of a frame in their order. Used by the game window and by the headless host.</summary>
public sealed class FrameLoop
{
    private readonly StepClock steps = new(Clock.StepLength);
    private readonly MainThread mainThread = new();
    private bool isSkipping;

    public FrameLoop()
    {
        Reset();
        Application.Reset();
        SynchronizationContext.SetSynchronizationContext(mainThread);

        // Levels contain numbers in the invariant format. An environment variable could make .NET use another one.
        CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
    }

    /// <summary>Reads the input devices, before anything else in the frame.</summary>
    public Action? ReadInput { get; set; }

    public Action? Draw { get; set; }

    /// <summary>
    /// How long one frame may work on a <see cref="TimeSkip"/>, in real time. If that isn't enough, the next frames continue it, and no
    /// other time passes in the game until it's done.
    /// </summary>
    public TimeSpan SkipBudgetPerFrame { get; set; } = TimeSpan.MaxValue;

    /// <summary>Plays and draws one frame.</summary>
    /// <param name="realDelta">The seconds since the last frame.</param>
    public void Frame(float realDelta)
    {
        Clock.BeginFrame(isSkipping ? 0 : realDelta);
        Canvases.Fit();
        ReadInput?.Invoke();
        EventSystem.Update();
        SceneManager.Advance();
        mainThread.Run();
        PlayGame();
        PlaySkippedTime();
        AudioScene.Advance(Clock.RealDelta);

        // Fit the canvases again, because the game may have moved the players' viewports.
        Canvases.Fit();
        Layout.ArrangeNow();
        Draw?.Invoke();
        Routines.AfterFrame();
        Devices.EndFrame();
    }

    /// <summary>Advances physics, components, routines and tweens by the time of the current frame.</summary>
    private void PlayGame()
    {
        var dueSteps = steps.Advance(Clock.Delta);
        if (dueSteps > 0) PhysicsScene.BeginSteps();
        for (var i = 0; i < dueSteps; i++) PhysicsStep();
        Clock.EndSteps(steps.Blend);
        PhysicsScene.Show();

        RunningComponents.Update();
        Routines.AfterUpdates();
        Tween.Advance(TweenClock.Game, Clock.Delta);
        Tween.Advance(TweenClock.Real, Clock.RealDelta);
        RunningComponents.AfterUpdate();
        DestroyQueue.Run();
    }

    /// <summary>Plays the game time of a pending <see cref="TimeSkip"/>, without drawing it.</summary>
    private void PlaySkippedTime()
    {
        isSkipping = TimeSkip.IsPending;
        if (!isSkipping) return;

        // This frame's keys and clicks have been handled already. Without this, every skipped step would handle them again.
        Devices.EndFrame();
        var start = Stopwatch.GetTimestamp();
        while (TimeSkip.TakeStep())
        {
            Clock.BeginFrame(realDelta: 0, skipped: true);
            PlayGame();

            // The next frame continues the skip.
            if (Stopwatch.GetElapsedTime(start) > SkipBudgetPerFrame) return;
        }

        isSkipping = false;
        TimeSkip.End();
    }

    private static void PhysicsStep()
    {
        Clock.BeginStep();
        RunningComponents.PhysicsStep();
        Tween.Advance(TweenClock.Physics, Clock.StepLength);
        PhysicsScene.Step();
        Routines.AfterStep();
    }

    /// <summary>Runs the continuations that were posted to the main thread. Returns false if there were none.</summary>
    internal bool RunMainThread()
    {
        if (!mainThread.HasWork) return false;
        mainThread.Run();
        PlaySkippedTime();
        return true;
    }

    /// <summary>Ends the run and clears all static state that belongs to it.</summary>
    internal static void End()
    {
        Reset();
        Application.End();
    }

    /// <summary>Clears all static state, so that the next run in the same process starts fresh.</summary>
    private static void Reset()
    {
        SceneManager.Clear();
        AudioScene.Clear();
        Devices.Clear();
        DestroyQueue.Clear();
        Waking.Clear();
        RunningComponents.Clear();
        Routines.Clear();
        TagIndex.Clear();
        Tween.Clear();
        EventSystem.Clear();
        PhysicsScene.Clear();
        TimeSkip.Clear();
        Clock.Reset();
        Quality.Reset();
    }
}
