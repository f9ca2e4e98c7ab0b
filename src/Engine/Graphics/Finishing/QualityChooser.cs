using System.Diagnostics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Chooses the best quality at which the game runs smoothly. It starts with a guess from the name of the renderer, and then measures frame
/// times. Slow frames lower the quality at once. After a while of fast frames a better one is tried, but less often each time that fails.
/// </summary>
internal sealed class QualityChooser
{
    /// <summary>The number of frames in a measurement. The median of their times decides about the quality.</summary>
    private const int FramesPerMeasurement = 60;

    /// <summary>In seconds. A measurement ends early after this time, because very slow machines need a lower quality soon.</summary>
    private const double MaxMeasurementTime = 5;

    /// <summary>In seconds. The quality is lowered if frames take longer than this.</summary>
    private const double SlowFrame = 0.028;

    /// <summary>
    /// In seconds. A better quality is tried if frames take less time than this. It is so far below <see cref="SlowFrame"/> that frames
    /// usually don't get too slow at the better quality.
    /// </summary>
    private const double FastFrame = 0.0175;

    /// <summary>In seconds. Longer frames are ignored, because some desktops let a hidden window draw only once per second.</summary>
    private const double HiddenFrame = 0.8;

    /// <summary>In seconds. The first frames of a scene are ignored, because they are slow on any machine.</summary>
    private const double SettlingTime = 1.5;

    /// <summary>If the frame rate is capped below this, frames are ignored, because they would seem slow.</summary>
    private const int MinUsefulCap = 40;

    /// <summary>
    /// A better quality is tried after this many fast measurements in a row. The number is multiplied by <see cref="PatienceGrowth"/> each
    /// time the better quality turns out too slow.
    /// </summary>
    private const int FirstPatience = 8;
    private const int PatienceGrowth = 4;
    private static readonly string[] softwareNames =
        ["llvmpipe", "softpipe", "swrast", "swiftshader", "software", "gdi generic", "basic render"];

    /// <summary>The duration of each frame in the current measurement, in seconds.</summary>
    private readonly double[] frameTimes = new double[FramesPerMeasurement];
    private readonly QualityLevel best;
    private LoadedScene? scene;
    private int measuredFrames;

    /// <summary>In seconds.</summary>
    private double measuredTime, lastFrameAt, settledAt;

    /// <summary>The number of fast measurements in a row so far.</summary>
    private int fastMeasurements;

    /// <summary>The number of fast measurements in a row before a better quality is tried.</summary>
    private int patience = FirstPatience;

    /// <summary>
    /// The number of measurements left in the trial of a better quality. If one of them is too slow, the trial has failed, and
    /// <see cref="patience"/> grows.
    /// </summary>
    private int trialMeasurementsLeft;

    public QualityChooser(string renderer)
    {
        IsSoftware = Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));
        best = IsSoftware ? QualityLevel.Medium : QualityLevel.High;
    }

    public bool IsSoftware { get; }

    /// <summary>Call this once per frame. It adjusts the quality to the speed of the last frames.</summary>
    /// <param name="cameras">All cameras that draw in this frame.</param>
    /// <returns>The quality for this frame.</returns>
    public QualityLevel Update(List<Camera> cameras)
    {
        if (!Quality.IsAutomatic) return Quality.Level;

        // Ignore frames without a camera, as on menu pages. They draw no world, and follow each other slowly if nothing moves.
        if (cameras.Count > 0) Watch(Stopwatch.GetTimestamp() / (double)Stopwatch.Frequency, SceneManager.Active);

        // Many small views cost more than one large one.
        var hasManyViews = cameras.Count > 2;
        return IsSoftware && hasManyViews && Quality.Level == QualityLevel.High ? QualityLevel.Medium : Quality.Level;
    }

    /// <summary>Records the time since the last call, and adjusts the quality at the end of each measurement.</summary>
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
        if (now < settledAt || frameTime > HiddenFrame || App.Screen.FrameRateCap is > 0 and < MinUsefulCap) return;
        frameTimes[measuredFrames] = frameTime;
        measuredFrames++;
        measuredTime += frameTime;
        if (measuredFrames == FramesPerMeasurement || measuredTime > MaxMeasurementTime) EndMeasurement();
    }

    /// <summary>Starts a new measurement for a new scene, perhaps with a better quality.</summary>
    private void BeginScene(double now, LoadedScene currentScene)
    {
        if (scene == null) Quality.Choose(best);

        // Players don't notice a change between scenes, so a single fast measurement is enough to try a better quality. But after a failed
        // trial, which increases patience, it isn't.
        var hasTrialFailed = patience != FirstPatience;
        if (fastMeasurements > 0 && !hasTrialFailed) TryBetterQuality();
        scene = currentScene;
        settledAt = now + SettlingTime;
        BeginMeasurement();
    }

    private void BeginMeasurement()
    {
        measuredFrames = 0;
        measuredTime = 0;
    }

    /// <summary>Lowers the quality if the measured frames were slow, and raises it after enough fast measurements.</summary>
    private void EndMeasurement()
    {
        Array.Sort(frameTimes, 0, measuredFrames);
        var median = frameTimes[measuredFrames / 2];
        BeginMeasurement();

        var wasTrial = trialMeasurementsLeft > 0;
        trialMeasurementsLeft = Math.Max(trialMeasurementsLeft - 1, 0);
        fastMeasurements = median < FastFrame ? fastMeasurements + 1 : 0;
        if (fastMeasurements >= patience) TryBetterQuality();
        if (median <= SlowFrame || Quality.Level == QualityLevel.Low) return;

        Quality.Choose(Quality.Level - 1);
        if (wasTrial) patience *= PatienceGrowth;
        trialMeasurementsLeft = 0;
    }

    private void TryBetterQuality()
    {
        fastMeasurements = 0;
        if (Quality.Level >= best) return;
        Quality.Choose(Quality.Level + 1);
        trialMeasurementsLeft = FirstPatience;
    }
}
