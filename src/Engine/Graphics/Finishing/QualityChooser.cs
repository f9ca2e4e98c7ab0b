using System.Diagnostics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Picks the quality that the machine can hold: first by the name of its renderer, then by how long frames really take. Pictures become
/// simpler as soon as they must; better ones are only tried with the next scene, so that nothing changes before the player's eyes.
/// </summary>
internal sealed class QualityChooser
{
    private const int Window = 60;

    /// <summary>In seconds; with the next better level a fast frame is still none of the slow ones.</summary>
    private const double SlowFrame = 0.028;
    private const double FastFrame = 0.0175;

    /// <summary>The first pictures of a scene are slow on any machine.</summary>
    private const double Settling = 1.5;
    private static readonly string[] softwareNames = ["llvmpipe", "softpipe", "swrast", "swiftshader", "software", "gdi generic", "basic render"];

    private readonly double[] times = new double[Window];
    private readonly bool isSoftware;
    private QualityLevel best;
    private LoadedScene? scene;
    private int frames;
    private double last, judgedFrom;
    private bool isFast, isTrial;

    public QualityChooser(string renderer)
    {
        isSoftware = Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        best = isSoftware ? QualityLevel.Medium : QualityLevel.High;
    }

    /// <summary>Called once a frame with the cameras that are drawn.</summary>
    public QualityLevel Level(List<Camera> cameras)
    {
        if (!Quality.IsAutomatic) return Quality.Level;
        Watch(Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency, SceneManager.Active);

        // Many small views cost more than one large one.
        return isSoftware && cameras.Count > 2 && Quality.Level == QualityLevel.High ? QualityLevel.Medium : Quality.Level;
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

        // Loading, stopped windows and frames that are slow by choice say nothing about drawing.
        if (now < judgedFrom || time > 0.25 || App.Screen.FrameRateCap is > 0 and < 40) return;
        times[frames++] = time;
        if (frames == Window) Judge();
    }

    private void Begin(double now, LoadedScene shown)
    {
        if (scene == null) Quality.Choose(best);
        isTrial = isFast && Quality.Level < best;
        if (isTrial) Quality.Choose(Quality.Level + 1);
        (scene, judgedFrom, frames, isFast) = (shown, now + Settling, 0, false);
    }

    private void Judge()
    {
        frames = 0;
        Array.Sort(times);
        var median = times[Window / 2];
        isFast = median < FastFrame;
        if (median <= SlowFrame || Quality.Level == QualityLevel.Low) return;

        Quality.Choose(Quality.Level - 1);
        if (isTrial) best = Quality.Level;
    }
}
