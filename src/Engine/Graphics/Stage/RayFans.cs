using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Sets of ray directions for the light of a <see cref="LightVolume"/>.</summary>
internal static class RayFans
{
    /// <summary>In radians. Points on a spiral that are this angle apart are spread evenly (Fibonacci lattice).</summary>
    private const float GoldenAngle = 2.39996f;

    /// <summary>Radius of the sun's disc at a distance of 1. Larger than the real one, for softer shadows.</summary>
    private const float SunRadius = 0.06f;

    /// <summary>Returns directions that are spread evenly over the whole sphere.</summary>
    public static Vector3[] Around(int count)
    {
        var directions = new Vector3[count];
        for (var i = 0; i < count; i++)
        {
            var y = 1 - 2 * (i + 0.5f) / count;
            var radius = MathF.Sqrt(1 - y * y);
            directions[i] = new Vector3(radius * MathF.Cos(i * GoldenAngle), y, radius * MathF.Sin(i * GoldenAngle));
        }

        return directions;
    }

    /// <summary>Returns directions to points that are spread evenly over the sun's disc.</summary>
    /// <param name="sun">The direction to the middle of the disc.</param>
    public static Vector3[] Towards(Vector3 sun, int count)
    {
        // The disc's own axes, perpendicular to the sun's direction and to each other.
        var notParallel = MathF.Abs(sun.X) < 0.9f ? Vector3.UnitX : Vector3.UnitZ;
        var discX = Vector3.Normalize(Vector3.Cross(sun, notParallel));
        var discY = Vector3.Cross(sun, discX);
        var rays = new Vector3[count];
        for (var i = 0; i < rays.Length; i++)
        {
            // The points lie on a spiral. With the square root, each takes up the same area of the disc.
            var radius = MathF.Sqrt((i + 0.5f) / rays.Length) * SunRadius;
            rays[i] = sun + discX * (radius * MathF.Cos(i * GoldenAngle)) + discY * (radius * MathF.Sin(i * GoldenAngle));
        }

        return rays;
    }
}
