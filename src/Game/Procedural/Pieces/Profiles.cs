namespace Rollendra.Game.Procedural;

/// <summary>The default curves of pieces, read as a height (y) over a width (x).</summary>
internal static class Profiles
{
    private const float Handle = 0.28f;

    /// <summary>The number of samples per curve segment when searching for the point at a given x.</summary>
    private const int SearchSteps = 30;

    /// <summary>0 at both ends and 0.5 in the middle.</summary>
    public static BezierCurve Bump(float start = -0.5f) => new(
    [
        new BezierPoint(new Vector3(start, 0, 0), default, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 0.5f, 0.5f, 0), Vector3.Left * Handle, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 1, 0, 0), Vector3.Left * Handle),
    ]);

    /// <summary>A gutter: 0.5 at both ends and 0 in the middle.</summary>
    public static BezierCurve Hollow(float start = 0) => new(
    [
        new BezierPoint(new Vector3(start, 0.5f, 0), default, Vector3.Down * Handle),
        new BezierPoint(new Vector3(start + 0.5f, 0, 0), Vector3.Left * Handle, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 1, 0.5f, 0), Vector3.Down * Handle),
    ]);

    public static BezierCurve Line(float height) =>
        new([new BezierPoint(new Vector3(0, height, 0)), new BezierPoint(new Vector3(1, height, 0))]);

    /// <summary>
    /// Returns the curve's height (y) at a fraction of its width (x), from 0 to 1. The height is relative to the curve's size, too. If the
    /// curve has no point with that x, returns its height at the same fraction of its length instead.
    /// </summary>
    public static float HeightAt(this BezierCurve curve, float fraction)
    {
        if (curve.pointCount < 2) return curve.PointAt(0).y;
        return curve.TryEvaluate(fraction, SearchSteps) ?? curve.PointAt(fraction).y;
    }

    /// <summary>Like <see cref="HeightAt"/>, but caches the heights, because a grid asks for the same ones in every row.</summary>
    public static Func<float, float> CachedHeights(this BezierCurve curve)
    {
        var cache = new Dictionary<float, float>();
        return fraction =>
        {
            if (!cache.TryGetValue(fraction, out var height)) cache[fraction] = height = curve.HeightAt(fraction);
            return height;
        };
    }

    /// <summary>Returns the point at a fraction of the curve's length, divided by the size of the curve's bounding box.</summary>
    public static Vector2 PointAt(this BezierCurve curve, float fraction) =>
        curve.pointCount > 0 ? curve.GetPointAt(fraction, true) : Vector2.Zero;
}
