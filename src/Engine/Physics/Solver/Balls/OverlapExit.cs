using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the way out for a ball whose centre is inside a solid.</summary>
internal static class OverlapExit
{
    /// <summary>
    /// Returns the nearest side of a box that isn't covered by another block. A covered side would only lead into that block. If all sides
    /// are covered, returns the nearest one.
    /// </summary>
    public static SurfacePoint OfBox(Solid solid, Vector3 halfSize, Vector3 center, List<Solid> neighbours)
    {
        var localCenter = solid.ToLocal(center);
        SurfacePoint? nearest = null;
        SurfacePoint? nearestOpen = null;
        for (var side = 0; side < 6; side++)
        {
            // Each axis has two sides, the positive one first.
            var axis = side / 2;
            var sign = side % 2 == 0 ? 1 : -1;
            var normal = Vector3.Zero;
            normal[axis] = sign;
            var depth = halfSize[axis] - sign * localCenter[axis];
            var exit = NearestPoint.ExitThrough(Vector3.Transform(normal, solid.Orientation), depth);
            var justOutside = center + exit.Offset + exit.Normal * 0.01f;
            if (IsNearer(exit, nearest)) nearest = exit;
            if (IsNearer(exit, nearestOpen) && !IsInsideNeighbour(solid, justOutside, neighbours)) nearestOpen = exit;
        }

        return nearestOpen ?? nearest!.Value;
    }

    /// <summary>Distances are negative for a centre inside the solid, so the greater one is nearer to the surface.</summary>
    private static bool IsNearer(in SurfacePoint exit, SurfacePoint? other) => other == null || exit.Distance > other.Value.Distance;

    private static bool IsInsideNeighbour(Solid solid, Vector3 position, List<Solid> neighbours)
    {
        foreach (var other in neighbours)
        {
            var isOtherBlock = other != solid && other.Shape is BoxShape && other.Body == null;
            if (isOtherBlock && NearestPoint.Find(new Piece(other), position, out var point) && point.Distance <= 0) return true;
        }

        return false;
    }

    /// <summary>
    /// Finds the way back through a triangle that the ball's centre has crossed since it was last free. Returns false if it hasn't crossed
    /// this triangle: being behind a triangle doesn't mean being inside, because triangles have no thickness.
    /// </summary>
    public static bool BackThrough(Solid solid, in MeshShape.Triangle triangle, Vector3 lastFree, Vector3 center, out SurfacePoint point)
    {
        point = default;
        var (localLastFree, localCenter) = (solid.ToLocal(lastFree), solid.ToLocal(center));
        var heightBefore = Vector3.Dot(localLastFree - triangle.A, triangle.Normal);
        var depth = -Vector3.Dot(localCenter - triangle.A, triangle.Normal);
        if (heightBefore <= 0 || depth < 0) return false;

        // The centre has crossed the triangle's plane. Check whether it did so inside the triangle.
        var crossing = Vector3.Lerp(localLastFree, localCenter, heightBefore / (heightBefore + depth));
        if (!NearestPoint.ProjectsInto(triangle.A - crossing, triangle.B - crossing, triangle.C - crossing, triangle.Normal)) return false;

        // Even exactly on the triangle, the centre counts as inside, so its distance has to be negative.
        point = NearestPoint.ExitThrough(Vector3.Transform(triangle.Normal, solid.Orientation), Math.Max(depth, 1e-6f));
        return true;
    }
}
