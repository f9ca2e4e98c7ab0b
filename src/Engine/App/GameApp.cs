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
    private const float LongestFrame = 0.25f;

    /// <summary>In seconds: how long a frame may work to catch up with game time, however heavy the level's steps are.</summary>
    public const float LongestCatchingUp = 1;

    private const int RestMilliseconds = 10;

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
        loop = new FrameLoop { ReadInput = ReadInput, Draw = Draw, LongestSkip = TimeSpan.FromSeconds(LongestCatchingUp) };
        world = new WorldPainter(window.Gl);
        ui = new InterfacePainter(window.Gl);
        AudioOutput.Open();
        Devices.Open();
        DesktopEnd.Hear(window, EndAtOnce);
    }

    /// <summary>Plays until somebody quits; returns the exit code.</summary>
    public int Run()
    {
        var start = Stopwatch.GetTimestamp();
        var last = start;
        var played = LongestFrame;
        while (!Application.IsQuitting)
        {
            var now = WaitForFrame(last);
            played = TimeToPlay(played, took: (float)Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            PlayFrame(played);
            if (endSignal.IsHeard) Application.Terminate();
            last = now;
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
    private static float TimeToPlay(float played, float took) =>
        took <= LongestFrame ? took : Math.Clamp(played * LongestCatchingUp / took, Clock.StepLength, LongestFrame);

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

    private void ReadInput() => window.ReadEvents(static happened => Devices.Handle(in happened));

    private void Draw()
    {
        if (window.Minimised) return;

        // A page that doesn't change and has no world behind it stays on the screen without being drawn again, so the processor can rest.
        resting = (VisibleWorld.Cameras.Count == 0 || WorldCover.IsUp) && ui.UpdateIsStill() && !window.LostPicture;
        if (resting) return;
        world.Draw();
        ui.Draw();
    }

    private long WaitForFrame(long last)
    {
        // A minimised window has no vertical sync to wait for and would run the processor hot.
        var cap = window.Minimised ? 20 : Screen.FrameRateCap;
        if (cap <= 0) return Stopwatch.GetTimestamp();

        var rest = 1.0 / cap - Stopwatch.GetElapsedTime(last).TotalSeconds;
        if (rest > 0.002) Thread.Sleep(TimeSpan.FromSeconds(rest - 0.001));
        while (Stopwatch.GetElapsedTime(last).TotalSeconds < 1.0 / cap) Thread.SpinWait(50);
        return Stopwatch.GetTimestamp();
    }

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
