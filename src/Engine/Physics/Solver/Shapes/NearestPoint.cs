using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the nearest point of a solid, exactly for boxes, triangles and balls.</summary>
internal static class NearestPoint
{
    /// <summary>
    /// Finds the point of a surface that is nearest to a ball's centre. Returns false if the centre is behind the triangle or inside a
    /// convex hull.
    /// </summary>
    public static bool Find(in Piece piece, Vector3 center, out SurfacePoint point)
    {
        // All arithmetic happens relative to the centre or the solid: far from the origin world coordinates are too coarse.
        var solid = piece.Solid;
        var offset = center - solid.Position;
        switch (solid.Shape)
        {
            case BoxShape box:
                OnBox(box.Half, solid.Orientation, offset, out point);
                return true;
            case MeshShape mesh:
                return OnTriangle(mesh[piece.Triangle], solid.Orientation, offset, out point);
            case BallShape ball:
                OnSphere(ball.Radius, offset, out point);
                return true;
            default:
                return OnConvex(solid, offset, out point);
        }
    }

    /// <summary>The point of a box's surface that is nearest to a centre.</summary>
    private static void OnBox(Vector3 halfSize, Quaternion orientation, Vector3 offset, out SurfacePoint point)
    {
        var center = Vector3.Transform(offset, Quaternion.Conjugate(orientation));
        var nearest = Vector3.Clamp(center, -halfSize, halfSize);
        var away = center - nearest;
        var distance = away.Length();

        if (distance > 1e-6f)
        {
            // Beyond a single side the nearest point is on that side, beyond two or three on an edge or corner.
            var sidesPassed = (away.X != 0 ? 1 : 0) + (away.Y != 0 ? 1 : 0) + (away.Z != 0 ? 1 : 0);
            var isOnFace = sidesPassed == 1;
            var outwards = Vector3.Transform(away / distance, orientation);
            point = new SurfacePoint(Vector3.Transform(-away, orientation), outwards, distance, isOnFace);
            return;
        }

        // The centre is inside, and the way out leads through the nearest side.
        var depth = halfSize - Vector3.Abs(center);
        Vector3 normal;
        if (depth.Y <= depth.X && depth.Y <= depth.Z) normal = new Vector3(0, SignOf(center.Y), 0);
        else if (depth.X <= depth.Z) normal = new Vector3(SignOf(center.X), 0, 0);
        else normal = new Vector3(0, 0, SignOf(center.Z));
        point = ExitThrough(Vector3.Transform(normal, orientation), Math.Min(depth.X, Math.Min(depth.Y, depth.Z)));
    }

    /// <summary>Never 0, unlike the usual sign.</summary>
    private static float SignOf(float value) => value < 0 ? -1 : 1;

    /// <summary>The way out of a solid through the side whose normal is <paramref name="normal"/>.</summary>
    public static SurfacePoint ExitThrough(Vector3 normal, float depth) => new(normal * depth, normal, -depth, IsOnFace: true);

    private static void OnSphere(float radius, Vector3 offset, out SurfacePoint point)
    {
        var length = offset.Length();
        var normal = length > 1e-4f ? offset / length : Vector3.UnitY;
        point = new SurfacePoint(normal * (radius - length), normal, length - radius, IsOnFace: true);
    }

    /// <summary>False if the centre is behind the triangle.</summary>
    private static bool OnTriangle(in MeshShape.Triangle triangle, Quaternion orientation, Vector3 offset, out SurfacePoint point)
    {
        // From here on, the corners are relative to the centre, so the centre is the origin.
        var center = Vector3.Transform(offset, Quaternion.Conjugate(orientation));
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
        if (IsAbove(a, b, c, normal))
        {
            var up = Vector3.Transform(normal, orientation);
            point = new SurfacePoint(up * -height, up, height, IsOnFace: true);
            return true;
        }

        var nearest = NearerToOrigin(NearerToOrigin(NearestOnEdge(a, b), NearestOnEdge(b, c)), NearestOnEdge(c, a));
        var distance = nearest.Length();
        if (distance == 0)
        {
            point = default;
            return false;
        }

        var outwards = Vector3.Transform(nearest / -distance, orientation);
        point = new SurfacePoint(Vector3.Transform(nearest, orientation), outwards, distance, IsOnFace: false);
        return true;
    }

    /// <summary>
    /// Whether the origin, projected onto the triangle's plane, lies inside the triangle, or outside by at most the fraction
    /// <paramref name="tolerance"/> of a side's length.
    /// </summary>
    public static bool IsAbove(Vector3 a, Vector3 b, Vector3 c, Vector3 normal, float tolerance = 0) =>
        IsInsideEdge(a, b, normal, tolerance) && IsInsideEdge(b, c, normal, tolerance) && IsInsideEdge(c, a, normal, tolerance);

    /// <summary>Whether the origin lies on the triangle's side of one of its edges.</summary>
    private static bool IsInsideEdge(Vector3 from, Vector3 to, Vector3 normal, float tolerance) =>
        Vector3.Dot(Vector3.Cross(to - from, -from), normal) >= -tolerance * (to - from).LengthSquared();

    private static Vector3 NearestOnEdge(Vector3 from, Vector3 to)
    {
        // For a centre that is far away, rounding can make both ends the same.
        var edge = to - from;
        if (edge == Vector3.Zero) return from;

        var fraction = Math.Clamp(-Vector3.Dot(from, edge) / edge.LengthSquared(), 0, 1);
        return from + edge * fraction;
    }

    private static Vector3 NearerToOrigin(Vector3 a, Vector3 b) => a.LengthSquared() <= b.LengthSquared() ? a : b;

    /// <summary>The nearest point of any other convex shape. Returns false if the centre is inside.</summary>
    private static bool OnConvex(Solid solid, Vector3 offset, out SurfacePoint point)
    {
        var isApart = NarrowPhase.Distance(SupportPrimitives.CreatePoint(), solid.Shape, JQuaternion.Identity, solid.Orientation,
            offset, JVector.Zero, out _, out var nearest, out _, out var distance);
        if (!isApart || distance < 1e-6f)
        {
            point = default;
            return false;
        }

        var toNearest = (Vector3)nearest - offset;
        point = new SurfacePoint(toNearest, toNearest / -distance, distance, IsOnFace: false);
        return true;
    }
}
