using System.Numerics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>What the scales of an object and its parents make of its own axes, without its place and turn.</summary>
internal readonly record struct Stretch(Vector3 X, Vector3 Y, Vector3 Z)
{
    private const float Small = 1e-4f;

    public static Stretch Of(Transform transform)
    {
        var world = transform.ToWorld;
        Quaternion back = transform.Rotation.Inverse;
        return new Stretch(
            Vector3.Transform(new Vector3(world.M11, world.M12, world.M13), back),
            Vector3.Transform(new Vector3(world.M21, world.M22, world.M23), back),
            Vector3.Transform(new Vector3(world.M31, world.M32, world.M33), back));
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
