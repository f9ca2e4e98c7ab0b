using System.Numerics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>What the scales of an object and its parents make of its own axes, without its place and turn.</summary>
internal readonly record struct Stretch(Vector3 X, Vector3 Y, Vector3 Z)
{
    private const float Small = 1e-4f;

    /// <param name="turn">What counts as the object's turn.</param>
    public static Stretch Of(Transform transform, Maths.Quaternion turn)
    {
        var world = transform.ToWorld;
        Quaternion back = turn.Inverse;
        return new Stretch(
            Vector3.Transform(new Vector3(world.M11, world.M12, world.M13), back),
            Vector3.Transform(new Vector3(world.M21, world.M22, world.M23), back),
            Vector3.Transform(new Vector3(world.M31, world.M32, world.M33), back));
    }

    /// <summary>
    /// How an object is seen to turn. Mirrored parents show that the other way round than its rotation has it; below all others it is that.
    /// </summary>
    public static Maths.Quaternion TurnOf(Transform transform)
    {
        var turn = transform.LocalRotation;
        var isMirrored = false;
        for (var at = transform.Parent; at is not null; at = at.Parent)
        {
            Vector3 signs = Vector3.CopySign(Vector3.One, at.LocalScale);
            isMirrored |= signs != Vector3.One;
            var (x, y, z) = (turn.x * signs.Y * signs.Z, turn.y * signs.X * signs.Z, turn.z * signs.X * signs.Y);
            turn = at.LocalRotation * new Maths.Quaternion(x, y, z, turn.w);
        }

        return isMirrored ? turn : transform.Rotation;
    }

    /// <summary>The scale along each axis.</summary>
    public Vector3 Scale => new(X.X, Y.Y, Z.Z);

    public float Largest => MathF.Max(X.Length(), MathF.Max(Y.Length(), Z.Length()));

    /// <summary>Below parents that are stretched and turned right angles are lost.</summary>
    public bool IsSkewed
    {
        get
        {
            var off = Vector3.Abs(X with { X = 0 }) + Vector3.Abs(Y with { Y = 0 }) + Vector3.Abs(Z with { Z = 0 });
            return off.X + off.Y + off.Z > Small * Largest;
        }
    }

    public bool IsMirrored => Vector3.Dot(Vector3.Cross(X, Y), Z) < 0;

    public Vector3 Apply(Vector3 point) => X * point.X + Y * point.Y + Z * point.Z;

    /// <summary>Equal but for the rounding that each turn brings.</summary>
    public bool IsNear(in Stretch other)
    {
        var off = (X - other.X).LengthSquared() + (Y - other.Y).LengthSquared() + (Z - other.Z).LengthSquared();
        return off <= Small * Small * Largest * Largest;
    }
}
