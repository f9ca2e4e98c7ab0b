namespace Rollendra.Game.Procedural;

/// <summary>Curves that pieces begin with, read as a height (y) over a width (x).</summary>
internal static class Profiles
{
    private const float Handle = 0.28f;

    /// <summary>Nothing at both ends and a half in the middle.</summary>
    public static BezierCurve Bump(float start = -0.5f) => new(
    [
        new BezierPoint(new Vector3(start, 0, 0), default, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 0.5f, 0.5f, 0), Vector3.Left * Handle, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 1, 0, 0), Vector3.Left * Handle),
    ]);

    /// <summary>A gutter: a half high at both ends, nothing in the middle.</summary>
    public static BezierCurve Hollow(float start = 0) => new(
    [
        new BezierPoint(new Vector3(start, 0.5f, 0), default, Vector3.Down * Handle),
        new BezierPoint(new Vector3(start + 0.5f, 0, 0), Vector3.Left * Handle, Vector3.Right * Handle),
        new BezierPoint(new Vector3(start + 1, 0.5f, 0), Vector3.Down * Handle),
    ]);

    public static BezierCurve Line(float height) =>
        new([new BezierPoint(new Vector3(0, height, 0)), new BezierPoint(new Vector3(1, height, 0))]);

    /// <summary>The height above a part of the width, both from 0 to 1. Authors may draw curves that can't be read that way.</summary>
    public static float HeightAt(this BezierCurve curve, float part)
    {
        if (curve.pointCount < 2) return curve.PointAt(0).y;
        return curve.TryEvaluate(part, 30) ?? curve.PointAt(part).y;
    }

    /// <summary>The same for a grid, which asks for each height once in every row.</summary>
    public static Func<float, float> Heights(this BezierCurve curve)
    {
        var known = new Dictionary<float, float>();
        return part => known.TryGetValue(part, out var height) ? height : known[part] = curve.HeightAt(part);
    }

    /// <summary>The point after a part of the length, in parts of the curve's size.</summary>
    public static Vector2 PointAt(this BezierCurve curve, float part) => curve.pointCount > 0 ? curve.GetPointAt(part, true) : Vector2.Zero;
}
