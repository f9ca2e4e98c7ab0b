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
    /// A longer frame, as after a debugger's stop or a dragged window, counts as this long: the whole game then runs slower.
    /// </summary>
    private const float MaxFrameTime = 0.25f;

    /// <summary>In seconds: how long a frame may work to catch up with game time, however heavy the level's steps are.</summary>
    public const float MaxCatchUpTime = 1;

    private const int RestMilliseconds = 10;
    private const int MinimisedFrameRate = 20;

    /// <summary>In seconds: how much longer than asked a thread may sleep.</summary>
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
        loop = new FrameLoop { ReadInput = ReadInput, Draw = Draw, LongestSkip = TimeSpan.FromSeconds(MaxCatchUpTime) };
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
        var played = MaxFrameTime;
        while (!Application.IsQuitting)
        {
            var thisFrame = WaitForFrame(lastFrame);
            played = TimeToPlay(played, took: (float)Stopwatch.GetElapsedTime(lastFrame, thisFrame).TotalSeconds);
            PlayFrame(played);
            if (endSignal.IsHeard) Application.Terminate();
            lastFrame = thisFrame;
            if (options.Seconds is { } seconds && Stopwatch.GetElapsedTime(start).TotalSeconds >= seconds) Application.Quit();
            if (Application.IsQuitting && options.PictureFile != null) SavePicture(options.PictureFile);
            if (resting) Thread.Sleep(RestMilliseconds);
            else window.Show();
        }

        Background.FinishWriting();
        return Application.ExitCode;
    }

    /// <summary>Called in the middle of a frame that can't be finished, because the desktop has gone.</summary>
    private static void EndAtOnce()
    {
        Application.Terminate();
        Background.FinishWriting();
        FrameLoop.End();
    }

    /// <summary>
    /// Limits how much game time the next frame plays. After a slow frame it would have more physics steps to play, and if the steps are
    /// what is slow, it would be even slower.
    /// </summary>
    /// <param name="played">The seconds of game time that the last frame has played.</param>
    /// <param name="took">The real seconds that the last frame took.</param>
    private static float TimeToPlay(float played, float took)
    {
        if (took <= MaxFrameTime) return took;

        // At the last frame's speed, playing this much would take as long as a frame may work.
        var playable = played * MaxCatchUpTime / took;
        return Math.Clamp(playable, Clock.StepLength, MaxFrameTime);
    }

    /// <summary>An error outside the components ends only this frame, not the program, because somebody may be building a level.</summary>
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

        // A page that doesn't change and has no world behind it stays on the screen without being drawn again, so the processor can rest.
        var isWorldHidden = VisibleWorld.Cameras.Count == 0 || WorldCover.IsUp;
        resting = isWorldHidden && ui.UpdateIsStill() && !window.LostPicture;
        if (resting) return;
        world.Draw();
        ui.Draw();
    }

    /// <summary>Waits until the next frame is due, and returns the time.</summary>
    private long WaitForFrame(long lastFrame)
    {
        // A minimised window has no vertical sync to wait for and would run the processor hot.
        var frameRate = window.Minimised ? MinimisedFrameRate : Screen.FrameRateCap;
        if (frameRate <= 0) return Stopwatch.GetTimestamp();

        // Sleeps for most of the time, and spins at the end to be exact.
        var secondsLeft = 1.0 / frameRate - Stopwatch.GetElapsedTime(lastFrame).TotalSeconds;
        if (secondsLeft > 2 * SleepError) Thread.Sleep(TimeSpan.FromSeconds(secondsLeft - SleepError));
        while (Stopwatch.GetElapsedTime(lastFrame).TotalSeconds < 1.0 / frameRate) Thread.SpinWait(50);
        return Stopwatch.GetTimestamp();
    }

    /// <summary>Draws one more frame, and saves what the window shows as a PNG.</summary>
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
