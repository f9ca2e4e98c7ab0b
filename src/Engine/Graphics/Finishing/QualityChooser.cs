using System.Diagnostics;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Picks the quality that the machine can hold: first by the name of its renderer, then by how long frames really take.
/// </summary>
internal sealed class QualityChooser(string renderer)
{
    private const int Window = 60;
    private const double SlowestFrame = 28;
    private static readonly string[] softwareNames = ["llvmpipe", "softpipe", "swrast", "swiftshader", "software", "gdi generic", "basic render"];

    private readonly double[] times = new double[Window];
    private readonly double[] sorted = new double[Window];
    private readonly bool isSoftware = Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
    private int frames;
    private long last;
    private bool isChosen;

    /// <summary>Called once a frame with the cameras that are drawn.</summary>
    public QualityLevel Level(List<Camera> cameras)
    {
        if (!Quality.IsAutomatic) return Quality.Level;
        if (!isChosen) Quality.Choose(isSoftware ? QualityLevel.Medium : QualityLevel.High);
        isChosen = true;
        Watch();

        // Many small views cost more than one large one.
        return isSoftware && cameras.Count > 2 && Quality.Level == QualityLevel.High ? QualityLevel.Medium : Quality.Level;
    }

    private void Watch()
    {
        var now = Stopwatch.GetTimestamp();
        var time = last == 0 ? 0 : Stopwatch.GetElapsedTime(last, now).TotalMilliseconds;
        last = now;

        // Loading, stopped windows and frames that are slow by choice say nothing about drawing.
        if (time is 0 or > 250 || App.Screen.FrameRateCap is > 0 and < 40) return;
        times[frames++ % Window] = time;
        if (frames < Window || frames % Window != 0) return;

        times.CopyTo(sorted, 0);
        Array.Sort(sorted);
        if (sorted[Window / 2] > SlowestFrame && Quality.Level > QualityLevel.Low) Quality.Choose(Quality.Level - 1);
    }
}
