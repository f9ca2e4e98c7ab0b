namespace Rollendra.Game.Core;

public sealed partial class BezierCurve
{
    /// <summary>A point on the curve between two neighbouring points. A handle of length 0 doesn't bend the curve.</summary>
    public static Vector3 GetPoint(BezierPoint p1, BezierPoint p2, float t)
    {
        var leaving = p1.Handle2 != Vector3.Zero;
        var arriving = p2.Handle1 != Vector3.Zero;
        return (leaving, arriving) switch
        {
            (true, true) => GetCubicCurvePoint(p1.Position, p1.Position + p1.Handle2, p2.Position + p2.Handle1, p2.Position, t),
            (true, false) => GetQuadraticCurvePoint(p1.Position, p1.Position + p1.Handle2, p2.Position, t),
            (false, true) => GetQuadraticCurvePoint(p1.Position, p2.Position + p2.Handle1, p2.Position, t),
            _ => GetLinearPoint(p1.Position, p2.Position, t),
        };
    }

    /// <summary>Adds up the distances between points along the segment.</summary>
    public static float ApproximateLength(BezierPoint p1, BezierPoint p2, int resolution)
    {
        var sum = 0f;
        var last = p1.Position;
        for (var i = 0; i <= resolution; i++)
        {
            var next = GetPoint(p1, p2, (float)i / resolution);
            sum += (next - last).Length;
            last = next;
        }

        return sum;
    }

    public static Vector3 GetCubicCurvePoint(Vector3 p1, Vector3 p2, Vector3 p3, Vector3 p4, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return Cube(u) * p1 + 3 * u * u * t * p2 + 3 * u * t * t * p3 + Cube(t) * p4;
    }

    public static Vector3 GetQuadraticCurvePoint(Vector3 p1, Vector3 p2, Vector3 p3, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var u = 1 - t;
        return u * u * p1 + 2 * u * t * p2 + t * t * p3;
    }

    /// <summary>Doesn't clamp t: below 0 and above 1 the line continues beyond its ends.</summary>
    public static Vector3 GetLinearPoint(Vector3 p1, Vector3 p2, float t) => p1 + (p2 - p1) * t;

    /// <summary>A point on a single segment with up to 13 control points.</summary>
    public static Vector3 GetPoint(float t, Vector3[] points)
    {
        t = Math.Clamp(t, 0, 1);
        var degree = points.Length - 1;
        var sum = Vector3.Zero;
        for (var p = 0; p <= degree; p++)
        {
            var weight = MathF.Pow(t, degree - p) * BinomialCoefficient(p, degree) * MathF.Pow(1 - t, p);
            sum += points[degree - p] * weight;
        }

        return sum;
    }

    public static int BinomialCoefficient(int i, int n) => Factoral(n) / (Factoral(i) * Factoral(n - i));

    /// <summary>Throws above 12, because the result no longer fits into an int.</summary>
    public static int Factoral(int i) => Enumerable.Range(1, Math.Max(i, 0)).Aggregate(1, (product, factor) => checked(product * factor));

    /// <summary>Multiplies in double precision, and rounds to a float only at the end.</summary>
    private static float Cube(float value) => (float)((double)value * value * value);
}
