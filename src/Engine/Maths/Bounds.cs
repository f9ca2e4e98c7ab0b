/*
 * Stores a box as centre and half size, and derives its corners from them on demand. Operations
 * that build or grow a box work on corners and go through `FromMinMax`, which converts them back.
 * The overlap tests compare corners axis by axis and need `extents` that aren't negative, as
 * otherwise `Min` lies above `Max`.
 */
namespace Rollendra.Engine.Maths;

/// <summary>An axis-aligned box, given by its centre and half its size.</summary>
public struct Bounds(Vector3 center, Vector3 size) : IEquatable<Bounds>
{
    public Vector3 center = center;
    public Vector3 extents = size * 0.5f;

    public Vector3 Size
    {
        readonly get => extents * 2;
        // The centre stays, so the box grows or shrinks on both sides.
        set => extents = value * 0.5f;
    }

    public readonly Vector3 Min => center - extents;
    public readonly Vector3 Max => center + extents;

    public static Bounds FromMinMax(Vector3 min, Vector3 max)
    {
        var extents = (max - min) * 0.5f;
        // Sets the fields directly, because the constructor would halve the extents again. Corners
        // at 2 and 6 give extents 2 and centre 4.
        return new Bounds { center = min + extents, extents = extents };
    }

    /// <summary>Returns the smallest box around the points. Without any, it is an empty box at the origin.</summary>
    public static Bounds Around(ReadOnlySpan<Vector3> points)
    {
        if (points.IsEmpty) return default;
        // Starts from a real point, since starting from zero would pull the origin into the box.
        var (min, max) = (points[0], points[0]);
        foreach (var point in points)
        {
            min = Vector3.Min(min, point);
            max = Vector3.Max(max, point);
        }

        return FromMinMax(min, max);
    }

    /// <summary>
    /// A default box is a point at the origin, so growing one keeps the origin inside.
    /// </summary>
    public void Encapsulate(Vector3 point) => this = FromMinMax(Vector3.Min(Min, point), Vector3.Max(Max, point));

    public void Encapsulate(Bounds other)
    {
        // Two opposite corners are enough, as the box is aligned to the axes.
        Encapsulate(other.Min);
        Encapsulate(other.Max);
    }

    public readonly bool Contains(Vector3 point)
    {
        var (min, max) = (Min, Max);
        // Points on the surface count as inside.
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y && point.z >= min.z && point.z <= max.z;
    }

    public readonly bool Intersects(Bounds other)
    {
        var min = Min;
        var max = Max;
        var otherMin = other.Min;
        var otherMax = other.Max;
        // Boxes meet if their ranges overlap on all three axes. Merely touching counts too.
        return min.x <= otherMax.x && max.x >= otherMin.x && min.y <= otherMax.y && max.y >= otherMin.y
            && min.z <= otherMax.z && max.z >= otherMin.z;
    }

    public readonly bool Equals(Bounds other) => center.Equals(other.center) && extents.Equals(other.extents);
    public override readonly bool Equals(object? obj) => obj is Bounds other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(center, extents);
    public static bool operator ==(Bounds a, Bounds b) => a.center == b.center && a.extents == b.extents;
    public static bool operator !=(Bounds a, Bounds b) => !(a == b);
    public override readonly string ToString() => $"Center: {center}, Extents: {extents}";
}
