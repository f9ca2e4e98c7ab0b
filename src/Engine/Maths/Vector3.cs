using Numerics = System.Numerics;

namespace Rollendra.Engine.Maths;

/// <summary>A 3D vector. x points right, y up and z forward.</summary>
public struct Vector3(float x, float y, float z) : IEquatable<Vector3>
{
    public float x = x;
    public float y = y;
    public float z = z;

    public Vector3(float x, float y) : this(x, y, 0)
    {
    }

    public static Vector3 Zero => default;
    public static Vector3 One => new(1, 1, 1);
    public static Vector3 Right => new(1, 0, 0);
    public static Vector3 Left => new(-1, 0, 0);
    public static Vector3 Up => new(0, 1, 0);
    public static Vector3 Down => new(0, -1, 0);
    public static Vector3 Forward => new(0, 0, 1);
    public static Vector3 Back => new(0, 0, -1);

    public readonly float LengthSquared => x * x + y * y + z * z;
    public readonly float Length => MathF.Sqrt(LengthSquared);

    /// <summary>The vector with a length of 1, or zero if it is too short to have a direction.</summary>
    public readonly Vector3 Normalized => Length is var length && length > 1e-5f ? this / length : Zero;

    public readonly bool IsFinite => float.IsFinite(x + y + z);

    public float this[int index]
    {
        readonly get => index switch { 0 => x, 1 => y, 2 => z, _ => throw new IndexOutOfRangeException() };
        set
        {
            switch (index)
            {
                case 0: x = value; break;
                case 1: y = value; break;
                case 2: z = value; break;
                default: throw new IndexOutOfRangeException();
            }
        }
    }

    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3 operator -(Vector3 a, Vector3 b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static Vector3 operator -(Vector3 a) => new(-a.x, -a.y, -a.z);
    public static Vector3 operator *(Vector3 a, float b) => new(a.x * b, a.y * b, a.z * b);
    public static Vector3 operator *(float a, Vector3 b) => b * a;
    public static Vector3 operator /(Vector3 a, float b) => new(a.x / b, a.y / b, a.z / b);

    /// <summary>Approximate, because positions are rarely exactly equal after a few calculations.</summary>
    public static bool operator ==(Vector3 a, Vector3 b) => (a - b).LengthSquared < 1e-10f;
    public static bool operator !=(Vector3 a, Vector3 b) => !(a == b);

    public static implicit operator Numerics.Vector3(Vector3 v) => new(v.x, v.y, v.z);
    public static implicit operator Vector3(Numerics.Vector3 v) => new(v.X, v.Y, v.Z);
    public static implicit operator Vector3(Vector2 v) => new(v.x, v.y, 0);

    public static float Dot(Vector3 a, Vector3 b) => a.x * b.x + a.y * b.y + a.z * b.z;
    public static Vector3 Cross(Vector3 a, Vector3 b) =>
        new(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);
    public static float Distance(Vector3 a, Vector3 b) => (a - b).Length;
    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);

    /// <summary>Interpolates direction and length separately: the direction rotates at a constant speed.</summary>
    public static Vector3 Slerp(Vector3 a, Vector3 b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        var (lengthA, lengthB) = (a.Length, b.Length);
        var cosine = lengthA * lengthB > 0 ? Dot(a, b) / (lengthA * lengthB) : 1;
        if (t == 1) return b;
        if (cosine > 0.999999f) return Lerp(a, b, t);

        var length = lengthA + (lengthB - lengthA) * t;
        if (cosine < -0.999999f)
        {
            // Opposite vectors: any axis at a right angle to them will do. The second vector of Cross() must not be parallel to `a`.
            var axis = Cross(a, MathF.Abs(a.x) < 0.9f * lengthA ? Right : Up);
            return Quaternion.AngleAxis(180 * t, axis) * a / lengthA * length;
        }

        // The sum of both directions, weighted so that the angle changes evenly.
        var angle = MathF.Acos(cosine);
        var direction = a / lengthA * MathF.Sin((1 - t) * angle) + b / lengthB * MathF.Sin(t * angle);
        return direction / MathF.Sin(angle) * length;
    }

    /// <summary>Returns the smaller value of each component. If one is NaN, returns that of b.</summary>
    public static Vector3 Min(Vector3 a, Vector3 b) => new(a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z);

    /// <summary>Returns the larger value of each component. If one is NaN, returns that of b.</summary>
    public static Vector3 Max(Vector3 a, Vector3 b) => new(a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z);

    /// <summary>Multiplies two vectors component by component.</summary>
    public static Vector3 Scale(Vector3 a, Vector3 b) => new(a.x * b.x, a.y * b.y, a.z * b.z);

    /// <summary>Exact comparison. Always false for NaN.</summary>
    public readonly bool Equals(Vector3 other) => x == other.x && y == other.y && z == other.z;
    public override readonly bool Equals(object? obj) => obj is Vector3 other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z);
    public override readonly string ToString() => FormattableString.Invariant($"({x}, {y}, {z})");
    public readonly void Deconstruct(out float x, out float y, out float z)
    {
        x = this.x;
        y = this.y;
        z = this.z;
    }
}
