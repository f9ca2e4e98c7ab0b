using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Builds convex hulls incrementally: starts with a tetrahedron and extends it by one point at a time.</summary>
internal static class Hull
{
    /// <summary>If there are more points, only a sample is used. More would take too long and make no noticeable difference.</summary>
    private const int MaxPoints = 400;

    /// <summary>Points closer to a plane than this count as part of it. A fraction of the hull's size.</summary>
    private const float FlatTolerance = 1e-5f;

    /// <summary>A triangle of the hull.</summary>
    /// <param name="Height">Distance of the triangle's plane from the origin, along the normal.</param>
    private readonly record struct Side(int A, int B, int C, Vector3 Normal, float Height);

    /// <summary>Returns the triangles of the convex hull, facing outwards. Each has three consecutive corners in the array.</summary>
    public static Vector3[] FindTriangles(Vector3[] allPoints)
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
        if (FindTetrahedron(points, tolerance) is not { } tetrahedron)
        {
            // All points are in one plane. Add a shifted copy of them to give the hull some thickness.
            if (FindPlane(points) is not { } normal) return [];
            return FindTriangles([.. points, .. CopyBehind(points, normal, size)]);
        }

        var sides = MakeSides(points, tetrahedron);
        for (var i = 0; i < points.Length; i++)
            if (!tetrahedron.Contains(i)) AddPoint(points, sides, i, tolerance);
        return [.. sides.SelectMany(side => new[] { points[side.A], points[side.B], points[side.C] })];
    }

    /// <summary>Copies coplanar points and moves the copies back, just far enough that they no longer count as coplanar.</summary>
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

    /// <summary>Returns the indices of four points that aren't coplanar, or null if there are none.</summary>
    private static int[]? FindTetrahedron(Vector3[] points, float tolerance)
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

    private static List<Side> MakeSides(Vector3[] points, int[] tetrahedron)
    {
        var a = tetrahedron[0];
        var b = tetrahedron[1];
        var c = tetrahedron[2];
        var d = tetrahedron[3];

        // The first side has to face away from the fourth point.
        var firstSide = MakeSide(points, a, b, c);
        var facesInwards = Vector3.Dot(points[d], firstSide.Normal) > firstSide.Height;
        if (facesInwards) (b, c) = (c, b);
        return [MakeSide(points, a, b, c), MakeSide(points, a, c, d), MakeSide(points, c, b, d), MakeSide(points, b, a, d)];
    }

    private static Side MakeSide(Vector3[] points, int a, int b, int c)
    {
        var normal = Vector3.Normalize(Vector3.Cross(points[b] - points[a], points[c] - points[a]));
        return new Side(a, b, c, normal, Vector3.Dot(points[a], normal));
    }

    /// <summary>Extends the hull by a point: removes all sides that face the point, and connects the edge of the hole with it.</summary>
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

        // An edge between two removed sides occurs once in each direction. All other edges surround the hole.
        foreach (var (from, to) in edges)
        {
            var isOnHole = !edges.Contains((to, from));
            if (isOnHole) sides.Add(MakeSide(points, from, to, point));
        }
    }
}
