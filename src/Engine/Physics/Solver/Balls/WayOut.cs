using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the way out for a ball whose centre has got inside a solid.</summary>
internal static class WayOut
{
    /// <summary>
    /// The way out through the nearest side of a box that no neighbour covers, because a covered side would lead from block to block. If
    /// all sides are covered, the nearest one is taken.
    /// </summary>
    public static SurfacePoint Of(Solid solid, Vector3 half, Vector3 center, List<Solid> neighbours)
    {
        var local = solid.ToOwn(center);
        var nearest = default(SurfacePoint);
        var open = default(SurfacePoint);
        for (var side = 0; side < 6; side++)
        {
            var axis = side / 2;
            var sign = side % 2 == 0 ? 1 : -1;
            var normal = Vector3.Zero;
            normal[axis] = sign;
            var exit = NearestPoint.Inside(Vector3.Transform(normal, solid.Orientation), half[axis] - sign * local[axis]);

            if (nearest.Distance == 0 || exit.Distance > nearest.Distance) nearest = exit;
            if (open.Distance != 0 && exit.Distance <= open.Distance) continue;
            if (!IsCovered(solid, center + exit.Offset + exit.Normal * 0.01f, neighbours)) open = exit;
        }

        return open.Distance != 0 ? open : nearest;
    }

    private static bool IsCovered(Solid solid, Vector3 place, List<Solid> neighbours)
    {
        foreach (var other in neighbours)
        {
            if (other != solid && other.Form is BoxForm && other.Body == null &&
                NearestPoint.Find(new Piece(other), place, out var point) && point.Distance <= 0) return true;
        }

        return false;
    }

    /// <summary>
    /// Triangles are solid on one side only, so a ball whose centre is behind a triangle only has to return if it came through.
    /// </summary>
    public static bool Through(Solid solid, in MeshForm.Triangle triangle, Vector3 lastFree, Vector3 center, out SurfacePoint point)
    {
        var (from, to) = (solid.ToOwn(lastFree), solid.ToOwn(center));
        var before = Vector3.Dot(from - triangle.A, triangle.Normal);
        var depth = -Vector3.Dot(to - triangle.A, triangle.Normal);
        point = NearestPoint.Inside(Vector3.Transform(triangle.Normal, solid.Orientation), Math.Max(depth, 1e-6f));
        if (before <= 0 || depth < 0) return false;

        var crossing = Vector3.Lerp(from, to, before / (before + depth));
        return NearestPoint.Above(triangle.A - crossing, triangle.B - crossing, triangle.C - crossing, triangle.Normal);
    }
}
