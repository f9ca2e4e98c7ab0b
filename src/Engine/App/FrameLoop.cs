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

/// <summary>What happens in a frame, and in which order. The window and the headless host both run it.</summary>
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

        // An environment variable can make .NET use the number format of the user's country, and levels would be misread.
        CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
    }

    /// <summary>Reads the input devices, before anything else in the frame.</summary>
    public Action? ReadInput { get; set; }

    public Action? Draw { get; set; }

    /// <summary>
    /// How long one frame may work on a <see cref="TimeSkip"/>. If that isn't enough, the next frames continue it, and no other time passes
    /// until it's done.
    /// </summary>
    public TimeSpan LongestSkip { get; set; } = TimeSpan.MaxValue;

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

        // Once more, because the game may have moved the players' views, to which canvases adapt.
        Canvases.Fit();
        Layout.ArrangeNow();
        Draw?.Invoke();
        Routines.AfterFrame();
        Devices.EndFrame();
    }

    /// <summary>Plays the time that the clock gives to the frame: physics steps, updates, routines and tweens.</summary>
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
            if (Stopwatch.GetElapsedTime(start) > LongestSkip) return;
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

    /// <summary>Continues async methods whose awaited work is done. Returns whether there were any.</summary>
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

    /// <summary>Clears everything static, so that one run leaves nothing behind for the next in the same process.</summary>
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
