using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Gltf = SharpGLTF.Schema2;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Models;

/// <summary>Makes one mesh of a node's primitives, with the node's transform applied to it.</summary>
internal sealed class MeshReader
{
    /// <summary>What lies farther out can neither be drawn nor rolled on.</summary>
    private const float MaxCoordinate = 1e6f;

    private readonly List<Vector3> vertices = [];
    private readonly List<Vector3> normals = [];
    private readonly List<Vector2> uv = [];
    private readonly Matrix4x4 pose;
    private readonly Matrix4x4 normalPose;

    private MeshReader(Matrix4x4 pose)
    {
        this.pose = pose;
        normalPose = Matrix4x4.Invert(pose, out var inverse) ? Matrix4x4.Transpose(inverse) : default;
    }

    /// <summary>Counts the triangles without reading them. Each primitive counts as at least one.</summary>
    /// <remarks>A triangle that can be seen from both sides is read as two. A strip or fan has nearly a triangle for each corner.</remarks>
    public static long CountTriangles(Gltf.Mesh mesh) => mesh.Primitives.Sum(primitive =>
    {
        long corners = (primitive.IndexAccessor ?? primitive.GetVertexAccessor("POSITION"))?.Count ?? 0;
        var areSeparate = primitive.DrawPrimitiveType == Gltf.PrimitiveType.TRIANGLES;
        var triangles = Math.Max(areSeparate ? corners / 3 : corners, 1);
        return primitive.Material is { DoubleSided: true } ? 2 * triangles : triangles;
    });

    /// <summary>Reads the mesh of a node. Triangles with the same material become one part of it.</summary>
    public static Model.Part Read(Gltf.Node node, Matrix4x4 pose, MaterialReader materials)
    {
        var reader = new MeshReader(pose);
        var mesh = new Mesh(node.Mesh.Name ?? "");
        var used = new List<Material>();
        foreach (var withSameMaterial in node.Mesh.Primitives.GroupBy(primitive => primitive.Material))
        {
            int[] triangles = [.. withSameMaterial.SelectMany(reader.Add)];
            if (triangles.Length == 0) continue;
            mesh.SetTriangles(triangles, used.Count);
            used.Add(materials.Read(withSameMaterial.Key));
        }

        mesh.Vertices = [.. reader.vertices];
        mesh.Normals = [.. reader.normals];
        mesh.Uv = [.. reader.uv];
        mesh.RecalculateBounds();
        return new Model.Part(node.Name ?? mesh.Name, mesh, [.. used]);
    }

    /// <summary>Adds the corners that the triangles use, and no others, because primitives may share one long list.</summary>
    /// <returns>The triangles, as indices of the added corners.</returns>
    private List<int> Add(Gltf.MeshPrimitive primitive)
    {
        var triangles = new List<int>();
        var filePositions = primitive.GetVertexAccessor("POSITION")?.AsVector3Array();
        var hasTriangles = primitive.DrawPrimitiveType >= Gltf.PrimitiveType.TRIANGLES;
        if (filePositions is null || !hasTriangles) return triangles;

        var fileNormals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var fileUv = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var added = new Dictionary<(int Index, int Side), int>();

        // In a mirrored node, the corners would go round the triangle the wrong way.
        var mirrored = pose.GetDeterminant() < 0;
        foreach (var (a, second, third) in primitive.GetTriangleIndices())
        {
            var (b, c) = mirrored ? (third, second) : (second, third);
            var face = Vector3.Cross(PositionOf(b) - PositionOf(a), PositionOf(c) - PositionOf(a)).Normalized;
            triangles.AddRange(AddCorner(a, face, 1), AddCorner(b, face, 1), AddCorner(c, face, 1));
            if (primitive.Material is { DoubleSided: true })
                triangles.AddRange(AddCorner(a, face, -1), AddCorner(c, face, -1), AddCorner(b, face, -1));
        }

        return triangles;

        Vector3 PositionOf(int index)
        {
            if (index >= 0 && index < filePositions.Count)
            {
                var position = System.Numerics.Vector3.Transform(filePositions[index], pose);
                if (position.Length() <= MaxCoordinate) return position;
            }

            throw new InvalidDataException("A corner of the model lies nowhere.");
        }

        // Returns the corner's index. The side is 1 for the front of a triangle and -1 for its back, whose normals point the other way.
        int AddCorner(int index, Vector3 face, int side)
        {
            // A mesh without normals is shaded flat, so its triangles share no corners.
            if (fileNormals is not null && !added.TryAdd((index, side), vertices.Count)) return added[(index, side)];
            vertices.Add(PositionOf(index));
            normals.Add((fileNormals is null ? face : TransformNormal(fileNormals[index], face)) * side);
            uv.Add(fileUv is null ? Vector2.Zero : new Vector2(fileUv[index].X, 1 - fileUv[index].Y));
            return vertices.Count - 1;
        }
    }

    /// <param name="otherwise">Returned if the normal has no direction.</param>
    private Vector3 TransformNormal(System.Numerics.Vector3 normal, Vector3 otherwise)
    {
        var turned = System.Numerics.Vector3.Normalize(System.Numerics.Vector3.TransformNormal(normal, normalPose));
        return float.IsFinite(turned.LengthSquared()) ? turned : otherwise;
    }
}
