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
    private TimeSpan lastWork;
    private volatile bool isUnderPage;

    private double SinceFrame => Stopwatch.GetElapsedTime(Volatile.Read(ref lastFrame)).TotalSeconds;

    protected override void Awake()
    {
        note = new BackdropNote(LevelSession.Settings.Level!);
        note.Write();
        LevelLoader.Instance.OnAnimationStart += Leave;
        timer = new System.Threading.Timer(_ => LookFromOutside(), null, TimeSpan.FromSeconds(1), TimeSpan.FromSeconds(1));
    }

    protected override void Update()
    {
        var (took, worked) = MeasureFrame();
        var loaded = GameManager.Instance is { Loaded: true };
        isUnderPage = loaded && NavigationManager.Instance is { HasPages: true };
        trial = isUnderPage ? BackdropTrial.Passed : trial.After(took, worked, loaded);
        switch (trial.Judgement)
        {
            case BackdropTrial.Verdict.Fine:
                note.Delete();
                break;
            case BackdropTrial.Verdict.OnTrial:
                note.Write();
                break;
            case BackdropTrial.Verdict.GivenUp:
                TakeAnother();
                break;
        }
    }

    protected override void OnDestroy()
    {
        timer?.Dispose();
        LevelLoader.Instance?.OnAnimationStart -= Leave;
        if (trial.Judgement != BackdropTrial.Verdict.GivenUp) note.Delete();
    }

    /// <summary>The level isn't to blame for time in which the computer slept, or was busy with other programs.</summary>
    private (double Took, double Worked) MeasureFrame()
    {
        var took = SinceFrame;
        Volatile.Write(ref lastFrame, Stopwatch.GetTimestamp());
        var work = Environment.CpuUsage.TotalTime;
        var worked = (work - lastWork).TotalSeconds;
        lastWork = work;

        // The processor time may be longer than the frame, since several threads share the work.
        return (took, Math.Min(took, worked));
    }

    /// <summary>Shows another level behind the menu at once, instead of only after the next start.</summary>
    private void TakeAnother()
    {
        note.Write();
        note.Leave();
        LevelLoader.Instance.LoadMenu();
    }

    /// <summary>Ends the watch, because another scene is about to replace the menu.</summary>
    private void Leave() => DestroyLater(this);

    /// <summary>Runs on another thread, since the main one may not come back.</summary>
    private void LookFromOutside()
    {
        if (!isUnderPage && SinceFrame > Patience) note.Write();
    }
}
