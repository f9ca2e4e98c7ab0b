using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds the point on the surface of a solid that is nearest to the centre of a ball. The parameter "offset" is that centre relative to the
/// solid's position, because world coordinates are too inexact far from the origin.
/// </summary>
internal static class NearestPoint
{
    /// <summary>Returns false if the centre is behind the triangle or inside a convex hull.</summary>
    public static bool Find(in Piece piece, Vector3 center, out SurfacePoint point)
    {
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
                return OnHull(solid, offset, out point);
        }
    }

    private static void OnBox(Vector3 halfSize, Quaternion orientation, Vector3 offset, out SurfacePoint point)
    {
        var localCenter = Vector3.Transform(offset, Quaternion.Conjugate(orientation));
        var nearest = Vector3.Clamp(localCenter, -halfSize, halfSize);
        var toCenter = localCenter - nearest;
        var distance = toCenter.Length();

        if (distance > 1e-6f)
        {
            // If the centre is outside on one axis only, the nearest point is on a face. Otherwise, it is on an edge or corner.
            var axesOutside = (toCenter.X != 0 ? 1 : 0) + (toCenter.Y != 0 ? 1 : 0) + (toCenter.Z != 0 ? 1 : 0);
            var isOnFace = axesOutside == 1;
            var outwards = Vector3.Transform(toCenter / distance, orientation);
            point = new SurfacePoint(Vector3.Transform(-toCenter, orientation), outwards, distance, isOnFace);
            return;
        }

        // The centre is inside. Return the nearest face.
        var depth = halfSize - Vector3.Abs(localCenter);
        Vector3 normal;
        if (depth.Y <= depth.X && depth.Y <= depth.Z) normal = new Vector3(0, SignOf(localCenter.Y), 0);
        else if (depth.X <= depth.Z) normal = new Vector3(SignOf(localCenter.X), 0, 0);
        else normal = new Vector3(0, 0, SignOf(localCenter.Z));
        point = ExitThrough(Vector3.Transform(normal, orientation), Math.Min(depth.X, Math.Min(depth.Y, depth.Z)));
    }

    /// <summary>Returns 1 for zero, unlike <see cref="Math.Sign(float)"/>.</summary>
    private static float SignOf(float value) => value < 0 ? -1 : 1;

    /// <summary>Returns the surface point for a centre that is inside a solid, at the given depth below a face.</summary>
    public static SurfacePoint ExitThrough(Vector3 normal, float depth) => new(normal * depth, normal, -depth, IsOnFace: true);

    private static void OnSphere(float radius, Vector3 offset, out SurfacePoint point)
    {
        var length = offset.Length();
        var normal = length > 1e-4f ? offset / length : Vector3.UnitY;
        point = new SurfacePoint(normal * (radius - length), normal, length - radius, IsOnFace: true);
    }

    /// <summary>Returns false if the centre is behind the triangle.</summary>
    private static bool OnTriangle(in MeshShape.Triangle triangle, Quaternion orientation, Vector3 offset, out SurfacePoint point)
    {
        // Make the corners relative to the centre. The task is now to find the point that is nearest to the origin.
        var localCenter = Vector3.Transform(offset, Quaternion.Conjugate(orientation));
        var a = triangle.A - localCenter;
        var height = -Vector3.Dot(a, triangle.Normal);
        if (height <= 0)
        {
            point = default;
            return false;
        }

        var b = triangle.B - localCenter;
        var c = triangle.C - localCenter;
        if (ProjectsInto(a, b, c, triangle.Normal))
        {
            var normal = Vector3.Transform(triangle.Normal, orientation);
            point = new SurfacePoint(normal * -height, normal, height, IsOnFace: true);
            return true;
        }

        var nearest = NearerToOrigin(NearestOnEdge(a, b), NearestOnEdge(b, c));
        nearest = NearerToOrigin(nearest, NearestOnEdge(c, a));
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

    /// <summary>Whether the origin is inside the triangle after projecting it onto the triangle's plane.</summary>
    /// <param name="tolerance">How far outside it may be, as a fraction of the length of an edge.</param>
    public static bool ProjectsInto(Vector3 a, Vector3 b, Vector3 c, Vector3 normal, float tolerance = 0) =>
        IsInsideEdge(a, b, normal, tolerance) && IsInsideEdge(b, c, normal, tolerance) && IsInsideEdge(c, a, normal, tolerance);

    /// <summary>Whether the origin is on the inner side of a triangle's edge.</summary>
    private static bool IsInsideEdge(Vector3 from, Vector3 to, Vector3 normal, float tolerance) =>
        Vector3.Dot(Vector3.Cross(to - from, -from), normal) >= -tolerance * (to - from).LengthSquared();

    /// <summary>Returns the point of an edge that is nearest to the origin.</summary>
    private static Vector3 NearestOnEdge(Vector3 from, Vector3 to)
    {
        // Far from the origin, rounding errors can make both ends of a short edge equal.
        var edge = to - from;
        if (edge == Vector3.Zero) return from;

        var fraction = Math.Clamp(-Vector3.Dot(from, edge) / edge.LengthSquared(), 0, 1);
        return from + edge * fraction;
    }

    private static Vector3 NearerToOrigin(Vector3 a, Vector3 b) => a.LengthSquared() <= b.LengthSquared() ? a : b;

    /// <summary>Returns false if the centre is inside the hull.</summary>
    private static bool OnHull(Solid solid, Vector3 offset, out SurfacePoint point)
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
