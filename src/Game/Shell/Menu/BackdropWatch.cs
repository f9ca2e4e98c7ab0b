using System.Diagnostics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>
/// Protects the game from custom levels that freeze the main menu. While the level behind the menu is loading or slow, a note about it is
/// kept on the disk. If the game is killed then, the note stays, and the next start shows another level.
/// </summary>
public sealed class BackdropWatch : Component
{
    /// <summary>After this many seconds without a new frame, the note is written, because the player may soon kill the game.</summary>
    private const double MaxSecondsWithoutFrame = 3;

    /// <summary>The note on the disk. If it still exists when the game starts the next time, the menu shows another level.</summary>
    private BackdropNote note = null!;
    private BackdropTrial trial = BackdropTrial.Begun;
    private System.Threading.Timer? timer;

    /// <summary>Timestamp of the last frame. Also read by the timer's thread, hence the volatile access.</summary>
    private long lastFrame = Stopwatch.GetTimestamp();

    /// <summary>Processor time that the game had used by the end of the last frame.</summary>
    private TimeSpan lastCpuTime;

    /// <summary>Whether a menu page is open. Pages pause the level, so it can't freeze the game then.</summary>
    private volatile bool isPageOpen;

    private double SecondsSinceFrame => Stopwatch.GetElapsedTime(Volatile.Read(ref lastFrame)).TotalSeconds;

    protected override void Awake()
    {
        note = new BackdropNote(LevelSession.Settings.Level!);
        note.Write();
        LevelLoader.Instance.OnAnimationStart += StopWatching;
        timer = new System.Threading.Timer(_ => WriteNoteIfStuck(), null, TimeSpan.FromSeconds(1), TimeSpan.FromSeconds(1));
    }

    /// <summary>Measures the last frame. Replaces the level if it is too slow, and deletes the note about it if it runs smoothly.</summary>
    protected override void Update()
    {
        var (seconds, workSeconds) = MeasureFrame();
        var isLoaded = GameManager.Instance is { Loaded: true };
        isPageOpen = isLoaded && NavigationManager.Instance is { HasPages: true };

        // While a page is open, the level is paused and can't cause any trouble.
        trial = isPageOpen ? BackdropTrial.Passed : trial.AfterFrame(seconds, workSeconds, isLoaded);
        switch (trial.Judgement)
        {
            case BackdropTrial.Verdict.Fine:
                note.Delete();
                break;
            case BackdropTrial.Verdict.OnTrial:
                note.Write();
                break;
            case BackdropTrial.Verdict.GivenUp:
                ShowAnotherLevel();
                break;
        }
    }

    protected override void OnDestroy()
    {
        timer?.Dispose();
        LevelLoader.Instance?.OnAnimationStart -= StopWatching;

        // If the level was too slow, keep the note, so that the menu doesn't show the level again.
        if (trial.Judgement != BackdropTrial.Verdict.GivenUp) note.Delete();
    }

    /// <summary>
    /// Returns the duration of the last frame, and the processor time that the game used in it. The rest of the time, the computer was
    /// asleep or busy with other programs.
    /// </summary>
    private (double Seconds, double WorkSeconds) MeasureFrame()
    {
        var seconds = SecondsSinceFrame;
        Volatile.Write(ref lastFrame, Stopwatch.GetTimestamp());
        var cpuTime = Environment.CpuUsage.TotalTime;
        var cpuSeconds = (cpuTime - lastCpuTime).TotalSeconds;
        lastCpuTime = cpuTime;

        // The processor time is the sum over all threads, so it can exceed the duration of the frame.
        return (seconds, Math.Min(seconds, cpuSeconds));
    }

    /// <summary>Reloads the menu with another level behind it.</summary>
    private void ShowAnotherLevel()
    {
        // With its file closed, the note looks like one from an earlier run. So LoadMenu skips the level, and the player is told about it.
        note.Write();
        note.CloseFile();
        LevelLoader.Instance.LoadMenu();
    }

    /// <summary>Called when another scene is about to replace the menu.</summary>
    private void StopWatching() => DestroyLater(this);

    /// <summary>Runs on a timer thread, because the main thread may be frozen.</summary>
    private void WriteNoteIfStuck()
    {
        if (!isPageOpen && SecondsSinceFrame > MaxSecondsWithoutFrame) note.Write();
    }
}
