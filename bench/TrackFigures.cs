using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;

namespace Rollendra.Bench;

/// <summary>What pieces of track cost, in milliseconds unless stated otherwise.</summary>
internal static class TrackFigures
{
    /// <summary>The mean time to build a slide whose mesh isn't cached yet.</summary>
    public static double BuildSlide(int segments)
    {
        using var host = new HeadlessHost();
        var slide = MakeSlide(segments);
        return Measure(400, i => slide.Thickness = 1 + i * 0.01f);
    }

    /// <summary>The mean time to build a slide whose mesh is cached, because an equal slide exists already.</summary>
    public static double BuildAgain(int segments)
    {
        using var host = new HeadlessHost();
        MakeSlide(segments);
        var others = Enumerable.Range(0, 300).Select(_ => MakeSlide(segments, isLoaded: false)).ToArray();
        return Measure(others.Length, i => others[i].OnLoaded());
    }

    /// <summary>
    /// The seconds for that many evaluations of a curve. Half of them ask for a point on the curve, half for its height as a profile.
    /// </summary>
    public static double EvaluateCurve(int count)
    {
        var curve = new BezierCurve(
            [new(default, default, new(1, 0, 0)), new(new(2, 1, 0), new(-1, 0, 0), new(1, 0, 0)), new(new(4, 0, 0), new(-1, 0, 0))]);
        return Measure(count, i =>
        {
            var part = (float)i / count;
            if (i % 2 == 0) curve.GetPointAt(part, normalize: false);
            else curve.Evaluate(part, 20);
        }) * count / 1000;
    }

    private static ProceduralEasySlide MakeSlide(int segments, bool isLoaded = true)
    {
        var made = new SceneObject("Slide");
        made.AddComponent<MeshFilter>();
        made.AddComponent<MeshCollider>();
        var slide = made.AddComponent<ProceduralEasySlide>();
        slide.Segments = new Vector2(segments, 12);
        slide.RenderSides.selectedOptions = [.. slide.RenderSides.options];
        if (isLoaded) slide.OnLoaded();
        return slide;
    }

    /// <summary>Only the second half of the calls counts, because the runtime still compiles methods during the first half.</summary>
    private static double Measure(int count, Action<int> build)
    {
        var time = 0.0;
        for (var i = 0; i < count; i++)
        {
            if (i == count / 2) time = Stopwatch.GetTimestamp();
            build(i);
        }

        return (Stopwatch.GetTimestamp() - time) * 1000 / Stopwatch.Frequency / (count - count / 2);
    }
}
