using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

public static partial class VectorExtensions
{
    private const float DegreesPerRadian = 57.29578f;

    public static float Dot(this Vector3 vectorA, Vector3 vectorB) => Vector3.Dot(vectorA, vectorB);
    public static float Dot(this Vector2 vectorA, Vector2 vectorB) => Vector2.Dot(vectorA, vectorB);
    public static Vector3 Cross(this Vector3 vectorA, Vector3 vectorB) => Vector3.Cross(vectorA, vectorB);
    public static float Distance(this Vector3 vectorA, Vector3 vectorB) => Vector3.Distance(vectorA, vectorB);
    public static float Distance(this Vector2 vectorA, Vector2 vectorB) => Vector2.Distance(vectorA, vectorB);
    public static float SqrDistanceToV3(this Vector3 v, Vector3 to) => (v - to).LengthSquared;
    public static float SqrDistanceToV2(this Vector2 v, Vector2 to) => (v - to).LengthSquared;

    /// <summary>Returns the distance from the point to the infinite line along the ray, including the part behind its origin.</summary>
    public static float DistanceToPoint(this Ray ray, Vector3 point) => ray.direction.Cross(point - ray.origin).Length;

    /// <summary>The line is infinite, so the result isn't necessarily between a and b.</summary>
    public static Vector3 GetClosestPointOnLine(this Vector3 point, Vector3 a, Vector3 b)
    {
        var direction = (b - a).Normalized;
        return a + direction * (point - a).Dot(direction);
    }

    /// <summary>Returns 1 if the point is on the line from a to b or to its left, and -1 if it's to its right.</summary>
    public static float LineSignOffset(this Vector2 point, Vector2 a, Vector2 b) => (b - a).Normal().Dot(point - a) >= 0 ? 1 : -1;

    /// <summary>Returns the angle in degrees, from 0 to 180. Returns 0 if one of the vectors is zero.</summary>
    public static float Angle(this Vector3 vectorA, Vector3 vectorB)
    {
        const float almostZero = 1e-15f;
        var lengths = MathF.Sqrt(vectorA.LengthSquared * vectorB.LengthSquared);
        if (lengths < almostZero) return 0;

        // Rounding errors may bring the cosine slightly above 1 or below -1.
        var cosine = Clamp(Vector3.Dot(vectorA, vectorB) / lengths, -1, 1);
        return MathF.Acos(cosine) * DegreesPerRadian;
    }

    public static float Angle(this Vector2 vectorA, Vector2 vectorB) => Angle((Vector3)vectorA, (Vector3)vectorB);

    /// <summary>Returns the angle in degrees. Positive if the rotation from vectorA to vectorB is counter-clockwise.</summary>
    public static float SignedAngle(this Vector2 vectorA, Vector2 vectorB) =>
        vectorA.Angle(vectorB) * vectorB.LineSignOffset(Vector2.Zero, vectorA);

    /// <summary>Returns the angle from v1 to v2 around the normalized axis n, from -180 to 180 degrees.</summary>
    public static float AngleSigned(this Vector3 v1, Vector3 v2, Vector3 n) =>
        MathF.Atan2(n.Dot(v1.Cross(v2)), v1.Dot(v2)) * DegreesPerRadian;

    /// <summary>
    /// Whether the lengths are approximately equal and the directions differ by at most angleError degrees. Always false for zero vectors.
    /// </summary>
    public static bool ApproxEqual(this Vector3 a, Vector3 b, float angleError = 0.001f)
    {
        // The minimum is for tiny lengths, for which the relative tolerance would be rounded to 0.
        const float relativeTolerance = 1e-6f, minTolerance = 8 * float.Epsilon;
        var tolerance = MathF.Max(relativeTolerance * MathF.Max(a.Length, b.Length), minTolerance);
        var isSameLength = MathF.Abs(b.Length - a.Length) < tolerance;
        if (!isSameLength || a.Normalized == Vector3.Zero) return false;

        // Acos isn't precise enough for small angles. Its rounding errors could even make two equal vectors differ.
        var (directionA, directionB) = (a.Normalized, b.Normalized);
        var angle = MathF.Atan2(directionA.Cross(directionB).Length, directionA.Dot(directionB)) * DegreesPerRadian;
        return angle <= angleError;
    }

    public static bool ApproxEqual(this Vector2 a, Vector2 b) => a.ToXy().ApproxEqual(b.ToXy());

    /// <summary>Returns the distance from vectorA to vectorB along the direction. Negative if vectorB is behind vectorA.</summary>
    public static float DistanceInDirection(this Vector3 vectorA, Vector3 vectorB, Vector3 direction)
    {
        var projectedA = Project(vectorA, direction);
        var projectedB = Project(vectorB, direction);
        var distance = Vector3.Distance(projectedA, projectedB);
        var isBehind = Vector3.Dot(projectedA - projectedB, direction) >= 0;
        return isBehind ? -distance : distance;
    }

    public static float DistanceInDirection(this Vector2 vectorA, Vector2 vectorB, Vector2 direction) =>
        DistanceInDirection((Vector3)vectorA, (Vector3)vectorB, (Vector3)direction);

    /// <summary>Projects the vector onto the direction `onNormal`.</summary>
    public static Vector3 Project(this Vector3 vector3, Vector3 onNormal)
    {
        var lengthSquared = onNormal.LengthSquared;
        return lengthSquared == 0 ? Vector3.Zero : onNormal * Vector3.Dot(vector3, onNormal) / lengthSquared;
    }

    public static Vector2 Project(this Vector2 vector3, Vector2 onNormal) => vector3.ToXy().Project(onNormal.ToXy());

    /// <summary>Projects the vector onto the plane through the origin with this normal.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 vector3, Vector3 planeNormal) => vector3 - Project(vector3, planeNormal);

    /// <summary>Returns the closest point on the plane.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 vector3, Plane plane) => vector3 - plane.normal * plane.DistanceTo(vector3);

    /// <summary>Returns the intersection of the plane with the line segment, or null. Ignores an intersection at `from` itself.</summary>
    public static Vector3? Intersect(this Plane plane, Vector3 from, Vector3 to)
    {
        var ray = new Ray(from, to - from);
        if (!plane.Raycast(ray, out var distance)) return null;
        return distance <= Vector3.Distance(to, from) ? ray.GetPoint(distance) : null;
    }

    public static Vector3? Intersect(this Plane plane, Ray ray) => plane.Raycast(ray, out var distance) ? ray.GetPoint(distance) : null;

    /// <summary>Returns the point at which the ray hits the first collider.</summary>
    public static Vector3? Intersect(this Ray ray) => ray.RaycastHit()?.Point;

    public static CastHit? RaycastHit(this Ray ray) => Casts.Ray(ray.origin, ray.direction, out var hit) ? hit : null;

    public static Vector3 HalfWay(this Vector3 vector, Vector3 anotherVector) => vector.Lerp(anotherVector, 0.5f);

    public static Vector3 Lerp(this Vector3 vector3A, Vector3 vector3B, float t) => Vector3.Lerp(vector3A, vector3B, t);

    /// <summary>Interpolates along a list of points. t is 0 at the first point and 1 at the last one.</summary>
    public static Vector3 Lerp(this IList<Vector3> source, float t)
    {
        if (source.Count == 1) return source[0];
        var segments = (float)(source.Count - 1);
        var before = (int)MathF.Floor(segments * t);
        var after = (int)MathF.Ceiling(segments * t);
        var fraction = (t - before / segments) * segments;
        return Vector3.Lerp(source[before], source[after], fraction);
    }
}
