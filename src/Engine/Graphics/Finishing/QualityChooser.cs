using System.Diagnostics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Picks the quality that the machine can hold: first by the name of its renderer, then by how long frames really take. The quality
/// drops as soon as frames get slow. After a while of fast frames a better one is tried again, but ever more rarely if that fails.
/// </summary>
internal sealed class QualityChooser
{
    /// <summary>How many frames make a run. After each run, the speed is judged by the median of its frames.</summary>
    private const int FramesInRun = 60;

    /// <summary>
    /// In seconds. After this time, a run ends with fewer frames, because the slowest machines need a lower quality soonest.
    /// </summary>
    private const double MaxRunTime = 5;

    /// <summary>
    /// In seconds. If frames take longer, the quality drops. Frames faster than <see cref="FastFrame"/> wouldn't get as slow as this at the
    /// next better quality.
    /// </summary>
    private const double SlowFrame = 0.028;
    private const double FastFrame = 0.0175;

    /// <summary>In seconds. Longer frames don't count: some desktops let a hidden window draw only once per second.</summary>
    private const double UnseenFrame = 0.8;

    /// <summary>In seconds. The first frames of a scene don't count, because they are slow on any machine.</summary>
    private const double SettlingTime = 1.5;

    /// <summary>If the frame rate is capped below this, frames don't count, because they would seem slow.</summary>
    private const int MinUsefulCap = 40;

    /// <summary>
    /// After this many fast runs in a row, a better quality is tried. Each trial that fails multiplies the number by
    /// <see cref="PatienceGrowth"/>.
    /// </summary>
    private const int FirstPatience = 8;
    private const int PatienceGrowth = 4;
    private static readonly string[] softwareNames =
        ["llvmpipe", "softpipe", "swrast", "swiftshader", "software", "gdi generic", "basic render"];

    /// <summary>How long each frame of the current run took, in seconds.</summary>
    private readonly double[] frameTimes = new double[FramesInRun];
    private readonly QualityLevel best;
    private LoadedScene? scene;
    private int framesInRun;

    /// <summary>In seconds, as are all times here.</summary>
    private double runTime, lastFrameAt, settledAt;

    /// <summary>How many runs in a row were fast, and how many must be before a better quality is tried.</summary>
    private int fastRuns, patience = FirstPatience;

    /// <summary>For how many more runs the last step to a better quality counts as a trial.</summary>
    private int trialRunsLeft;

    public QualityChooser(string renderer)
    {
        IsSoftware = Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        best = IsSoftware ? QualityLevel.Medium : QualityLevel.High;
    }

    public bool IsSoftware { get; }

    /// <summary>Call this once a frame. It adjusts the quality to the speed of the last frames.</summary>
    /// <param name="cameras">All that draw in this frame.</param>
    /// <returns>The quality for this frame.</returns>
    public QualityLevel Update(List<Camera> cameras)
    {
        if (!Quality.IsAutomatic) return Quality.Level;

        // Frames without a camera say nothing about the speed, and pages on which nothing moves are seldom drawn.
        if (cameras.Count > 0) Watch(Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency, SceneManager.Active);

        // Many small views cost more than one large one.
        var hasManyViews = cameras.Count > 2;
        return IsSoftware && hasManyViews && Quality.Level == QualityLevel.High ? QualityLevel.Medium : Quality.Level;
    }

    /// <summary>Measures how long the last frame took, and judges the speed at the end of each run.</summary>
    /// <param name="now">In seconds.</param>
    internal void Watch(double now, LoadedScene currentScene)
    {
        var frameTime = now - lastFrameAt;
        lastFrameAt = now;
        if (currentScene != scene)
        {
            BeginScene(now, currentScene);
            return;
        }

        // Frames just after loading, in a hidden window or with a low frame rate cap say nothing about the speed of drawing.
        if (now < settledAt || frameTime > UnseenFrame || App.Screen.FrameRateCap is > 0 and < MinUsefulCap) return;
        frameTimes[framesInRun] = frameTime;
        framesInRun++;
        runTime += frameTime;
        if (framesInRun == FramesInRun || runTime > MaxRunTime) JudgeRun();
    }

    /// <summary>Watches a new scene from now on.</summary>
    private void BeginScene(double now, LoadedScene currentScene)
    {
        if (scene == null) Quality.Choose(best);

        // Between scenes nobody sees the change, so the first trial needn't wait.
        var hasNoTrialFailed = patience == FirstPatience;
        if (fastRuns > 0 && hasNoTrialFailed) TryBetterQuality();
        scene = currentScene;
        settledAt = now + SettlingTime;
        BeginRun();
    }

    private void BeginRun()
    {
        framesInRun = 0;
        runTime = 0;
    }

    /// <summary>Lowers the quality if the frames of the last run were slow, and raises it after enough fast runs.</summary>
    private void JudgeRun()
    {
        Array.Sort(frameTimes, 0, framesInRun);
        var median = frameTimes[framesInRun / 2];
        BeginRun();

        var wasTrial = trialRunsLeft > 0;
        trialRunsLeft = Math.Max(trialRunsLeft - 1, 0);
        fastRuns = median < FastFrame ? fastRuns + 1 : 0;
        if (fastRuns >= patience) TryBetterQuality();
        if (median <= SlowFrame || Quality.Level == QualityLevel.Low) return;

        Quality.Choose(Quality.Level - 1);
        if (wasTrial) patience *= PatienceGrowth;
        trialRunsLeft = 0;
    }

    private void TryBetterQuality()
    {
        fastRuns = 0;
        if (Quality.Level >= best) return;
        Quality.Choose(Quality.Level + 1);
        trialRunsLeft = FirstPatience;
    }
}
