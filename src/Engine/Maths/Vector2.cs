/*
 * Provides 2D arithmetic on floats, with implicit conversions to and from System.Numerics and from
 * Vector3. Operators return new values; a vector changes in place only through its fields or the
 * indexer's setter. There are two kinds of equality: == accepts a small distance, while Equals()
 * and GetHashCode() are exact, so hash-based collections compare exactly.
 */
using Numerics = System.Numerics;

namespace Rollendra.Engine.Maths;

/// <summary>A 2D vector. On the screen, x points right and y up.</summary>
public struct Vector2(float x, float y) : IEquatable<Vector2>
{
    public float x = x;
    public float y = y;

    public static Vector2 Zero => default;
    public static Vector2 One => new(1, 1);
    public static Vector2 Right => new(1, 0);
    public static Vector2 Up => new(0, 1);

    /// <summary>
    /// Needs no square root, and is enough for comparing lengths.
    /// </summary>
    public readonly float LengthSquared => x * x + y * y;
    public readonly float Length => MathF.Sqrt(LengthSquared);

    /// <summary>The vector with a length of 1, or zero if it is too short to have a direction.</summary>
    public readonly Vector2 Normalized => Length is var length && length > 1e-5f ? this / length : Zero;

    public float this[int index]
    {
        readonly get => index switch { 0 => x, 1 => y, _ => throw new IndexOutOfRangeException() };
        set
        {
            switch (index)
            {
                case 0: x = value; break;
                case 1: y = value; break;
                default: throw new IndexOutOfRangeException();
            }
        }
    }

    public static Vector2 operator +(Vector2 a, Vector2 b) => new(a.x + b.x, a.y + b.y);
    public static Vector2 operator -(Vector2 a, Vector2 b) => new(a.x - b.x, a.y - b.y);
    public static Vector2 operator -(Vector2 a) => new(-a.x, -a.y);
    public static Vector2 operator *(Vector2 a, Vector2 b) => new(a.x * b.x, a.y * b.y);
    public static Vector2 operator *(Vector2 a, float b) => new(a.x * b, a.y * b);
    public static Vector2 operator *(float a, Vector2 b) => b * a;
    public static Vector2 operator /(Vector2 a, float b) => new(a.x / b, a.y / b);
    /// <summary>
    /// A zero component in b gives infinity or NaN, not an exception.
    /// </summary>
    public static Vector2 operator /(Vector2 a, Vector2 b) => new(a.x / b.x, a.y / b.y);

    /// <summary>Approximate, because positions are rarely exactly equal after a few calculations.</summary>
    public static bool operator ==(Vector2 a, Vector2 b) => (a - b).LengthSquared < 1e-10f;
    /// <summary>
    /// Also true if a component is NaN, because == is then false.
    /// </summary>
    public static bool operator !=(Vector2 a, Vector2 b) => !(a == b);

    public static implicit operator Numerics.Vector2(Vector2 v) => new(v.x, v.y);
    public static implicit operator Vector2(Numerics.Vector2 v) => new(v.X, v.Y);
    /// <summary>
    /// Drops z. Being implicit, this happens without a cast wherever a Vector3 is used as a
    /// Vector2.
    /// </summary>
    public static implicit operator Vector2(Vector3 v) => new(v.x, v.y);

    public static float Dot(Vector2 a, Vector2 b) => a.x * b.x + a.y * b.y;
    public static float Distance(Vector2 a, Vector2 b) => (a - b).Length;
    /// <summary>
    /// Clamps t, so the result stays between a and b: from (0, 0) to (10, 0), a t of 1.5 gives (10,
    /// 0).
    /// </summary>
    public static Vector2 Lerp(Vector2 a, Vector2 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);

    /// <summary>Exact comparison. Always false for NaN.</summary>
    public readonly bool Equals(Vector2 other) => x == other.x && y == other.y;
    public override readonly bool Equals(object? obj) => obj is Vector2 other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(x, y);
    public override readonly string ToString() => FormattableString.Invariant($"({x}, {y})");
    /// <summary>
    /// The out parameters hide the fields of the same name, so the fields need the "this".
    /// </summary>
    public readonly void Deconstruct(out float x, out float y) => (x, y) = (this.x, this.y);
}
