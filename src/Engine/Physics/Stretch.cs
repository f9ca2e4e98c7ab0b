using System.Numerics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// The axes of an object in the world, with all scale, skew and mirroring by itself and its parents, but without its rotation.
/// </summary>
internal readonly record struct Stretch(Vector3 X, Vector3 Y, Vector3 Z)
{
    private const float Tolerance = 1e-4f;

    /// <summary>How an object is stretched in the world.</summary>
    /// <param name="rotation">The rotation to leave out.</param>
    public static Stretch Of(Transform transform, Maths.Quaternion rotation)
    {
        var world = transform.ToWorld;
        Quaternion inverseRotation = rotation.Inverse;
        return new Stretch(
            Vector3.Transform(new Vector3(world.M11, world.M12, world.M13), inverseRotation),
            Vector3.Transform(new Vector3(world.M21, world.M22, world.M23), inverseRotation),
            Vector3.Transform(new Vector3(world.M31, world.M32, world.M33), inverseRotation));
    }

    /// <summary>
    /// How an object is visibly rotated. Below a mirrored parent it is turned the other way round than
    /// <see cref="Transform.Rotation"/> says; otherwise both are the same.
    /// </summary>
    public static Maths.Quaternion VisibleRotationOf(Transform transform)
    {
        var rotation = transform.LocalRotation;
        var isMirrored = false;
        for (var ancestor = transform.Parent; ancestor is not null; ancestor = ancestor.Parent)
        {
            Vector3 signs = Vector3.CopySign(Vector3.One, ancestor.LocalScale);
            isMirrored |= signs != Vector3.One;

            // Mirroring along one axis reverses the rotations about the other two.
            var (x, y, z) = (rotation.x * signs.Y * signs.Z, rotation.y * signs.X * signs.Z, rotation.z * signs.X * signs.Y);
            rotation = ancestor.LocalRotation * new Maths.Quaternion(x, y, z, rotation.w);
        }

        return isMirrored ? rotation : transform.Rotation;
    }

    public Vector3 Scale => new(X.X, Y.Y, Z.Z);

    public float Largest => MathF.Max(X.Length(), MathF.Max(Y.Length(), Z.Length()));

    /// <summary>Whether the axes are no longer at right angles, as happens to a rotated object below an unevenly scaled parent.</summary>
    public bool IsSkewed
    {
        get
        {
            var offAxis = Vector3.Abs(X with { X = 0 }) + Vector3.Abs(Y with { Y = 0 }) + Vector3.Abs(Z with { Z = 0 });
            return offAxis.X + offAxis.Y + offAxis.Z > Tolerance * Largest;
        }
    }

    public bool IsMirrored => Vector3.Dot(Vector3.Cross(X, Y), Z) < 0;

    public Vector3 Apply(Vector3 point) => X * point.X + Y * point.Y + Z * point.Z;

    /// <summary>Equal but for the rounding that each rotation brings.</summary>
    public bool IsNear(in Stretch other)
    {
        var difference = (X - other.X).LengthSquared() + (Y - other.Y).LengthSquared() + (Z - other.Z).LengthSquared();
        return difference <= Tolerance * Tolerance * Largest * Largest;
    }
}
