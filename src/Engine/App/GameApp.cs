using System.Diagnostics;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.App;

/// <summary>The program with its window. To find out what runs when, start reading here.</summary>
public sealed class GameApp : IDisposable
{
    /// <summary>
    /// Longest game time of one frame, in seconds. After longer pauses, for example at a breakpoint, the game doesn't try to catch up.
    /// </summary>
    private const float MaxFrameTime = 0.25f;

    /// <summary>Seconds that a frame may spend on physics steps. If a level needs more, it plays in slow motion.</summary>
    public const float MaxCatchUpTime = 1;

    private const int RestMilliseconds = 10;
    private const int MinimisedFrameRate = 20;

    /// <summary>Thread.Sleep may take this much longer than requested, in seconds.</summary>
    private const double SleepError = 0.001;

    private readonly AppOptions options;
    private readonly GameWindow window;
    private readonly FrameLoop loop;
    private readonly WorldPainter world;
    private readonly InterfacePainter ui;
    private readonly EndSignal endSignal = new();
    private bool resting;

    public GameApp(AppOptions options)
    {
        this.options = options;
        window = new GameWindow(options);
        loop = new FrameLoop { ReadInput = ReadInput, Draw = Draw, SkipBudgetPerFrame = TimeSpan.FromSeconds(MaxCatchUpTime) };
        world = new WorldPainter(window.Gl);
        ui = new InterfacePainter(window.Gl);
        AudioOutput.Open();
        Devices.Open();
        DesktopEnd.Watch(window, EndAtOnce);
    }

    /// <summary>Plays until somebody quits; returns the exit code.</summary>
    public int Run()
    {
        var start = Stopwatch.GetTimestamp();
        var lastFrame = start;

        // LimitGameTime() needs the game time of the previous frame. The first frame has none, so this starts with the maximum.
        var gameTime = MaxFrameTime;
        while (!Application.IsQuitting)
        {
            var thisFrame = WaitForFrame(lastFrame);
            var realTime = (float)Stopwatch.GetElapsedTime(lastFrame, thisFrame).TotalSeconds;
            gameTime = LimitGameTime(gameTime, realTime);
            PlayFrame(gameTime);
            if (endSignal.IsReceived) Application.Terminate();
            lastFrame = thisFrame;
            if (options.Seconds is { } seconds && Stopwatch.GetElapsedTime(start).TotalSeconds >= seconds) Application.Quit();
            if (Application.IsQuitting && options.PictureFile != null) SavePicture(options.PictureFile);
            if (resting) Thread.Sleep(RestMilliseconds);
            else window.Show();
        }

        Background.FinishWriting();
        return Application.ExitCode;
    }

    /// <summary>Called when the desktop session has ended. This can be in the middle of a frame, which is then never finished.</summary>
    private static void EndAtOnce()
    {
        Application.Terminate();
        Background.FinishWriting();
        FrameLoop.End();
    }

    /// <summary>
    /// Returns the game time for the next frame. Normally this is the real time of the previous frame. If physics steps are slow, it has to
    /// be less: otherwise each frame would have more steps to play than the one before, and would take even longer.
    /// </summary>
    /// <param name="previousGameTime">Seconds of game time that the previous frame has played.</param>
    /// <param name="previousRealTime">Seconds of real time that it took.</param>
    private static float LimitGameTime(float previousGameTime, float previousRealTime)
    {
        if (previousRealTime <= MaxFrameTime) return previousRealTime;

        // The previous frame needed previousRealTime for previousGameTime. At the same speed, this much game time fits into MaxCatchUpTime.
        var playable = previousGameTime * MaxCatchUpTime / previousRealTime;
        return Math.Clamp(playable, Clock.StepLength, MaxFrameTime);
    }

    /// <summary>Logs exceptions instead of ending the program, because the user may have unsaved work in the level editor.</summary>
    private void PlayFrame(float seconds)
    {
        try
        {
            loop.Frame(seconds);
        }
        catch (Exception error) when (error is not StartException)
        {
            EngineLog.Exception(error);
        }
    }

    private void ReadInput() => window.ReadEvents(static systemEvent => Devices.Handle(in systemEvent));

    private void Draw()
    {
        if (window.Minimised) return;

        // An unchanged page without a world behind it stays on the screen without being drawn again, which saves power.
        var isWorldHidden = VisibleWorld.Cameras.Count == 0 || WorldCover.IsUp;
        var isPageUnchanged = isWorldHidden && ui.UpdateIdleState();
        resting = isPageUnchanged && !window.NeedsRedraw;
        if (resting) return;
        world.Draw();
        ui.Draw();
    }

    /// <summary>Waits until the next frame is due. Returns the current time.</summary>
    private long WaitForFrame(long lastFrame)
    {
        // A minimised window has no vertical sync to wait for. Without a limit, its frames would follow each other as fast as possible.
        var frameRate = window.Minimised ? MinimisedFrameRate : Screen.FrameRateCap;
        if (frameRate <= 0) return Stopwatch.GetTimestamp();

        // Sleep for most of the time, and spin at the end to be exact.
        var secondsLeft = 1.0 / frameRate - Stopwatch.GetElapsedTime(lastFrame).TotalSeconds;
        if (secondsLeft > 2 * SleepError) Thread.Sleep(TimeSpan.FromSeconds(secondsLeft - SleepError));
        while (Stopwatch.GetElapsedTime(lastFrame).TotalSeconds < 1.0 / frameRate) Thread.SpinWait(50);
        return Stopwatch.GetTimestamp();
    }

    /// <summary>Draws the frame again, and saves it as a PNG file.</summary>
    private void SavePicture(string file)
    {
        world.Draw();
        ui.Draw();
        try
        {
            File.WriteAllBytes(file, world.ReadScreen().ToPng());
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"The picture can't be saved: {error.Message}");
            Application.ExitCode = 1;
        }
    }

    public void Dispose()
    {
        FrameLoop.End();
        AudioOutput.Close();
        Devices.Close();
        ui.Dispose();
        world.Dispose();
        window.Dispose();
        endSignal.Dispose();
    }
}
