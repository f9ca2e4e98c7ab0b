/*
 * Provides arithmetic on four floats and implicit conversions to and from System.Numerics.Vector4.
 * The == operator works through subtraction and LengthSquared, while Equals() and GetHashCode()
 * use the exact components.
 */
using Numerics = System.Numerics;

namespace Rollendra.Engine.Maths;

/// <summary>A vector of four numbers, for example the margins of a rectangle.</summary>
public struct Vector4(float x, float y, float z, float w) : IEquatable<Vector4>
{
    public float x = x;
    public float y = y;
    public float z = z;
    public float w = w;

    public static Vector4 Zero => default;

    public readonly float LengthSquared => x * x + y * y + z * z + w * w;

    public static Vector4 operator +(Vector4 a, Vector4 b) => new(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w);
    public static Vector4 operator -(Vector4 a, Vector4 b) => new(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w);
    public static Vector4 operator *(Vector4 a, float b) => new(a.x * b, a.y * b, a.z * b, a.w * b);
    public static Vector4 operator /(Vector4 a, float b) => new(a.x / b, a.y / b, a.z / b, a.w / b);

    /// <summary>
    /// True if the vectors are less than 1e-5 apart, since 1e-10 is the square of that. False if a
    /// component is NaN.
    /// </summary>
    public static bool operator ==(Vector4 a, Vector4 b) => (a - b).LengthSquared < 1e-10f;
    public static bool operator !=(Vector4 a, Vector4 b) => !(a == b);

    public static implicit operator Numerics.Vector4(Vector4 v) => new(v.x, v.y, v.z, v.w);
    public static implicit operator Vector4(Numerics.Vector4 v) => new(v.X, v.Y, v.Z, v.W);

    public readonly bool Equals(Vector4 other) => x == other.x && y == other.y && z == other.z && w == other.w;
    public override readonly bool Equals(object? obj) => obj is Vector4 other && Equals(other);
    /// <summary>
    /// Matches Equals() and not ==, so two nearly equal vectors can be different keys in a
    /// dictionary.
    /// </summary>
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);
    public override readonly string ToString() => FormattableString.Invariant($"({x}, {y}, {z}, {w})");
}
