using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Leads a ball out whose centre has got inside a solid.</summary>
internal static class WayOut
{
    /// <summary>The nearest side of a box that opens into the air. A side that a neighbour covers would lead from block to block.</summary>
    public static SurfacePoint Of(BoxShape box, Vector3 centre, List<IDynamicTreeProxy> neighbours)
    {
        ref var body = ref box.RigidBody.Data;
        Vector3 half = box.Size * 0.5f;
        var local = Vector3.Transform(centre - (Vector3)body.Position, Quaternion.Conjugate(body.Orientation));

        var nearest = default(SurfacePoint);
        var open = default(SurfacePoint);
        for (var side = 0; side < 6; side++)
        {
            var axis = side / 2;
            var sign = side % 2 == 0 ? 1 : -1;
            var normal = Vector3.Zero;
            normal[axis] = sign;
            var exit = NearestPoint.Inside(Vector3.Transform(normal, body.Orientation), half[axis] - sign * local[axis]);

            if (nearest.Distance == 0 || exit.Distance > nearest.Distance) nearest = exit;
            if (open.Distance != 0 && exit.Distance <= open.Distance) continue;
            if (!IsCovered(box, centre + exit.Offset + exit.Normal * 0.01f, neighbours)) open = exit;
        }

        return open.Distance != 0 ? open : nearest;
    }

    private static bool IsCovered(BoxShape box, Vector3 place, List<IDynamicTreeProxy> neighbours)
    {
        foreach (var proxy in neighbours)
        {
            if (proxy is BoxShape other && other != box && other.RigidBody.Tag is Ground &&
                NearestPoint.Find(other, place, out var point) && point.Distance <= 0) return true;
        }

        return false;
    }

    /// <summary>Triangles are solid on one side only, so a centre behind one has to return only if it came through.</summary>
    public static bool Through(TriangleShape triangle, Vector3 lastFree, Vector3 centre, out SurfacePoint point)
    {
        triangle.GetWorldVertices(out var a, out var b, out var c);
        var normal = Vector3.Normalize(Vector3.Cross((Vector3)b - a, (Vector3)c - a));
        var before = Vector3.Dot(lastFree - (Vector3)a, normal);
        var depth = -Vector3.Dot(centre - (Vector3)a, normal);
        point = NearestPoint.Inside(normal, Math.Max(depth, 1e-6f));
        if (before <= 0 || depth < 0) return false;

        var crossing = Vector3.Lerp(lastFree, centre, before / (before + depth));
        return NearestPoint.Above((Vector3)a - crossing, (Vector3)b - crossing, (Vector3)c - crossing, normal);
    }
}
