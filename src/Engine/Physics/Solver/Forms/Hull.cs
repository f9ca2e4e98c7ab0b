using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the triangles of the convex hull of some points, facing outwards.</summary>
internal static class Hull
{
    /// <summary>
    /// More points than this are thinned out: nobody notices when rolling over the hull, and building it would take long.
    /// </summary>
    private const int MostPoints = 400;

    /// <summary>As a fraction of the hull's size: points closer to a side than this count as part of the side.</summary>
    private const float Flat = 1e-5f;

    private readonly record struct Side(int A, int B, int C, Vector3 Normal, float Height);

    public static Vector3[] Sides(Vector3[] all)
    {
        var points = all.Distinct().ToArray();
        if (points.Length > MostPoints)
            points = ShapeHelper.SampleHull(Array.ConvertAll(points, point => (JVector)point).AsSpan(), 4)
                .Select(point => (Vector3)point).Distinct().ToArray();
        if (points.Length < 3) return [];

        var size = points.Max(point => Vector3.Distance(point, points[0]));
        if (FirstFour(points, size * Flat) is not { } start)
            return FirstThree(points) is { } flat ? Sides([.. points, .. Thicken(points, flat, size)]) : [];

        var sides = Begin(points, start);
        for (var i = 0; i < points.Length; i++)
            if (!start.Contains(i)) Add(points, sides, i, size * Flat);
        return [.. sides.SelectMany(side => new[] { points[side.A], points[side.B], points[side.C] })];
    }

    /// <summary>Returns a copy of coplanar points, moved back a little. Together with the originals, they have a volume.</summary>
    private static Vector3[] Thicken(Vector3[] points, Vector3 normal, float size)
    {
        var thickness = MathF.Max(20 * Form.Thinnest, size * (4 * Flat));
        return Array.ConvertAll(points, point => point - normal * thickness);
    }

    private static Vector3? FirstThree(Vector3[] points)
    {
        var second = Farthest(points, point => Vector3.DistanceSquared(point, points[0]));
        var along = points[second] - points[0];
        var third = Farthest(points, point => Vector3.Cross(point - points[0], along).LengthSquared());
        var normal = Vector3.Cross(along, points[third] - points[0]);
        return normal.LengthSquared() > 1e-16f ? Vector3.Normalize(normal) : null;
    }

    /// <summary>Four points that aren't coplanar, or null if there are none.</summary>
    private static int[]? FirstFour(Vector3[] points, float flat)
    {
        if (FirstThree(points) is not { } normal) return null;
        var second = Farthest(points, point => Vector3.DistanceSquared(point, points[0]));
        var third = Farthest(points, point => Vector3.Cross(point - points[0], points[second] - points[0]).LengthSquared());
        var fourth = Farthest(points, point => MathF.Abs(Vector3.Dot(point - points[0], normal)));
        return MathF.Abs(Vector3.Dot(points[fourth] - points[0], normal)) > flat ? [0, second, third, fourth] : null;
    }

    private static int Farthest(Vector3[] points, Func<Vector3, float> distance)
    {
        var best = 0;
        for (var i = 1; i < points.Length; i++)
            if (distance(points[i]) > distance(points[best])) best = i;
        return best;
    }

    private static List<Side> Begin(Vector3[] points, int[] start)
    {
        var a = start[0];
        var b = start[1];
        var c = start[2];
        var d = start[3];
        if (Make(points, a, b, c) is var ground && Vector3.Dot(points[d], ground.Normal) > ground.Height) (b, c) = (c, b);
        return [Make(points, a, b, c), Make(points, a, c, d), Make(points, c, b, d), Make(points, b, a, d)];
    }

    private static Side Make(Vector3[] points, int a, int b, int c)
    {
        var normal = Vector3.Normalize(Vector3.Cross(points[b] - points[a], points[c] - points[a]));
        return new Side(a, b, c, normal, Vector3.Dot(points[a], normal));
    }

    /// <summary>Replaces the sides that a point lies in front of by new ones that lead to it.</summary>
    private static void Add(Vector3[] points, List<Side> sides, int point, float flat)
    {
        var edges = new HashSet<(int, int)>();
        sides.RemoveAll(side =>
        {
            if (!(Vector3.Dot(points[point], side.Normal) > side.Height + flat)) return false;
            edges.Add((side.A, side.B));
            edges.Add((side.B, side.C));
            edges.Add((side.C, side.A));
            return true;
        });
        foreach (var (from, to) in edges)
            if (!edges.Contains((to, from))) sides.Add(Make(points, from, to, point));
    }
}
