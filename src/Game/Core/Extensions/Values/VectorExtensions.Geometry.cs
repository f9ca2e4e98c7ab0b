namespace Rollendra.Game.Core;

public static partial class VectorExtensions
{
    private const float Degrees = 57.29578f;

    public static float Dot(this Vector3 vectorA, Vector3 vectorB) => Vector3.Dot(vectorA, vectorB);
    public static float Dot(this Vector2 vectorA, Vector2 vectorB) => Vector2.Dot(vectorA, vectorB);
    public static Vector3 Cross(this Vector3 vectorA, Vector3 vectorB) => Vector3.Cross(vectorA, vectorB);
    public static float Distance(this Vector3 vectorA, Vector3 vectorB) => Vector3.Distance(vectorA, vectorB);
    public static float Distance(this Vector2 vectorA, Vector2 vectorB) => Vector2.Distance(vectorA, vectorB);

    /// <summary>In degrees from 0 to 180; 0 when one of the two has no direction.</summary>
    public static float Angle(this Vector3 vectorA, Vector3 vectorB)
    {
        var lengths = MathF.Sqrt(vectorA.LengthSquared * vectorB.LengthSquared);
        return lengths < 1e-15f ? 0 : MathF.Acos(Clamp(Vector3.Dot(vectorA, vectorB) / lengths, -1, 1)) * Degrees;
    }

    public static float Angle(this Vector2 vectorA, Vector2 vectorB) => Angle((Vector3)vectorA, (Vector3)vectorB);

    /// <summary>How much farther along the direction b lies than a; negative when it lies behind.</summary>
    public static float DistanceInDirection(this Vector3 vectorA, Vector3 vectorB, Vector3 direction)
    {
        var (a, b) = (Project(vectorA, direction), Project(vectorB, direction));
        var distance = Vector3.Distance(a, b);
        return Vector3.Dot(a - b, direction) >= 0 ? -distance : distance;
    }

    public static float DistanceInDirection(this Vector2 vectorA, Vector2 vectorB, Vector2 direction) =>
        DistanceInDirection((Vector3)vectorA, (Vector3)vectorB, (Vector3)direction);

    /// <summary>The part of the vector that runs along the direction.</summary>
    public static Vector3 Project(this Vector3 vector3, Vector3 onNormal)
    {
        var length = onNormal.LengthSquared;
        return length == 0 ? Vector3.Zero : onNormal * Vector3.Dot(vector3, onNormal) / length;
    }

    /// <summary>The part of the vector that runs along the plane.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 vector3, Vector3 planeNormal) => vector3 - Project(vector3, planeNormal);

    /// <summary>The point of the plane that lies nearest.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 vector3, Plane plane) => vector3 - plane.normal * plane.DistanceTo(vector3);

    /// <summary>Where the way from one point to the other crosses the plane, if it does. A crossing at its very start doesn't count.</summary>
    public static Vector3? Intersect(this Plane plane, Vector3 from, Vector3 to)
    {
        var ray = new Ray(from, to - from);
        return plane.Raycast(ray, out var enter) && Vector3.Distance(to, from) >= enter ? ray.GetPoint(enter) : null;
    }

    public static Vector3 Lerp(this Vector3 vector3A, Vector3 vector3B, float t) => Vector3.Lerp(vector3A, vector3B, t);

    /// <summary>The point after a part of the way through the list, from 0 at its first point to 1 at its last.</summary>
    public static Vector3 Lerp(this IList<Vector3> source, float t)
    {
        if (source.Count == 1) return source[0];
        var last = (float)(source.Count - 1);
        var (before, after) = ((int)MathF.Floor(last * t), (int)MathF.Ceiling(last * t));
        return Vector3.Lerp(source[before], source[after], (t - before / last) * last);
    }
}
