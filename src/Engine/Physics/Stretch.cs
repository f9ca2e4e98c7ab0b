using System.Numerics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// The world matrix of an object without its position and rotation: the scale, skew and mirroring by the object and its parents.
/// </summary>
internal readonly record struct Stretch(Vector3 X, Vector3 Y, Vector3 Z)
{
    private const float Tolerance = 1e-4f;

    /// <param name="rotation">The rotation to remove from the world matrix.</param>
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
    /// Returns the rotation that an object is drawn with. It differs from <see cref="Transform.Rotation"/> if a parent is mirrored, because
    /// mirroring reverses rotations.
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

        // Without mirroring, both are equal except for rounding errors. Prefer the one that other code uses.
        return isMirrored ? rotation : transform.Rotation;
    }

    public Vector3 Scale => new(X.X, Y.Y, Z.Z);

    public float Largest => MathF.Max(X.Length(), MathF.Max(Y.Length(), Z.Length()));

    /// <summary>Whether the axes aren't at right angles. Happens to rotated objects below an unevenly scaled parent.</summary>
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

    /// <summary>Whether both are equal except for rounding errors.</summary>
    public bool IsNear(in Stretch other)
    {
        var difference = (X - other.X).LengthSquared() + (Y - other.Y).LengthSquared() + (Z - other.Z).LengthSquared();
        return difference <= Tolerance * Tolerance * Largest * Largest;
    }
}
