using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the way out for a ball whose centre has got inside a solid.</summary>
internal static class OverlapExit
{
    /// <summary>
    /// The way out through the nearest side of a box that no neighbour covers, because a covered side would lead from block to block. If
    /// all sides are covered, the nearest one is taken.
    /// </summary>
    public static SurfacePoint OfBox(Solid solid, Vector3 halfSize, Vector3 center, List<Solid> neighbours)
    {
        var local = solid.ToLocal(center);
        SurfacePoint? nearest = null;
        SurfacePoint? nearestOpen = null;
        for (var side = 0; side < 6; side++)
        {
            // Each axis has two sides, the positive one first.
            var axis = side / 2;
            var sign = side % 2 == 0 ? 1 : -1;
            var normal = Vector3.Zero;
            normal[axis] = sign;
            var exit = NearestPoint.ExitThrough(Vector3.Transform(normal, solid.Orientation), halfSize[axis] - sign * local[axis]);

            // Inside, distances are negative, so the nearest side has the greatest.
            if (nearest == null || exit.Distance > nearest.Value.Distance) nearest = exit;
            if (nearestOpen != null && exit.Distance <= nearestOpen.Value.Distance) continue;
            var justOutside = center + exit.Offset + exit.Normal * 0.01f;
            if (!IsCovered(solid, justOutside, neighbours)) nearestOpen = exit;
        }

        return nearestOpen ?? nearest!.Value;
    }

    /// <summary>Whether a position lies in another block.</summary>
    private static bool IsCovered(Solid solid, Vector3 position, List<Solid> neighbours)
    {
        foreach (var other in neighbours)
        {
            var isOtherBlock = other != solid && other.Shape is BoxShape && other.Body == null;
            if (isOtherBlock && NearestPoint.Find(new Piece(other), position, out var point) && point.Distance <= 0) return true;
        }

        return false;
    }

    /// <summary>
    /// The way back through a triangle that a ball's centre has passed. Triangles are solid on one side only, so this returns false if the
    /// ball didn't come through.
    /// </summary>
    public static bool BackThrough(Solid solid, in MeshShape.Triangle triangle, Vector3 lastFree, Vector3 center, out SurfacePoint point)
    {
        var (lastLocal, local) = (solid.ToLocal(lastFree), solid.ToLocal(center));
        var lastHeight = Vector3.Dot(lastLocal - triangle.A, triangle.Normal);
        var depth = -Vector3.Dot(local - triangle.A, triangle.Normal);
        point = NearestPoint.ExitThrough(Vector3.Transform(triangle.Normal, solid.Orientation), Math.Max(depth, 1e-6f));
        if (lastHeight <= 0 || depth < 0) return false;

        var crossing = Vector3.Lerp(lastLocal, local, lastHeight / (lastHeight + depth));
        return NearestPoint.IsAbove(triangle.A - crossing, triangle.B - crossing, triangle.C - crossing, triangle.Normal);
    }
}
