using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>An axis-aligned box in world space. Its object may be rotated by multiples of 90 degrees.</summary>
internal sealed class AlignedBox
{
    /// <summary>An edge counts as parallel to an axis if the cosine of the angle between them is above this.</summary>
    private const float ParallelCosine = 0.9999f;

    private readonly BoxMesh box;
    private readonly Matrix4x4 toLocal;

    /// <summary>Maps each face of the box in world space to the face of its mesh.</summary>
    private readonly int[] localFaces = new int[6];

    private AlignedBox(BoxMesh box, Matrix4x4 toLocal)
    {
        this.box = box;
        this.toLocal = toLocal;
    }

    public Vector3 Min { get; private set; }
    public Vector3 Max { get; private set; }

    /// <summary>The material of each face, in the order -x, +x, -y, +y, -z, +z. Null if the face is missing.</summary>
    public MaterialLook?[] Looks { get; } = new MaterialLook?[6];

    /// <summary>The seams that divide the top face along each axis. Null if there are none.</summary>
    public FloorTiles.Seams?[] Seams { get; } = new FloorTiles.Seams?[3];

    /// <param name="looks">One for each submesh.</param>
    public void SetLooks(MaterialLook[] looks)
    {
        for (var face = 0; face < 6; face++)
        {
            var subMesh = box.FaceParts[localFaces[face]];
            Looks[face] = subMesh >= 0 && subMesh < looks.Length ? looks[subMesh] : null;
        }
    }

    /// <summary>Returns null if the box isn't aligned to the axes of the world.</summary>
    public static AlignedBox? Read(BoxMesh box, in Matrix4x4 pose)
    {
        if (!Matrix4x4.Invert(pose, out var toLocal)) return null;
        var aligned = new AlignedBox(box, toLocal);
        for (var localAxis = 0; localAxis < 3; localAxis++)
        {
            var direction = new Vector3(pose[localAxis, 0], pose[localAxis, 1], pose[localAxis, 2]);
            var length = direction.Length();
            var worldAxis = Array.FindIndex([direction.X, direction.Y, direction.Z], value => MathF.Abs(value) > length * ParallelCosine);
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
