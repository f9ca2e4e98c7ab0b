/*
 * Holds shapes for geometric tests such as containment, overlap and ray hits. Bounds and Rect
 * store a position and a size and derive their corners at each call, so no cached value has to be
 * refreshed after a change. Ray and Plane normalise their vectors on construction, which makes the
 * result of Plane.Raycast() a distance that can go straight into Ray.GetPoint() to find the hit.
 */
namespace Rollendra.Engine.Maths;

/// <summary>A box along the axes of the world, given by its centre and half its size.</summary>
public struct Bounds(Vector3 center, Vector3 size) : IEquatable<Bounds>
{
    public Vector3 center = center;
    public Vector3 extents = size * 0.5f;

    public Vector3 Size
    {
        readonly get => extents * 2;
        set => extents = value * 0.5f;
    }

    public readonly Vector3 Min => center - extents;
    public readonly Vector3 Max => center + extents;

    public static Bounds FromMinMax(Vector3 min, Vector3 max)
    {
        // Sets the fields directly, since the constructor would halve the extents again. Corners
        // (0, 0, 0) and (4, 2, 2) give (2, 1, 1) for both extents and centre.
        var extents = (max - min) * 0.5f;
        return new Bounds { center = min + extents, extents = extents };
    }

    /// <summary>
    /// A default Bounds is a point at the origin and not empty, so growing one keeps the origin
    /// inside.
    /// </summary>
    public void Encapsulate(Vector3 point) => this = FromMinMax(Vector3.Min(Min, point), Vector3.Max(Max, point));

    public void Encapsulate(Bounds other)
    {
        // Two opposite corners are enough, because the box lies along the axes.
        Encapsulate(other.Min);
        Encapsulate(other.Max);
    }

    /// <summary>
    /// Points on the faces count as inside, unlike those on the upper and right edges in
    /// Rect.Contains().
    /// </summary>
    public readonly bool Contains(Vector3 point)
    {
        var (min, max) = (Min, Max);
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y && point.z >= min.z && point.z <= max.z;
    }

    public readonly bool Intersects(Bounds other)
    {
        var (min, max, otherMin, otherMax) = (Min, Max, other.Min, other.Max);
        return min.x <= otherMax.x && max.x >= otherMin.x && min.y <= otherMax.y && max.y >= otherMin.y
            && min.z <= otherMax.z && max.z >= otherMin.z;
    }

    public readonly Vector3 ClosestPoint(Vector3 point) => Vector3.Min(Vector3.Max(point, Min), Max);

    public readonly bool Equals(Bounds other) => center.Equals(other.center) && extents.Equals(other.extents);
    public override readonly bool Equals(object? obj) => obj is Bounds other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(center, extents);
    /// <summary>
    /// Tolerates small differences, whereas Equals() and the hash code are exact.
    /// </summary>
    public static bool operator ==(Bounds a, Bounds b) => a.center == b.center && a.extents == b.extents;
    public static bool operator !=(Bounds a, Bounds b) => !(a == b);
    public override readonly string ToString() => $"Center: {center}, Extents: {extents}";
}

/// <summary>A rectangle with its lower left corner and its size; y points up.</summary>
public record struct Rect(float x, float y, float width, float height)
{
    public Rect(Vector2 position, Vector2 size) : this(position.x, position.y, size.x, size.y)
    {
    }

    public readonly float XMin => x;
    public readonly float YMin => y;
    public readonly float XMax => x + width;
    public readonly float YMax => y + height;
    public readonly Vector2 Min => new(x, y);
    public readonly Vector2 Max => new(XMax, YMax);
    public readonly Vector2 Size => new(width, height);
    public readonly Vector2 Center => new(x + width / 2, y + height / 2);

    /// <summary>
    /// Doesn't sort the corners: a max below min gives a negative size, and Contains() is then
    /// false for any point.
    /// </summary>
    public static Rect FromMinMax(Vector2 min, Vector2 max) => new(min, max - min);

    public readonly bool Contains(Vector2 point) => point.x >= x && point.x < XMax && point.y >= y && point.y < YMax;
    public readonly bool Overlaps(Rect other) => other.XMax > x && other.x < XMax && other.YMax > y && other.y < YMax;
}

/// <summary>A line that begins at a point and never ends.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 origin = origin;

    /// <summary>Always of length 1.</summary>
    public readonly Vector3 direction = direction.Normalized;

    public Vector3 GetPoint(float distance) => origin + direction * distance;
}

/// <summary>All points whose dot product with the normal is minus the distance.</summary>
public readonly struct Plane(Vector3 normal, float distance)
{
    public readonly Vector3 normal = normal.Normalized;
    public readonly float distance = distance;

    /// <summary>
    /// The normal has to be normalised before the dot product too, or its length would scale the
    /// distance. Normal (0, 2, 0) and point (5, 3, 0) give a distance of -3.
    /// </summary>
    public Plane(Vector3 normal, Vector3 point) : this(normal, -Vector3.Dot(normal.Normalized, point))
    {
    }

    /// <summary>
    /// Positive on the side that the normal points to, negative on the other.
    /// </summary>
    public float DistanceTo(Vector3 point) => Vector3.Dot(normal, point) + distance;

    /// <summary>None when the ray runs alongside the plane or away from it.</summary>
    public bool Raycast(Ray ray, out float enter)
    {
        // Height above the plane divided by the speed of approach: from height 2 straight down, -2
        // / -1 = 2. A parallel ray divides by zero, and the check below rejects the resulting
        // infinity or NaN.
        enter = -DistanceTo(ray.origin) / Vector3.Dot(ray.direction, normal);
        if (enter > 0 && float.IsFinite(enter)) return true;

        enter = 0;
        return false;
    }
}
