using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A mesh that is a plain box. Boxes are drawn with a narrow cut (bevel) along their edges that is shaded smoothly from face to face, so
/// that they look rounded and catch a line of light.
/// </summary>
internal sealed class BoxMesh
{
    /// <summary>How far the edges are cut.</summary>
    public const float Cut = 0.07f;

    /// <summary>Thinner boxes keep their sharp edges.</summary>
    private const float MinThicknessToCut = 0.2f;

    /// <summary>The fewest and the most vertices that a box has: one for each corner, or one for each corner of each triangle.</summary>
    private const int MinVertices = 8;
    private const int MaxVertices = 36;

    /// <summary>The part of the mesh that holds each face, in the order -x, +x, -y, +y, -z, +z; -1 if the face is missing.</summary>
    public int[] FaceParts { get; } = [-1, -1, -1, -1, -1, -1];

    /// <summary>The texture coordinates of each face, in the same order.</summary>
    public FaceUv[] FaceUvs { get; } = new FaceUv[6];
    public Vector3 Min { get; private set; }
    public Vector3 Max { get; private set; }

    /// <summary>Texture coordinates change evenly across a face, from the value at its lowest corner along its two axes.</summary>
    public record struct FaceUv(System.Numerics.Vector2 Origin, System.Numerics.Vector2 AlongFirst, System.Numerics.Vector2 AlongSecond);

    /// <summary>Null if the mesh isn't a box, or is too thin for cut edges.</summary>
    public static BoxMesh? Read(Mesh mesh)
    {
        var vertices = mesh.Vertices;
        if (vertices.Length is < MinVertices or > MaxVertices) return null;

        var (min, max) = (vertices[0], vertices[0]);
        foreach (var vertex in vertices)
        {
            min = Vector3.Min(min, vertex);
            max = Vector3.Max(max, vertex);
        }

        var size = max - min;
        if (size.x < MinThicknessToCut || size.y < MinThicknessToCut || size.z < MinThicknessToCut) return null;
        foreach (var vertex in vertices)
            if (!IsCorner(vertex, min, max)) return null;

        var box = new BoxMesh { Min = min, Max = max };
        return box.ReadFaces(mesh) ? box : null;
    }

    private static bool IsCorner(Vector3 vertex, Vector3 min, Vector3 max)
    {
        for (var axis = 0; axis < 3; axis++)
            if (vertex[axis] != min[axis] && vertex[axis] != max[axis]) return false;
        return true;
    }

    /// <summary>Finds out for each of the six faces which part of the mesh it belongs to, and how a texture lies on it.</summary>
    /// <returns>False if the triangles make anything other than the outside of a box, or if one face belongs to two parts.</returns>
    private bool ReadFaces(Mesh mesh)
    {
        Span<int> trianglesInFace = stackalloc int[6];
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var indices = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
                var face = FaceOf(mesh.Vertices[a], mesh.Vertices[b], mesh.Vertices[c]);
                if (face < 0) return false;
                var isInOtherPart = FaceParts[face] >= 0 && FaceParts[face] != part;
                if (isInOtherPart) return false;

                if (trianglesInFace[face] == 0) FaceUvs[face] = ReadUv(mesh, a, b, c, face);
                trianglesInFace[face]++;
                FaceParts[face] = part;
            }
        }

        foreach (var count in trianglesInFace)
            if (count is not (0 or 2)) return false;
        return true;
    }

    /// <summary>The number of the face that a triangle of three corners lies in; -1 if it lies in none or faces inwards.</summary>
    private int FaceOf(Vector3 a, Vector3 b, Vector3 c)
    {
        var normal = Vector3.Cross(b - a, c - a);
        for (var axis = 0; axis < 3; axis++)
        {
            var liesInFace = a[axis] == b[axis] && b[axis] == c[axis];
            if (!liesInFace) continue;
            var isUpperFace = a[axis] != Min[axis];
            var facesOutwards = isUpperFace ? normal[axis] > 0 : normal[axis] < 0;
            if (!facesOutwards) return -1;
            return axis * 2 + (isUpperFace ? 1 : 0);
        }

        return -1;
    }

    /// <summary>Finds out how texture coordinates change across a face, from one of its triangles.</summary>
    private FaceUv ReadUv(Mesh mesh, int a, int b, int c, int face)
    {
        var middleOfTexture = new FaceUv(new System.Numerics.Vector2(0.5f), default, default);
        if (mesh.Uv.Length != mesh.Vertices.Length) return middleOfTexture;

        // Two sides of the triangle, in the face and in the texture.
        var positionA = PositionInFace(mesh.Vertices[a], face);
        var ab = PositionInFace(mesh.Vertices[b], face) - positionA;
        var ac = PositionInFace(mesh.Vertices[c], face) - positionA;
        System.Numerics.Vector2 uvA = mesh.Uv[a];
        System.Numerics.Vector2 uvAb = mesh.Uv[b] - mesh.Uv[a];
        System.Numerics.Vector2 uvAc = mesh.Uv[c] - mesh.Uv[a];

        // Solves uvAb = first * ab.X + second * ab.Y, and the same for ac.
        var determinant = ab.X * ac.Y - ab.Y * ac.X;
        if (MathF.Abs(determinant) < 1e-9f) return middleOfTexture;
        var first = (uvAb * ac.Y - uvAc * ab.Y) / determinant;
        var second = (uvAc * ab.X - uvAb * ac.X) / determinant;
        return new FaceUv(uvA - first * positionA.X - second * positionA.Y, first, second);
    }

    /// <summary>Where a point of a face lies along the face's two axes, from 0 to 1.</summary>
    private System.Numerics.Vector2 PositionInFace(Vector3 point, int face)
    {
        var (first, second) = Axes(face);
        var size = Max - Min;
        var fromLowest = point - Min;
        return new System.Numerics.Vector2(fromLowest[first] / size[first], fromLowest[second] / size[second]);
    }

    /// <summary>The two axes that a face spans. Its number is twice that of the third axis, and one more for the upper face.</summary>
    public static (int First, int Second) Axes(int face) => ((face / 2 + 1) % 3, (face / 2 + 2) % 3);
}
