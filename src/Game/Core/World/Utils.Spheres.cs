namespace Rollendra.Game.Core;

public static partial class Utils
{
    private const float GoldenAngle = 2.3999631f;

    /// <summary>Points that are spread evenly over the unit sphere, in a spiral from the bottom up.</summary>
    public static Vector3[] PointsOnSphere(int count) => [.. Spiral(count, count)];

    /// <summary>Points that are spread evenly over the part of the unit sphere within an angle, in degrees, of the direction.</summary>
    public static Vector3[] PointsOnSphereSegment(int count, float angle, Vector3 direction)
    {
        var rotation = Quaternion.FromToRotation(Vector3.Up, direction);
        var fractionOfSphere = (1 - MathF.Sin(float.DegreesToRadians(90 - angle))) / 2;
        var pointsAtBottom = Spiral(count, (int)(count / fractionOfSphere));

        // Upside down, the points surround the upward direction. The rotation then brings them to the given one.
        return [.. pointsAtBottom.Select(point => rotation * point.SetY(-point.y))];
    }

    /// <summary>The first points, from the bottom up, of a spiral that has countOnWholeSphere points in all.</summary>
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
