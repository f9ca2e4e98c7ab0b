using System.Diagnostics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Picks the quality that the machine can hold: first by the name of its renderer, then by how long frames really take. The quality
/// drops as soon as frames get slow. After a while of fast frames a better one is tried again, but ever more rarely if that fails.
/// </summary>
internal sealed class QualityChooser
{
    private const int Window = 60;

    /// <summary>
    /// In seconds. After this time, fewer frames than <see cref="Window"/> are enough to judge the speed, because the slowest machines need
    /// a lower quality soonest.
    /// </summary>
    private const double LongestWindow = 5;

    /// <summary>
    /// In seconds. If frames take longer, the quality drops. Frames faster than <see cref="FastFrame"/> wouldn't get as slow as this at the
    /// next better quality.
    /// </summary>
    private const double SlowFrame = 0.028;
    private const double FastFrame = 0.0175;

    /// <summary>In seconds. Longer frames don't count: some desktops let a hidden window draw only once per second.</summary>
    private const double UnseenFrame = 0.8;

    /// <summary>In seconds. The first frames of a scene don't count, because they are slow on any machine.</summary>
    private const double Settling = 1.5;

    /// <summary>
    /// After this many fast runs of frames in a row, a better quality is tried. Each trial that fails multiplies the number by
    /// <see cref="PatienceGrowth"/>.
    /// </summary>
    private const int FirstPatience = 8;
    private const int PatienceGrowth = 4;
    private static readonly string[] softwareNames =
        ["llvmpipe", "softpipe", "swrast", "swiftshader", "software", "gdi generic", "basic render"];

    private readonly double[] times = new double[Window];
    private readonly QualityLevel best;
    private LoadedScene? scene;
    private int frames;
    private double last, judgedFrom, watched;
    private int fastWindows, patience = FirstPatience;

    /// <summary>For how many more runs of frames the last step to a better quality counts as a trial.</summary>
    private int onTrial;

    public QualityChooser(string renderer)
    {
        IsSoftware = Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        best = IsSoftware ? QualityLevel.Medium : QualityLevel.High;
    }

    public bool IsSoftware { get; }

    /// <summary>Called once a frame with the cameras that are drawn.</summary>
    public QualityLevel Level(List<Camera> cameras)
    {
        if (!Quality.IsAutomatic) return Quality.Level;

        // Frames without a camera say nothing about the speed, and pages on which nothing moves are seldom drawn.
        if (cameras.Count > 0) Watch(Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency, SceneManager.Active);

        // Many small views cost more than one large one.
        return IsSoftware && cameras.Count > 2 && Quality.Level == QualityLevel.High ? QualityLevel.Medium : Quality.Level;
    }

    /// <param name="now">In seconds.</param>
    internal void Watch(double now, LoadedScene shown)
    {
        var time = now - last;
        last = now;
        if (shown != scene)
        {
            Begin(now, shown);
            return;
        }

        // Frames just after loading, in a hidden window or with a low frame rate cap say nothing about the speed of drawing.
        if (now < judgedFrom || time > UnseenFrame || App.Screen.FrameRateCap is > 0 and < 40) return;
        times[frames++] = time;
        watched += time;
        if (frames == Window || watched > LongestWindow) Judge();
    }

    private void Begin(double now, LoadedScene shown)
    {
        if (scene == null) Quality.Choose(best);

        // Between scenes nobody sees the change, so the first trial needn't wait.
        if (fastWindows > 0 && patience == FirstPatience) TryBetter();
        scene = shown;
        judgedFrom = now + Settling;
        (frames, watched) = (0, 0);
    }

    private void Judge()
    {
        Array.Sort(times, 0, frames);
        var median = times[frames / 2];
        (frames, watched) = (0, 0);
        var wasTrial = onTrial > 0;
        onTrial = Math.Max(onTrial - 1, 0);
        fastWindows = median < FastFrame ? fastWindows + 1 : 0;
        if (fastWindows >= patience) TryBetter();
        if (median <= SlowFrame || Quality.Level == QualityLevel.Low) return;

        Quality.Choose(Quality.Level - 1);
        if (wasTrial) patience *= PatienceGrowth;
        onTrial = 0;
    }

    private void TryBetter()
    {
        fastWindows = 0;
        if (Quality.Level >= best) return;
        Quality.Choose(Quality.Level + 1);
        onTrial = FirstPatience;
    }
}
