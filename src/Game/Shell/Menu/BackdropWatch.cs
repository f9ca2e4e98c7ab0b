using System.Diagnostics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>
/// Watches one of the user's levels behind the menu. While the game may be stuck in it a note lies on the disk: from before the level is
/// read until it runs smoothly, and whenever it stops doing so. An orderly end takes the note away, and so does a page, under which the
/// level stands still.
/// </summary>
public sealed class BackdropWatch : Component
{
    /// <summary>In seconds. Whoever ends a program after such a standstill has given up on it.</summary>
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

        // Several threads may have shared the work.
        return (took, Math.Min(took, worked));
    }

    /// <summary>The player needn't wait for the next start.</summary>
    private void TakeAnother()
    {
        note.Write();
        note.Leave();
        LevelLoader.Instance.LoadMenu();
    }

    /// <summary>The menu gives way to another scene.</summary>
    private void Leave() => DestroyLater(this);

    /// <summary>Runs on another thread, since the main one may not come back.</summary>
    private void LookFromOutside()
    {
        if (!isUnderPage && SinceFrame > Patience) note.Write();
    }
}
