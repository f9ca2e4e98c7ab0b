using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Gltf = SharpGLTF.Schema2;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Models;

/// <summary>Converts the mesh of a glTF node, with the node's transform applied to it.</summary>
internal sealed class MeshReader
{
    /// <summary>Farther out, coordinates are too imprecise for rendering and physics.</summary>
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

    /// <summary>Returns an upper limit for the number of triangles, without reading them. Each primitive counts as at least one.</summary>
    /// <remarks>A triangle that can be seen from both sides is read as two. A strip or fan has nearly a triangle for each corner.</remarks>
    public static long CountTriangles(Gltf.Mesh mesh) => mesh.Primitives.Sum(primitive =>
    {
        long corners = (primitive.IndexAccessor ?? primitive.GetVertexAccessor("POSITION"))?.Count ?? 0;
        var areSeparate = primitive.DrawPrimitiveType == Gltf.PrimitiveType.TRIANGLES;
        var triangles = Math.Max(areSeparate ? corners / 3 : corners, 1);
        return primitive.Material is { DoubleSided: true } ? 2 * triangles : triangles;
    });

    /// <summary>Reads the mesh of a node. Triangles with the same material form one submesh.</summary>
    public static Model.Part Read(Gltf.Node node, Matrix4x4 pose, MaterialReader materials)
    {
        var reader = new MeshReader(pose);
        var mesh = new Mesh(node.Mesh.Name ?? "");
        var usedMaterials = new List<Material>();
        foreach (var withSameMaterial in node.Mesh.Primitives.GroupBy(primitive => primitive.Material))
        {
            var triangles = new List<int>();
            foreach (var primitive in withSameMaterial) reader.AddPrimitive(primitive, triangles);
            if (triangles.Count == 0) continue;
            mesh.SetTriangles([.. triangles], usedMaterials.Count);
            usedMaterials.Add(materials.Read(withSameMaterial.Key));
        }

        mesh.Vertices = [.. reader.vertices];
        mesh.Normals = [.. reader.normals];
        mesh.Uv = [.. reader.uv];
        mesh.RecalculateBounds();
        return new Model.Part(node.Name ?? mesh.Name, mesh, [.. usedMaterials]);
    }

    /// <summary>
    /// Adds the primitive's triangles to the list, and their vertices to this reader. Leaves out unused vertices, because primitives may
    /// share one long list of vertices.
    /// </summary>
    private void AddPrimitive(Gltf.MeshPrimitive primitive, List<int> triangles)
    {
        var filePositions = primitive.GetVertexAccessor("POSITION")?.AsVector3Array();

        // In this enum, points and lines come first. Triangles are followed by strips and fans.
        var hasTriangles = primitive.DrawPrimitiveType >= Gltf.PrimitiveType.TRIANGLES;
        if (filePositions is null || !hasTriangles) return;

        var fileNormals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var fileUv = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var added = new Dictionary<(int Index, int Side), int>();

        // Mirroring reverses the winding order of the triangles, so it has to be swapped.
        var mirrored = pose.GetDeterminant() < 0;
        foreach (var (a, second, third) in primitive.GetTriangleIndices())
        {
            var (b, c) = mirrored ? (third, second) : (second, third);
            var face = Vector3.Cross(PositionOf(b) - PositionOf(a), PositionOf(c) - PositionOf(a)).Normalized;
            triangles.AddRange(AddCorner(a, face, 1), AddCorner(b, face, 1), AddCorner(c, face, 1));
            if (primitive.Material is { DoubleSided: true })
                triangles.AddRange(AddCorner(a, face, -1), AddCorner(c, face, -1), AddCorner(b, face, -1));
        }

        Vector3 PositionOf(int index)
        {
            if (index >= 0 && index < filePositions.Count)
            {
                var position = System.Numerics.Vector3.Transform(filePositions[index], pose);
                if (position.Length() <= MaxCoordinate) return position;
            }

            throw new InvalidDataException("A corner of the model lies nowhere.");
        }

        // Returns the index of the corner's vertex. The side is 1 for the front of a triangle and -1 for its back.
        int AddCorner(int index, Vector3 face, int side)
        {
            // Triangles share vertices. But a mesh without normals is shaded flat, so each of its triangles needs vertices of its own.
            var isShared = fileNormals is not null;
            if (isShared && added.TryGetValue((index, side), out var existing)) return existing;
            if (isShared) added.Add((index, side), vertices.Count);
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
