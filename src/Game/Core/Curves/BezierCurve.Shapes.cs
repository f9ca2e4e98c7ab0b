namespace Rollendra.Game.Core;

public sealed partial class BezierCurve
{
    /// <summary>Length of the handles that make four curve points approximate a circle of radius 1.</summary>
    private const float CircleHandle = 0.5522848f;

    public static BezierCurve CreateCircleXy(float radius) => new(Circle(radius, Vector3.Up)) { close = true };

    public static BezierCurve CreateCircleXz(float radius) => new(Circle(radius, Vector3.Forward)) { close = true };

    /// <summary>A quarter circle from +x to +z.</summary>
    public static BezierCurve CreateQuadrantXz(float radius) => new(Circle(radius, Vector3.Forward)[..2]);

    public static BezierCurve CreateFirstQuadrantXz(float radius) => CreateQuadrantXz(radius);

    /// <summary>A quarter circle from +z to -x.</summary>
    public static BezierCurve CreateSecondQuadrantXz(float radius) => new(Circle(radius, Vector3.Forward)[1..3]);

    /// <summary>Returns the four points of a circle. The first point is on the +x axis, the second in the given direction.</summary>
    private static BezierPoint[] Circle(float radius, Vector3 up)
    {
        var right = Vector3.Right;
        var handle = radius * CircleHandle;
        return
        [
            new BezierPoint(right * radius, up * -handle, up * handle),
            new BezierPoint(up * radius, right * handle, right * -handle),
            new BezierPoint(right * -radius, up * handle, up * -handle),
            new BezierPoint(up * -radius, right * -handle, right * handle),
        ];
    }

    /// <summary>Returns a moved copy of the curve.</summary>
    public BezierCurve Offset(Vector3 offset) =>
        With(points.Select(point => point with { Position = point.Position + offset }));

    /// <summary>Returns the same curve in the opposite direction.</summary>
    public BezierCurve Reverse() =>
        With(points.AsEnumerable().Reverse().Select(point => point with { Handle1 = point.Handle2, Handle2 = point.Handle1 }));

    private BezierCurve With(IEnumerable<BezierPoint> newPoints)
    {
        var curve = new BezierCurve([.. newPoints]);
        if (_close) curve.close = true;
        return curve;
    }
}
