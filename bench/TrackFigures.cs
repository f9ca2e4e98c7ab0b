using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;

namespace Rollendra.Bench;

/// <summary>What pieces of track cost, in milliseconds.</summary>
internal static class TrackFigures
{
    /// <summary>A gutter that no cache knows yet; the mean of many.</summary>
    public static double BuildSlide(int segments)
    {
        using var host = new HeadlessHost();
        var slide = MakeSlide(segments);
        return Measure(400, i => slide.Thickness = 1 + i * 0.01f);
    }

    /// <summary>What each of many equal pieces costs once the first of them stands.</summary>
    public static double BuildAgain(int segments)
    {
        using var host = new HeadlessHost();
        MakeSlide(segments);
        var others = Enumerable.Range(0, 300).Select(_ => MakeSlide(segments, isLoaded: false)).ToArray();
        return Measure(others.Length, i => others[i].OnLoaded());
    }

    /// <summary>Seconds for so many looks at a curve, half of them for its places and half for its height as a profile.</summary>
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

    /// <summary>The second run counts: the first one makes the machine learn its methods.</summary>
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
