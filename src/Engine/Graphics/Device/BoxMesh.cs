using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A mesh that is a plain box. Boxes are drawn with a narrow bevel along their edges. It is shaded smoothly from face to face, so that the
/// edges look rounded and catch the light.
/// </summary>
internal sealed class BoxMesh
{
    /// <summary>How far the bevel reaches from an edge into both of its faces, in units.</summary>
    public const float BevelWidth = 0.07f;

    /// <summary>Thinner boxes are drawn like any other mesh.</summary>
    private const float MinThicknessToCut = 0.2f;

    /// <summary>A box has at least one vertex for each corner, and at most one for each corner of each triangle.</summary>
    private const int MinVertices = 8;
    private const int MaxVertices = 36;

    /// <summary>The submesh of each face, in the order -x, +x, -y, +y, -z, +z. -1 if the face is missing.</summary>
    public int[] FaceParts { get; } = [-1, -1, -1, -1, -1, -1];

    /// <summary>The texture coordinates of each face, in the same order.</summary>
    public FaceUv[] FaceUvs { get; } = new FaceUv[6];
    public Vector3 Min { get; private set; }
    public Vector3 Max { get; private set; }

    /// <summary>The texture coordinates at the lowest corner of a face, and their change along its two <see cref="Axes"/>.</summary>
    public record struct FaceUv(System.Numerics.Vector2 Origin, System.Numerics.Vector2 AlongFirst, System.Numerics.Vector2 AlongSecond);

    /// <summary>Returns null if the mesh isn't a box, or is thinner than <see cref="MinThicknessToCut"/>.</summary>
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

    /// <summary>Finds the submesh and the texture coordinates of each face.</summary>
    /// <returns>False if the triangles don't form the faces of a box, or if a face belongs to two submeshes.</returns>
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

    /// <summary>Returns the index of the face that a triangle belongs to, or -1 if there is none or the triangle faces inwards.</summary>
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

    /// <summary>Computes the texture coordinates of a face from one of its triangles.</summary>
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

        // Solves the equations uvAb = uvPerX * ab.X + uvPerY * ab.Y and uvAc = uvPerX * ac.X + uvPerY * ac.Y.
        var determinant = ab.X * ac.Y - ab.Y * ac.X;
        if (MathF.Abs(determinant) < 1e-9f) return middleOfTexture;
        var uvPerX = (uvAb * ac.Y - uvAc * ab.Y) / determinant;
        var uvPerY = (uvAc * ab.X - uvAb * ac.X) / determinant;
        return new FaceUv(uvA - uvPerX * positionA.X - uvPerY * positionA.Y, uvPerX, uvPerY);
    }

    /// <summary>Returns the position of a point within a face, from 0 to 1 along each of the face's axes.</summary>
    private System.Numerics.Vector2 PositionInFace(Vector3 point, int face)
    {
        var (first, second) = Axes(face);
        var size = Max - Min;
        var fromLowest = point - Min;
        return new System.Numerics.Vector2(fromLowest[first] / size[first], fromLowest[second] / size[second]);
    }

    /// <summary>Returns the two axes that are parallel to a face. Faces are numbered as in <see cref="FaceParts"/>.</summary>
    public static (int First, int Second) Axes(int face)
    {
        var normalAxis = face / 2;
        return ((normalAxis + 1) % 3, (normalAxis + 2) % 3);
    }
}
