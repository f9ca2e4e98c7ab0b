using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Transforms normals into world space. If an object is stretched, its normals need the inverse stretch.</summary>
internal readonly struct PoseForNormals
{
    private readonly Matrix4x4 pose;
    private readonly Vector3 squares;

    public PoseForNormals(in Matrix4x4 pose)
    {
        this.pose = pose;
        squares = new Vector3(
            new Vector3(pose.M11, pose.M12, pose.M13).LengthSquared(),
            new Vector3(pose.M21, pose.M22, pose.M23).LengthSquared(),
            new Vector3(pose.M31, pose.M32, pose.M33).LengthSquared());
        squares = Vector3.Max(squares, new Vector3(1e-12f));
        Stretch = Vector3.SquareRoot(squares);
        IsMirrored = pose.GetDeterminant() < 0;
    }

    public Vector3 Stretch { get; }
    public bool IsMirrored { get; }

    public Vector3 Turn(Vector3 normal)
    {
        var turned = Vector3.TransformNormal(normal / squares, pose);
        var length = turned.Length();
        return length > 1e-12f ? turned / length : Vector3.UnitY;
    }
}
