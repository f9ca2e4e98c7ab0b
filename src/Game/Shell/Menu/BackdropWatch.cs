using System.Diagnostics;
using System.Runtime.ExceptionServices;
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

    /// <summary>For a level that is still being read while the loading screen moves. A standstill hardly counts.</summary>
    private const double LongestLoad = 30;

    /// <summary>With so much work for each frame the menu can't be used, on whichever machine.</summary>
    private const double SlowFrame = 0.8;

    /// <summary>So much more time in slow frames than in others is a crawl. A slow machine's first frames don't add up to it.</summary>
    private const double Crawl = 8;

    /// <summary>No frame counts for more, since one alone is no crawl.</summary>
    private const double LongestFrame = 4;

    private readonly long memoryBefore = Environment.WorkingSet;
    private readonly long muchMemory = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 8;

    private BackdropNote note = null!;
    private System.Threading.Timer? timer;

    private long lastFrame = Stopwatch.GetTimestamp();
    private TimeSpan lastWork;
    private double loading;
    private bool hasLoaded;

    /// <summary>How many seconds of smooth frames are still owed.</summary>
    private double trouble = 1;

    private volatile bool isElsewhere;
    private volatile bool isSwelling;
    private volatile bool isStuck;

    private double SinceFrame => Stopwatch.GetElapsedTime(Volatile.Read(ref lastFrame)).TotalSeconds;

    protected override void Awake()
    {
        note = new BackdropNote(LevelSession.Settings.Level!);
        note.Write();
        AppDomain.CurrentDomain.FirstChanceException += NoticeFullMemory;
        LevelLoader.Instance.OnAnimationStart += Leave;
        timer = new System.Threading.Timer(_ => LookFromOutside(), null, TimeSpan.FromSeconds(1), TimeSpan.FromSeconds(1));
    }

    protected override void Update()
    {
        var (took, worked) = MeasureFrame();
        if (GameManager.Instance is not { Loaded: true })
        {
            loading += Math.Min(took, 1);
            if (isStuck || loading > LongestLoad) TakeAnother();
            return;
        }

        isElsewhere = LevelSession.MenuPath != null;
        if (isElsewhere) trouble = 0;
        else if (hasLoaded) trouble = Math.Max(0, trouble + (worked > SlowFrame ? Math.Min(worked, LongestFrame) : -took));
        hasLoaded = true;

        if (isStuck || trouble > Crawl) TakeAnother();
        else if (trouble > 0 || isSwelling) note.Write();
        else note.Delete();
    }

    protected override void OnDestroy()
    {
        timer?.Dispose();
        AppDomain.CurrentDomain.FirstChanceException -= NoticeFullMemory;
        LevelLoader.Instance?.OnAnimationStart -= Leave;
        if (isStuck) note.Leave();
        else note.Delete();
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
        isStuck = true;
        note.Write();
        note.Leave();
        LevelLoader.Instance.LoadMenu();
    }

    /// <summary>The menu gives way to another scene.</summary>
    private void Leave() => DestroyLater(this);

    /// <summary>Runs on another thread, since the main one may not come back.</summary>
    private void LookFromOutside()
    {
        isSwelling = !isElsewhere && Environment.WorkingSet - memoryBefore > muchMemory;
        if (isSwelling || (!isElsewhere && SinceFrame > Patience)) note.Write();
    }

    private void NoticeFullMemory(object? sender, FirstChanceExceptionEventArgs thrown)
    {
        if (thrown.Exception is OutOfMemoryException && !isElsewhere) isStuck = true;
    }
}
