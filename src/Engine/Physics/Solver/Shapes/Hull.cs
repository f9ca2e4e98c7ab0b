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
    private const int MaxPoints = 400;

    /// <summary>As a fraction of the hull's size: points closer to a side than this count as part of the side.</summary>
    private const float FlatTolerance = 1e-5f;

    private readonly record struct Side(int A, int B, int C, Vector3 Normal, float Height);

    /// <summary>The triangles of the convex body that wraps these points.</summary>
    /// <returns>Three corners for each triangle.</returns>
    public static Vector3[] Sides(Vector3[] allPoints)
    {
        var points = allPoints.Distinct().ToArray();
        if (points.Length > MaxPoints)
        {
            var sample = ShapeHelper.SampleHull(Array.ConvertAll(points, point => (JVector)point).AsSpan(), subdivisions: 4);
            points = sample.Select(point => (Vector3)point).Distinct().ToArray();
        }

        if (points.Length < 3) return [];

        var size = points.Max(point => Vector3.Distance(point, points[0]));
        var tolerance = size * FlatTolerance;
        if (FindFirstFour(points, tolerance) is not { } firstFour)
        {
            if (FindPlane(points) is not { } normal) return [];
            return Sides([.. points, .. CopyBehind(points, normal, size)]);
        }

        var sides = MakeTetrahedron(points, firstFour);
        for (var i = 0; i < points.Length; i++)
            if (!firstFour.Contains(i)) AddPoint(points, sides, i, tolerance);
        return [.. sides.SelectMany(side => new[] { points[side.A], points[side.B], points[side.C] })];
    }

    /// <summary>Returns a copy of coplanar points, moved back just far enough that both together no longer count as coplanar.</summary>
    private static Vector3[] CopyBehind(Vector3[] points, Vector3 normal, float size)
    {
        var thickness = MathF.Max(20 * CollisionShape.MinThickness, size * (4 * FlatTolerance));
        return Array.ConvertAll(points, point => point - normal * thickness);
    }

    /// <summary>Returns the normal of a plane through three of the points, or null if all points are on a line.</summary>
    private static Vector3? FindPlane(Vector3[] points)
    {
        var second = IndexOfFarthest(points, point => Vector3.DistanceSquared(point, points[0]));
        var along = points[second] - points[0];
        var third = IndexOfFarthest(points, point => Vector3.Cross(point - points[0], along).LengthSquared());
        var normal = Vector3.Cross(along, points[third] - points[0]);
        return normal.LengthSquared() > 1e-16f ? Vector3.Normalize(normal) : null;
    }

    /// <summary>Four points that aren't coplanar, or null if there are none.</summary>
    private static int[]? FindFirstFour(Vector3[] points, float tolerance)
    {
        if (FindPlane(points) is not { } normal) return null;
        var second = IndexOfFarthest(points, point => Vector3.DistanceSquared(point, points[0]));
        var third = IndexOfFarthest(points, point => Vector3.Cross(point - points[0], points[second] - points[0]).LengthSquared());
        var fourth = IndexOfFarthest(points, point => MathF.Abs(Vector3.Dot(point - points[0], normal)));
        return MathF.Abs(Vector3.Dot(points[fourth] - points[0], normal)) > tolerance ? [0, second, third, fourth] : null;
    }

    private static int IndexOfFarthest(Vector3[] points, Func<Vector3, float> distance)
    {
        var best = 0;
        for (var i = 1; i < points.Length; i++)
            if (distance(points[i]) > distance(points[best])) best = i;
        return best;
    }

    /// <summary>The four sides of the first body, which the other points then enlarge.</summary>
    private static List<Side> MakeTetrahedron(Vector3[] points, int[] firstFour)
    {
        var a = firstFour[0];
        var b = firstFour[1];
        var c = firstFour[2];
        var d = firstFour[3];

        // The first side has to face away from the fourth point.
        var ground = MakeSide(points, a, b, c);
        var facesFourth = Vector3.Dot(points[d], ground.Normal) > ground.Height;
        if (facesFourth) (b, c) = (c, b);
        return [MakeSide(points, a, b, c), MakeSide(points, a, c, d), MakeSide(points, c, b, d), MakeSide(points, b, a, d)];
    }

    private static Side MakeSide(Vector3[] points, int a, int b, int c)
    {
        var normal = Vector3.Normalize(Vector3.Cross(points[b] - points[a], points[c] - points[a]));
        return new Side(a, b, c, normal, Vector3.Dot(points[a], normal));
    }

    /// <summary>Replaces the sides that a point lies in front of by new ones that lead to it.</summary>
    private static void AddPoint(Vector3[] points, List<Side> sides, int point, float tolerance)
    {
        bool IsInFrontOf(Side side) => Vector3.Dot(points[point], side.Normal) > side.Height + tolerance;

        var edges = new HashSet<(int, int)>();
        foreach (var side in sides)
        {
            if (!IsInFrontOf(side)) continue;
            edges.Add((side.A, side.B));
            edges.Add((side.B, side.C));
            edges.Add((side.C, side.A));
        }

        sides.RemoveAll(IsInFrontOf);

        // Two removed sides share an edge in opposite directions. The other edges surround the hole, which the new sides close.
        foreach (var (from, to) in edges)
            if (!edges.Contains((to, from))) sides.Add(MakeSide(points, from, to, point));
    }
}
