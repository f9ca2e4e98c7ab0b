namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>In radians. A spiral with this angle between its points covers a sphere evenly.</summary>
    private const float GoldenAngle = 2.3999631f;

    /// <summary>Returns points that are evenly distributed over the unit sphere, from the bottom to the top.</summary>
    public static Vector3[] PointsOnSphere(int count) => [.. Spiral(count, count)];

    /// <summary>Returns points that are evenly distributed over a cap of the unit sphere.</summary>
    /// <param name="angle">Angle in degrees between the centre and the edge of the cap.</param>
    /// <param name="direction">Direction from the centre of the sphere to that of the cap.</param>
    public static Vector3[] PointsOnSphereSegment(int count, float angle, Vector3 direction)
    {
        // A cap covers (1 - cos(angle)) / 2 of the sphere's surface. The cosine is calculated with Sin for compatibility: the results of
        // Cos are rounded differently.
        var cosine = MathF.Sin(float.DegreesToRadians(90 - angle));
        var fractionOfSphere = (1 - cosine) / 2;
        var bottomCap = Spiral(count, (int)(count / fractionOfSphere));

        // Flip the cap from the bottom to the top of the sphere, and rotate it from there to the direction.
        var rotation = Quaternion.FromToRotation(Vector3.Up, direction);
        return [.. bottomCap.Select(point => rotation * point.SetY(-point.y))];
    }

    /// <summary>Returns the first points, starting at the bottom, of a spiral with countOnWholeSphere points.</summary>
    private static IEnumerable<Vector3> Spiral(int count, int countOnWholeSphere)
    {
        var step = 2f / countOnWholeSphere;
        for (var i = 0; i < count; i++)
        {
            var y = i * step - 1 + step / 2;
            var radius = MathF.Sqrt(1 - y * y);
            var (sine, cosine) = MathF.SinCos(i * GoldenAngle);
            yield return new Vector3(cosine * radius, y, sine * radius);
        }
    }
}
