using Numerics = System.Numerics;

namespace Rollendra.Engine.Maths;

/// <summary>A rotation. Euler angles are in degrees, and are applied about z first, then x, then y.</summary>
public struct Quaternion(float x, float y, float z, float w) : IEquatable<Quaternion>
{
    private const float DegreesPerRadian = 180 / MathF.PI;

    public float x = x;
    public float y = y;
    public float z = z;
    public float w = w;

    public static Quaternion Identity => new(0, 0, 0, 1);

    public readonly Quaternion Normalized
    {
        get
        {
            var length = MathF.Sqrt(x * x + y * y + z * z + w * w);
            return length > 1e-12f ? new Quaternion(x / length, y / length, z / length, w / length) : Identity;
        }
    }

    public readonly bool IsFinite => float.IsFinite(x + y + z + w);

    public readonly Quaternion Inverse => new(-x, -y, -z, w);

    /// <summary>Euler angles, each from 0 up to but not including 360.</summary>
    public readonly Vector3 EulerAngles
    {
        get
        {
            var q = Normalized;
            var sine = 2 * (q.w * q.x - q.y * q.z);
            float pitch, yaw, roll;
            if (MathF.Abs(sine) > 0.999999f)
            {
                // Gimbal lock: looking straight up or down, yaw and roll are the same rotation, so all of it counts as yaw.
                pitch = MathF.CopySign(MathF.PI / 2, sine);
                yaw = 2 * MathF.Atan2(q.y, q.w);
                roll = 0;
            }
            else
            {
                pitch = MathF.Asin(sine);
                yaw = MathF.Atan2(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y));
                roll = MathF.Atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z));
            }

            return Positive(new Vector3(pitch, yaw, roll) * DegreesPerRadian);
        }
    }

    /// <summary>Converts angles to the range from 0 up to but not including 360.</summary>
    internal static Vector3 Positive(Vector3 degrees) => new(Positive(degrees.x), Positive(degrees.y), Positive(degrees.z));

    private static float Positive(float degrees)
    {
        degrees %= 360;
        if (MathF.Abs(degrees) < 1e-5f) return 0;
        var positive = degrees < 0 ? degrees + 360 : degrees;
        return positive >= 360 ? 0 : positive;
    }

    public static Quaternion Euler(float x, float y, float z) =>
        Numerics.Quaternion.CreateFromYawPitchRoll(y / DegreesPerRadian, x / DegreesPerRadian, z / DegreesPerRadian);

    public static Quaternion Euler(Vector3 degrees) => Euler(degrees.x, degrees.y, degrees.z);

    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        var unit = axis.Normalized;
        return unit.LengthSquared == 0 ? Identity : Numerics.Quaternion.CreateFromAxisAngle(unit, degrees / DegreesPerRadian);
    }

    /// <summary>Returns the shortest rotation between two directions.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        var (a, b) = (from.Normalized, to.Normalized);
        var dot = Vector3.Dot(a, b);
        if (a.LengthSquared == 0 || b.LengthSquared == 0 || dot > 0.9999999f) return Identity;
        if (dot > -0.999999f)
        {
            // A rotation is (axis * sin(angle / 2), cos(angle / 2)). The cross product and 1 + dot are a multiple of that.
            var axis = Vector3.Cross(a, b);
            return new Quaternion(axis.x, axis.y, axis.z, 1 + dot).Normalized;
        }

        // Opposite directions: any axis at a right angle to them will do. The second vector must not be parallel to `a`.
        var side = Vector3.Cross(a, MathF.Abs(a.x) < 0.9f ? Vector3.Right : Vector3.Up);
        return AngleAxis(180, side);
    }

    /// <summary>
    /// Returns a rotation that points the z axis forward, and the y axis as close to `up` as possible. If `forward` is zero, returns no
    /// rotation.
    /// </summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3 up)
    {
        var z = forward.Normalized;
        if (z.LengthSquared == 0) return Identity;

        var x = Vector3.Cross(up, z).Normalized;
        if (x.LengthSquared == 0) return FromToRotation(Vector3.Forward, z);

        var y = Vector3.Cross(z, x);
        return Numerics.Quaternion.CreateFromRotationMatrix(new Numerics.Matrix4x4(
            x.x, x.y, x.z, 0,
            y.x, y.y, y.z, 0,
            z.x, z.y, z.z, 0,
            0, 0, 0, 1));
    }

    public static Quaternion LookRotation(Vector3 forward) => LookRotation(forward, Vector3.Up);

    public static Quaternion Slerp(Quaternion a, Quaternion b, float t) =>
        Numerics.Quaternion.Slerp(a, b, Math.Clamp(t, 0, 1));

    public static float Dot(Quaternion a, Quaternion b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;

    /// <summary>
    /// Returns true if the rotations differ by less than 0.01 degrees. The rotation of a moving body can gather such a rounding error
    /// within minutes.
    /// </summary>
    internal readonly bool IsSameRotation(Quaternion other)
    {
        var between = Inverse * other;
        return new Vector3(between.x, between.y, between.z).LengthSquared < 1e-8f;
    }

    /// <summary>Returns the angle between two rotations, in degrees.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        var dot = MathF.Min(MathF.Abs(Dot(a, b)), 1);
        return dot > 0.999999f ? 0 : MathF.Acos(dot) * 2 * DegreesPerRadian;
    }

    public static Quaternion operator *(Quaternion a, Quaternion b) => (Numerics.Quaternion)a * (Numerics.Quaternion)b;

    /// <summary>Rotates a vector. Equals rotation * vector * rotation.Inverse, but with fewer multiplications.</summary>
    public static Vector3 operator *(Quaternion rotation, Vector3 vector)
    {
        var axis = new Vector3(rotation.x, rotation.y, rotation.z);
        var twiceCross = 2 * Vector3.Cross(axis, vector);
        return vector + rotation.w * twiceCross + Vector3.Cross(axis, twiceCross);
    }

    public static bool operator ==(Quaternion a, Quaternion b) => Dot(a, b) > 1 - 1e-6f;
    public static bool operator !=(Quaternion a, Quaternion b) => !(a == b);

    public static implicit operator Numerics.Quaternion(Quaternion q) => new(q.x, q.y, q.z, q.w);
    public static implicit operator Quaternion(Numerics.Quaternion q) => new(q.X, q.Y, q.Z, q.W);

    public readonly bool Equals(Quaternion other) => x == other.x && y == other.y && z == other.z && w == other.w;
    public override readonly bool Equals(object? obj) => obj is Quaternion other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);
    public override readonly string ToString() => FormattableString.Invariant($"({x}, {y}, {z}, {w})");
}
