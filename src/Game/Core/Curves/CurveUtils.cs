namespace Rollendra.Game.Core;

/// <summary>Provides the default path of saws, cones and blades, and methods to scale and move it.</summary>
public static class CurveUtils
{
    /// <summary>Length of the handles that make the path approximately a circle.</summary>
    private const float Handle = 0.28f;

    /// <summary>A horizontal circle of diameter 1 that starts and ends at the origin.</summary>
    public static BezierPoint[] CircleXZ =>
    [
        new BezierPoint(Vector3.Zero, Vector3.Zero, Vector3.Forward * Handle),
        new BezierPoint(new Vector3(0.5f, 0, 0.5f), Vector3.Left * Handle, Vector3.Right * Handle),
        new BezierPoint(new Vector3(1, 0, 0), Vector3.Forward * Handle, Vector3.Back * Handle),
        new BezierPoint(new Vector3(0.5f, 0, -0.5f), Vector3.Right * Handle, Vector3.Left * Handle),
        new BezierPoint(Vector3.Zero, Vector3.Back * Handle, Vector3.Zero),
    ];

    public static BezierPoint[] Scale(BezierPoint[] points, float scale) => Array.ConvertAll(points, point => point * scale);

    /// <summary>Resets the roll and the handle type to their defaults.</summary>
    public static BezierPoint[] Move(BezierPoint[] points, Vector3 move) =>
        Array.ConvertAll(points, point => new BezierPoint(point.Position + move, point.Handle1, point.Handle2));

    public static BezierCurve ToCurve(BezierPoint[] points, bool closed) => new(points) { close = closed };
}
