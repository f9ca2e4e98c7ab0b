using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Transforms normals into world space. If an object is stretched, its normals need the inverse stretch.</summary>
internal readonly struct PoseForNormals
{
    private readonly Matrix4x4 pose;
    private readonly Vector3 squaredStretch;

    public PoseForNormals(in Matrix4x4 pose)
    {
        this.pose = pose;
        squaredStretch = new Vector3(
            new Vector3(pose.M11, pose.M12, pose.M13).LengthSquared(),
            new Vector3(pose.M21, pose.M22, pose.M23).LengthSquared(),
            new Vector3(pose.M31, pose.M32, pose.M33).LengthSquared());
        squaredStretch = Vector3.Max(squaredStretch, new Vector3(1e-12f));
        Stretch = Vector3.SquareRoot(squaredStretch);
        IsMirrored = pose.GetDeterminant() < 0;
    }

    public Vector3 Stretch { get; }
    public bool IsMirrored { get; }

    public Vector3 ToWorld(Vector3 normal)
    {
        // The pose stretches the normal too, so it takes the square to get the inverse stretch.
        var inWorld = Vector3.TransformNormal(normal / squaredStretch, pose);
        var length = inWorld.Length();
        return length > 1e-12f ? inWorld / length : Vector3.UnitY;
    }
}
