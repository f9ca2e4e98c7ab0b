using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Tools.Galleries;

namespace Rollendra.Bench;

/// <summary>What it costs to draw a frame of 1280 x 720 at the lowest quality, without a screen.</summary>
internal static class DrawingFigures
{
    private const int WarmUpFrames = 20;
    private const int Frames = 60;

    /// <summary>The milliseconds until a frame is completely drawn, the managed bytes that it allocates, and its draw calls.</summary>
    public readonly record struct Frame(double Time, double Memory, double Calls);

    /// <param name="place">The name of a place in the gallery scene "Look Track"; "split" has four views.</param>
    public static Frame LookTrack(string place) => Measure(() => Tools.Galleries.LookTrack.Build(place, Palette.Blue));

    /// <summary>A field of blocks of different heights, with all of them in view.</summary>
    public static Frame Blocks(int count) => Measure(() =>
    {
        Light.MakeSun();
        for (var i = 0; i < count; i++)
        {
            var (x, z) = (i % 40 * 2, i / 40 * 2);
            var material = i % 2 == 0 ? Palette.Blue.Floor : Palette.Blue.Medium;
            SceneParts.Box(new Vector3(x, -1, z), new Vector3(x + 2, i * 7 % 4, z + 2), material);
        }

        SceneParts.Camera(new Vector3(75, 60, -20), new Vector3(40, 0, 25));
        LevelStage.Build();
    });

    private static Frame Measure(Action build)
    {
        using var host = new HeadlessHost();
        using var window = UnseenWindow.Open();
        using var painter = new WorldPainter(window.Gl);
        Quality.Level = QualityLevel.Low;
        SceneManager.Register("Measured", build);
        SceneManager.Load("Measured");
        for (var i = 0; i < WarmUpFrames; i++) Draw();

        var times = new double[Frames];
        var memory = GC.GetAllocatedBytesForCurrentThread();
        var calls = DrawCalls.Count;
        for (var i = 0; i < Frames; i++) times[i] = Draw();
        Array.Sort(times);
        return new Frame(
            times[Frames / 2],
            (GC.GetAllocatedBytesForCurrentThread() - memory) / (double)Frames,
            (DrawCalls.Count - calls) / (double)Frames);

        double Draw()
        {
            host.Step();
            var start = Stopwatch.GetTimestamp();
            painter.Draw();
            window.Gl.Finish();
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
    }
}
