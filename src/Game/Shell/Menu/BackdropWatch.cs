using System.Diagnostics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>
/// Watches one of the user's levels behind the menu. While the game may be stuck in the level, a note is kept on the disk: from before
/// the level is loaded until it runs smoothly, and again whenever it gets slow. The note is deleted when the program ends normally, and
/// while a page is open, since the level stands still then.
/// </summary>
public sealed class BackdropWatch : Component
{
    /// <summary>In seconds without a new frame. Users who end the program after that have probably given up on it.</summary>
    private const double Patience = 3;

    private BackdropNote note = null!;
    private BackdropTrial trial = BackdropTrial.Begun;
    private System.Threading.Timer? timer;
    private long lastFrame = Stopwatch.GetTimestamp();

    /// <summary>The processor time that the program had used at the end of the last frame.</summary>
    private TimeSpan lastCpuTime;
    private volatile bool isUnderPage;

    private double SecondsSinceFrame => Stopwatch.GetElapsedTime(Volatile.Read(ref lastFrame)).TotalSeconds;

    protected override void Awake()
    {
        note = new BackdropNote(LevelSession.Settings.Level!);
        note.Write();
        LevelLoader.Instance.OnAnimationStart += StopWatching;
        timer = new System.Threading.Timer(_ => WriteNoteIfStuck(), null, TimeSpan.FromSeconds(1), TimeSpan.FromSeconds(1));
    }

    /// <summary>Judges the last frame. Depending on that, keeps the note, deletes it, or gives the level up.</summary>
    protected override void Update()
    {
        var (seconds, workSeconds) = MeasureFrame();
        var isLoaded = GameManager.Instance is { Loaded: true };
        isUnderPage = isLoaded && NavigationManager.Instance is { HasPages: true };
        trial = isUnderPage ? BackdropTrial.Passed : trial.AfterFrame(seconds, workSeconds, isLoaded);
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

        // The note about a level that was given up stays, so that the level is left out from now on.
        if (trial.Judgement != BackdropTrial.Verdict.GivenUp) note.Delete();
    }

    /// <summary>
    /// How long the last frame took, and how much of that the program itself worked. The level isn't to blame for time in which the
    /// computer slept, or was busy with other programs.
    /// </summary>
    private (double Seconds, double WorkSeconds) MeasureFrame()
    {
        var seconds = SecondsSinceFrame;
        Volatile.Write(ref lastFrame, Stopwatch.GetTimestamp());
        var cpuTime = Environment.CpuUsage.TotalTime;
        var cpuSeconds = (cpuTime - lastCpuTime).TotalSeconds;
        lastCpuTime = cpuTime;

        // The processor time may be longer than the frame, since several threads share the work.
        return (seconds, Math.Min(seconds, cpuSeconds));
    }

    /// <summary>Shows another level behind the menu at once, instead of only after the next start.</summary>
    private void ShowAnotherLevel()
    {
        note.Write();
        note.CloseFile();
        LevelLoader.Instance.LoadMenu();
    }

    /// <summary>Ends the watch, because another scene is about to replace the menu.</summary>
    private void StopWatching() => DestroyLater(this);

    /// <summary>Runs on another thread, since the main one may not come back.</summary>
    private void WriteNoteIfStuck()
    {
        if (!isUnderPage && SecondsSinceFrame > Patience) note.Write();
    }
}
