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
    private const float ThinnestCut = 0.2f;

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
        if (vertices.Length is < 8 or > 36) return null;

        var (min, max) = (vertices[0], vertices[0]);
        foreach (var vertex in vertices) (min, max) = (Vector3.Min(min, vertex), Vector3.Max(max, vertex));
        var size = max - min;
        if (size.x < ThinnestCut || size.y < ThinnestCut || size.z < ThinnestCut) return null;
        foreach (var vertex in vertices)
            for (var k = 0; k < 3; k++)
                if (vertex[k] != min[k] && vertex[k] != max[k]) return null;

        var box = new BoxMesh { Min = min, Max = max };
        Span<int> triangles = stackalloc int[6];
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var indices = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < indices.Length; i += 3)
            {
                var face = FaceOf(vertices, indices, i, min);
                if (face < 0 || box.FaceParts[face] >= 0 && box.FaceParts[face] != part) return null;
                if (triangles[face]++ == 0) box.ReadUv(mesh, indices, i, face);
                box.FaceParts[face] = part;
            }
        }

        foreach (var count in triangles)
            if (count is not (0 or 2)) return null;
        return box;
    }

    /// <summary>The face that a triangle lies in; -1 if it lies in none or faces inwards.</summary>
    private static int FaceOf(Vector3[] vertices, int[] indices, int at, Vector3 min)
    {
        var a = vertices[indices[at]];
        var b = vertices[indices[at + 1]];
        var c = vertices[indices[at + 2]];
        var normal = Vector3.Cross(b - a, c - a);
        for (var k = 0; k < 3; k++)
        {
            if (a[k] != b[k] || b[k] != c[k]) continue;
            var high = a[k] != min[k];
            return normal[k] > 0 == high && normal[k] != 0 ? k * 2 + (high ? 1 : 0) : -1;
        }

        return -1;
    }

    private void ReadUv(Mesh mesh, int[] indices, int at, int face)
    {
        FaceUvs[face] = new FaceUv(new System.Numerics.Vector2(0.5f), default, default);
        if (mesh.Uv.Length != mesh.Vertices.Length) return;
        var (i, j) = Axes(face);
        var a = indices[at];
        var b = indices[at + 1];
        var c = indices[at + 2];
        var size = Max - Min;
        var pa = Place(a);
        var pb = Place(b);
        var pc = Place(c);
        var (ab, ac) = (pb - pa, pc - pa);
        var area = ab.X * ac.Y - ab.Y * ac.X;
        if (MathF.Abs(area) < 1e-9f) return;

        System.Numerics.Vector2 uvA = mesh.Uv[a], uvAb = mesh.Uv[b] - mesh.Uv[a], uvAc = mesh.Uv[c] - mesh.Uv[a];
        var first = (uvAb * ac.Y - uvAc * ab.Y) / area;
        var second = (uvAc * ab.X - uvAb * ac.X) / area;
        FaceUvs[face] = new FaceUv(uvA - first * pa.X - second * pa.Y, first, second);

        System.Numerics.Vector2 Place(int vertex)
        {
            var from = mesh.Vertices[vertex] - Min;
            return new System.Numerics.Vector2(from[i] / size[i], from[j] / size[j]);
        }
    }

    /// <summary>The two axes that a face spans.</summary>
    public static (int First, int Second) Axes(int face) => ((face / 2 + 1) % 3, (face / 2 + 2) % 3);
}
