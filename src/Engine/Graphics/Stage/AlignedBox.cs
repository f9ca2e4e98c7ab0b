using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A box whose edges run along the axes of the world, even if its object is rotated by quarter turns.</summary>
internal sealed class AlignedBox
{
    /// <summary>An edge counts as parallel to an axis if the cosine of the angle between them is above this.</summary>
    private const float ParallelCosine = 0.9999f;

    private readonly BoxMesh box;
    private readonly Matrix4x4 toLocal;

    /// <summary>Which face of the mesh lies on each side of the box in the world.</summary>
    private readonly int[] localFaces = new int[6];

    private AlignedBox(BoxMesh box, Matrix4x4 toLocal)
    {
        this.box = box;
        this.toLocal = toLocal;
    }

    public Vector3 Min { get; private set; }
    public Vector3 Max { get; private set; }

    /// <summary>What each face in the order -x, +x, -y, +y, -z, +z is drawn with; null for a missing one.</summary>
    public MaterialLook?[] Looks { get; } = new MaterialLook?[6];

    /// <param name="looks">One for each part of the mesh.</param>
    public void SetLooks(MaterialLook[] looks)
    {
        for (var face = 0; face < 6; face++)
        {
            var part = box.FaceParts[localFaces[face]];
            Looks[face] = part >= 0 && part < looks.Length ? looks[part] : null;
        }
    }

    /// <summary>Null if the box is slanted in the world.</summary>
    public static AlignedBox? Read(BoxMesh box, in Matrix4x4 pose)
    {
        if (!Matrix4x4.Invert(pose, out var toLocal)) return null;
        var aligned = new AlignedBox(box, toLocal);
        for (var localAxis = 0; localAxis < 3; localAxis++)
        {
            var direction = new Vector3(pose[localAxis, 0], pose[localAxis, 1], pose[localAxis, 2]);
            var length = direction.Length();
            var worldAxis = Array.FindIndex([direction.X, direction.Y, direction.Z], part => MathF.Abs(part) > length * ParallelCosine);
            if (worldAxis < 0) return null;

            // Faces are numbered so that the lower face of an axis is axis * 2, and the upper one axis * 2 + 1.
            var (lower, upper) = (localAxis * 2, localAxis * 2 + 1);
            var isReversed = direction[worldAxis] < 0;
            aligned.localFaces[worldAxis * 2] = isReversed ? upper : lower;
            aligned.localFaces[worldAxis * 2 + 1] = isReversed ? lower : upper;
        }

        Vector3 a = Vector3.Transform(box.Min, pose), b = Vector3.Transform(box.Max, pose);
        aligned.Min = Vector3.Min(a, b);
        aligned.Max = Vector3.Max(a, b);
        return aligned;
    }

    /// <summary>The texture coordinates at a point of a face.</summary>
    public Vector2 UvAt(int face, Vector3 position)
    {
        var local = Vector3.Transform(position, toLocal);
        var localFace = localFaces[face];
        var (first, second) = BoxMesh.Axes(localFace);
        Vector3 min = box.Min, size = box.Max - box.Min;
        var uv = box.FaceUvs[localFace];
        return uv.Origin
            + uv.AlongFirst * ((local[first] - min[first]) / size[first])
            + uv.AlongSecond * ((local[second] - min[second]) / size[second]);
    }
}
