using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Transforms normals into world space. Normals of a scaled object need the inverse scale.</summary>
internal readonly struct PoseForNormals
{
    private readonly Matrix4x4 pose;
    private readonly Vector3 squaredScale;

    public PoseForNormals(in Matrix4x4 pose)
    {
        this.pose = pose;
        squaredScale = new Vector3(
            new Vector3(pose.M11, pose.M12, pose.M13).LengthSquared(),
            new Vector3(pose.M21, pose.M22, pose.M23).LengthSquared(),
            new Vector3(pose.M31, pose.M32, pose.M33).LengthSquared());
        squaredScale = Vector3.Max(squaredScale, new Vector3(1e-12f));
        Scale = Vector3.SquareRoot(squaredScale);
        IsMirrored = pose.GetDeterminant() < 0;
    }

    public Vector3 Scale { get; }
    public bool IsMirrored { get; }

    public Vector3 ToWorld(Vector3 normal)
    {
        // The pose scales the normal by the object's scale. Divided by the square of that scale, the normal ends up with the inverse scale.
        var inWorld = Vector3.TransformNormal(normal / squaredScale, pose);
        var length = inWorld.Length();
        return length > 1e-12f ? inWorld / length : Vector3.UnitY;
    }
}
