using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Directions in which light is looked for.</summary>
internal static class RayFans
{
    /// <summary>In radians. Points that follow each other around a middle at this angle spread evenly.</summary>
    private const float GoldenAngle = 2.39996f;

    /// <summary>How far the rays around the sun's direction lean away from it at most.</summary>
    private const float SunRadius = 0.06f;

    /// <summary>Directions that are spread evenly over the whole sphere.</summary>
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

    /// <summary>Directions that lie closely round one direction, as those to the points of the sun's disc do.</summary>
    public static Vector3[] Towards(Vector3 sun, int count)
    {
        // Two directions at right angles to the sun's and to each other.
        var notParallel = MathF.Abs(sun.X) < 0.9f ? Vector3.UnitX : Vector3.UnitZ;
        var across = Vector3.Normalize(Vector3.Cross(sun, notParallel));
        var other = Vector3.Cross(sun, across);
        var rays = new Vector3[count];
        for (var i = 0; i < rays.Length; i++)
        {
            var radius = MathF.Sqrt((i + 0.5f) / rays.Length) * SunRadius;
            rays[i] = sun + across * (radius * MathF.Cos(i * GoldenAngle)) + other * (radius * MathF.Sin(i * GoldenAngle));
        }

        return rays;
    }
}
