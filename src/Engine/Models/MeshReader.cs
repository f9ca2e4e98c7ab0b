using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Gltf = SharpGLTF.Schema2;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Models;

/// <summary>Makes one mesh of a node's primitives, with the node's transform applied to it.</summary>
internal sealed class MeshReader
{
    /// <summary>What lies farther out can neither be drawn nor rolled on.</summary>
    private const float Farthest = 1e6f;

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
    public static long CountTriangles(Gltf.Mesh mesh) => mesh.Primitives.Sum(primitive =>
    {
        long corners = (primitive.IndexAccessor ?? primitive.GetVertexAccessor("POSITION"))?.Count ?? 0;
        var triangles = Math.Max(primitive.DrawPrimitiveType == Gltf.PrimitiveType.TRIANGLES ? corners / 3 : corners, 1);
        return primitive.Material is { DoubleSided: true } ? 2 * triangles : triangles;
    });

    public static Model.Part Read(Gltf.Node node, Matrix4x4 pose, MaterialReader materials)
    {
        var reader = new MeshReader(pose);
        var mesh = new Mesh(node.Mesh.Name ?? "");
        var used = new List<Material>();
        foreach (var alike in node.Mesh.Primitives.GroupBy(primitive => primitive.Material))
        {
            int[] triangles = [.. alike.SelectMany(reader.Add)];
            if (triangles.Length == 0) continue;
            mesh.SetTriangles(triangles, used.Count);
            used.Add(materials.Read(alike.Key));
        }

        mesh.Vertices = [.. reader.vertices];
        mesh.Normals = [.. reader.normals];
        mesh.Uv = [.. reader.uv];
        mesh.RecalculateBounds();
        return new Model.Part(node.Name ?? mesh.Name, mesh, [.. used]);
    }

    /// <summary>Takes only the corners that triangles use: primitives may share one long list.</summary>
    private List<int> Add(Gltf.MeshPrimitive primitive)
    {
        var triangles = new List<int>();
        var places = primitive.GetVertexAccessor("POSITION")?.AsVector3Array();
        if (places is null || primitive.DrawPrimitiveType < Gltf.PrimitiveType.TRIANGLES) return triangles;

        var directions = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var picture = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var known = new Dictionary<(int Index, int Side), int>();
        var mirrored = pose.GetDeterminant() < 0;
        foreach (var (a, second, third) in primitive.GetTriangleIndices())
        {
            var (b, c) = mirrored ? (third, second) : (second, third);
            var face = Vector3.Cross(Place(b) - Place(a), Place(c) - Place(a)).Normalized;
            triangles.AddRange(Corner(a, face, 1), Corner(b, face, 1), Corner(c, face, 1));
            if (primitive.Material is { DoubleSided: true })
                triangles.AddRange(Corner(a, face, -1), Corner(c, face, -1), Corner(b, face, -1));
        }

        return triangles;

        Vector3 Place(int index) => (uint)index < places.Count && System.Numerics.Vector3.Transform(places[index], pose) is var place
            && place.Length() <= Farthest ? place : throw new InvalidDataException("A corner of the model lies nowhere.");

        // A mesh without normals is shaded flat, so its triangles share no corners.
        int Corner(int index, Vector3 face, int side)
        {
            if (directions is not null && !known.TryAdd((index, side), vertices.Count)) return known[(index, side)];
            vertices.Add(Place(index));
            normals.Add((directions is null ? face : Turn(directions[index], face)) * side);
            uv.Add(picture is null ? Vector2.Zero : new Vector2(picture[index].X, 1 - picture[index].Y));
            return vertices.Count - 1;
        }
    }

    private Vector3 Turn(System.Numerics.Vector3 normal, Vector3 otherwise)
    {
        var turned = System.Numerics.Vector3.Normalize(System.Numerics.Vector3.TransformNormal(normal, normalPose));
        return float.IsFinite(turned.LengthSquared()) ? turned : otherwise;
    }
}
