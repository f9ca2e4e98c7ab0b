using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A box whose edges run along the axes of the world, even if its object is rotated by quarter turns.</summary>
internal sealed class AlignedBox
{
    private readonly BoxMesh box;
    private readonly Matrix4x4 toLocal;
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

    public AlignedBox With(MaterialLook[] looks)
    {
        for (var face = 0; face < 6; face++)
            Looks[face] = box.FaceParts[localFaces[face]] is var part && part >= 0 && part < looks.Length ? looks[part] : null;
        return this;
    }

    public static AlignedBox? Read(BoxMesh box, in Matrix4x4 pose)
    {
        if (!Matrix4x4.Invert(pose, out var toLocal)) return null;
        var aligned = new AlignedBox(box, toLocal);
        for (var local = 0; local < 3; local++)
        {
            var way = new Vector3(pose[local, 0], pose[local, 1], pose[local, 2]);
            var length = way.Length();
            var world = Array.FindIndex([way.X, way.Y, way.Z], part => MathF.Abs(part) > length * 0.9999f);
            if (world < 0) return null;
            for (var side = 0; side < 2; side++)
                aligned.localFaces[world * 2 + (way[world] > 0 ? side : 1 - side)] = local * 2 + side;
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
        var (i, j) = BoxMesh.Axes(localFace);
        var (min, size) = ((Vector3)box.Min, (Vector3)(box.Max - box.Min));
        var uv = box.FaceUvs[localFace];
        return uv.Origin + uv.AlongFirst * ((local[i] - min[i]) / size[i]) + uv.AlongSecond * ((local[j] - min[j]) / size[j]);
    }
}
