using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the nearest point of a solid, exactly for boxes, triangles and balls.</summary>
internal static class NearestPoint
{
    /// <summary>Returns false if the centre is behind the triangle or inside a convex hull.</summary>
    public static bool Find(in Piece piece, Vector3 center, out SurfacePoint point)
    {
        // All arithmetic happens relative to the centre or the solid: far from the origin world coordinates are too coarse.
        var solid = piece.Solid;
        var offset = center - solid.Position;
        switch (solid.Form)
        {
            case BoxForm box:
                OnBox(box.Half, solid.Orientation, offset, out point);
                return true;
            case MeshForm mesh:
                return OnTriangle(mesh[piece.Triangle], solid.Orientation, offset, out point);
            case BallForm ball:
                OnSphere(ball.Radius, offset, out point);
                return true;
            default:
                return OnConvex(solid, offset, out point);
        }
    }

    private static void OnBox(Vector3 half, Quaternion turn, Vector3 offset, out SurfacePoint point)
    {
        var center = Vector3.Transform(offset, Quaternion.Conjugate(turn));
        var nearest = Vector3.Clamp(center, -half, half);
        var away = center - nearest;
        var distance = away.Length();

        if (distance > 1e-6f)
        {
            var sides = (away.X != 0 ? 1 : 0) + (away.Y != 0 ? 1 : 0) + (away.Z != 0 ? 1 : 0);
            point = new SurfacePoint(Vector3.Transform(-away, turn), Vector3.Transform(away / distance, turn), distance, sides == 1);
            return;
        }

        var depth = half - Vector3.Abs(center);
        var normal = depth.Y <= depth.X && depth.Y <= depth.Z ? new Vector3(0, Side(center.Y), 0)
            : depth.X <= depth.Z ? new Vector3(Side(center.X), 0, 0)
            : new Vector3(0, 0, Side(center.Z));
        point = Inside(Vector3.Transform(normal, turn), Math.Min(depth.X, Math.Min(depth.Y, depth.Z)));
    }

    private static float Side(float value) => value < 0 ? -1 : 1;

    /// <summary>The way out of a solid through the side whose normal is <paramref name="normal"/>.</summary>
    public static SurfacePoint Inside(Vector3 normal, float depth) => new(normal * depth, normal, -depth, true);

    private static void OnSphere(float radius, Vector3 offset, out SurfacePoint point)
    {
        var length = offset.Length();
        var normal = length > 1e-4f ? offset / length : Vector3.UnitY;
        point = new SurfacePoint(normal * (radius - length), normal, length - radius, true);
    }

    private static bool OnTriangle(in MeshForm.Triangle triangle, Quaternion turn, Vector3 offset, out SurfacePoint point)
    {
        var center = Vector3.Transform(offset, Quaternion.Conjugate(turn));
        var normal = triangle.Normal;
        var a = triangle.A - center;
        var height = -Vector3.Dot(a, normal);
        if (height <= 0)
        {
            point = default;
            return false;
        }

        var b = triangle.B - center;
        var c = triangle.C - center;
        if (Above(a, b, c, normal))
        {
            var up = Vector3.Transform(normal, turn);
            point = new SurfacePoint(up * -height, up, height, true);
            return true;
        }

        var nearest = Nearer(Nearer(OnEdge(a, b), OnEdge(b, c)), OnEdge(c, a));
        var distance = nearest.Length();
        if (distance == 0)
        {
            point = default;
            return false;
        }

        point = new SurfacePoint(Vector3.Transform(nearest, turn), Vector3.Transform(nearest / -distance, turn), distance, false);
        return true;
    }

    /// <summary>
    /// Whether the origin, projected onto the triangle's plane, lies inside the triangle, or outside by at most the fraction
    /// <paramref name="beside"/> of a side's length.
    /// </summary>
    public static bool Above(Vector3 a, Vector3 b, Vector3 c, Vector3 normal, float beside = 0) =>
        Inside(a, b, normal, beside) && Inside(b, c, normal, beside) && Inside(c, a, normal, beside);

    private static bool Inside(Vector3 from, Vector3 to, Vector3 normal, float beside) =>
        Vector3.Dot(Vector3.Cross(to - from, -from), normal) >= -beside * (to - from).LengthSquared();

    private static Vector3 OnEdge(Vector3 from, Vector3 to)
    {
        // For a centre that is far away, rounding can make both ends the same.
        var edge = to - from;
        return edge == Vector3.Zero ? from : from + edge * Math.Clamp(-Vector3.Dot(from, edge) / edge.LengthSquared(), 0, 1);
    }

    private static Vector3 Nearer(Vector3 a, Vector3 b) => a.LengthSquared() <= b.LengthSquared() ? a : b;

    private static bool OnConvex(Solid solid, Vector3 offset, out SurfacePoint point)
    {
        var apart = NarrowPhase.Distance(SupportPrimitives.CreatePoint(), solid.Form, JQuaternion.Identity, solid.Orientation,
            offset, JVector.Zero, out _, out var nearest, out _, out var distance);
        if (!apart || distance < 1e-6f)
        {
            point = default;
            return false;
        }

        var way = (Vector3)nearest - offset;
        point = new SurfacePoint(way, way / -distance, distance, false);
        return true;
    }
}
