namespace Rollendra.Game.Core;

public sealed partial class BezierCurve
{
    /// <summary>Returns a point of the segment between two neighbouring points. A handle of length 0 doesn't bend the curve.</summary>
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

    /// <summary>Measures the segment as a polyline of `resolution` lines.</summary>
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

    /// <summary>
    /// Returns a point of a single Bezier segment with up to 13 control points. With more, the factorials in the binomial coefficients
    /// don't fit into an int.
    /// </summary>
    public static Vector3 GetPoint(float t, Vector3[] points)
    {
        t = Math.Clamp(t, 0, 1);
        var degree = points.Length - 1;
        var sum = Vector3.Zero;
        for (var i = degree; i >= 0; i--)
        {
            var weight = MathF.Pow(t, i) * BinomialCoefficient(i, degree) * MathF.Pow(1 - t, degree - i);
            sum += points[i] * weight;
        }

        return sum;
    }

    public static int BinomialCoefficient(int i, int n) => Factoral(n) / (Factoral(i) * Factoral(n - i));

    /// <summary>Returns the factorial. Throws above 12, because the result doesn't fit into an int.</summary>
    public static int Factoral(int i) => Enumerable.Range(1, Math.Max(i, 0)).Aggregate(1, (product, factor) => checked(product * factor));

    /// <summary>Uses double precision. Rounding after each multiplication would slightly move the points of existing curves.</summary>
    private static float Cube(float value) => (float)((double)value * value * value);
}
