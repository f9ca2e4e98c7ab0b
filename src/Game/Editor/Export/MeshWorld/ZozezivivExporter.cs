using SharpGLTF.Schema2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Game.Editor.MeshWorld;

/// <summary>Converts a GLB file to the mesh-world format, a binary format for a scene with static meshes, markers and a light.</summary>
public static class ZozezivivExporter
{
    private const float Far = 1_000_000;

    /// <summary>Written for values that the format requires but that we don't use.</summary>
    private const int Unused = 0;

    private static readonly string[] pointNames = ["START", "SAFESPOT"];

    /// <summary>The format requires bounds and a light. We use the same ones in every file.</summary>
    private static readonly float[] unlimitedBounds = [-Far, -Far, -Far, Far, Far, Far];
    private static readonly float[] light = [350.6717f, 525.5851f, 76.98148f, 195.97623f, 419.27728f, 24.076717f, 1, 1, 1];

    /// <summary>Converts a binary glTF file to a mesh-world file, which must contain its parts in exactly this order.</summary>
    public static ZozezivivData Convert(byte[] gltb, Color background, Color ambient)
    {
        var model = ReadContext.Create(file => throw new FileNotFoundException($"[{file}] is not embedded."))
            .ReadBinarySchema2(new MemoryStream(gltb));
        var stream = new MemoryStream();
        using (var writer = new CustomWriter(stream))
        {
            WriteRefPoints(writer, model);
            WriteSplines(writer);
            WriteLights(writer);
            WriteBackgroundAndAmbient(writer, background, ambient);
            WriteVertices(writer, model);
        }

        // The caller adds the source file if it's needed.
        return new ZozezivivData(SourceGlb: [], stream.ToArray(), [.. WriteTextures(model)]);
    }

    /// <summary>Writes the named points of the level, such as its start.</summary>
    private static void WriteRefPoints(CustomWriter writer, ModelRoot model)
    {
        var points = model.LogicalNodes.Where(IsRefPoint).ToList();
        writer.Write(points.Count);
        foreach (var point in points)
        {
            // Remove the number that modelling programs append to duplicate names, as in "SAFESPOT.001".
            var name = point.Name ?? throw new InvalidDataException("A reference point has no name.");
            writer.Write(name.Contains('.') ? name[..name.LastIndexOf('.')] : name);
            var position = point.WorldMatrix.Translation * Vertex.Scale;
            writer.Write(position.X, position.Y, -position.Z);
            writer.Write(Unused, Unused, Unused);
            writer.Write(Unused);
        }
    }

    private static bool IsRefPoint(Node node) =>
        node.Mesh is null || pointNames.Any(start => node.Name?.StartsWith(start, StringComparison.Ordinal) == true);

    private static void WriteSplines(CustomWriter writer)
    {
        const int count = 0;
        writer.Write(count);
    }

    private static void WriteLights(CustomWriter writer)
    {
        const int count = 1;
        writer.Write(count);
        writer.Write(Unused);
        writer.Write(light);
    }

    private static void WriteBackgroundAndAmbient(CustomWriter writer, Color background, Color ambient) =>
        writer.Write(background.r, background.g, background.b, ambient.r, ambient.g, ambient.b);

    /// <summary>Writes the vertices of all meshes in one list, and then the meshes, which refer to that list.</summary>
    private static void WriteVertices(CustomWriter writer, ModelRoot model)
    {
        var vertices = BuildVertList(model, out var meshes);
        writer.Write(vertices.Count);
        foreach (var vertex in vertices) writer.Write(vertex);
        writer.Write(unlimitedBounds);
        writer.Write(meshes.Count);
        foreach (var mesh in meshes)
        {
            writer.Write(unlimitedBounds);
            writer.Write(Unused);
            writer.Write(mesh.geoms.Count);
            foreach (var geom in mesh.geoms) WriteGeom(writer, mesh.name ?? "", geom);
        }
    }

    /// <summary>Writes a material, and the position of its triangles in the vertex list.</summary>
    private static void WriteGeom(CustomWriter writer, string name, Geom geom)
    {
        writer.Write(name);
        writer.Write(geom.ambient);
        writer.Write(geom.diffuse);
        writer.Write(geom.specular);
        writer.Write(geom.emissive);
        writer.Write(geom.power);
        writer.Write(geom.hasReflection);
        var isTextured = geom.texture is not null;
        writer.Write(isTextured ? 1 : 0);
        if (geom.texture is not null) writer.Write(geom.texture);
        writer.Write(geom.strips.Count);
        foreach (var strip in geom.strips)
        {
            writer.Write(strip.triangleCount);
            writer.Write(strip.vertexOffset);
        }
    }

    /// <summary>Collects the vertices of all meshes in one list.</summary>
    private static List<Vertex> BuildVertList(ModelRoot model, out List<Mesh> meshes)
    {
        var vertices = new List<Vertex>();
        meshes = [];
        foreach (var node in model.LogicalNodes.Where(node => node.Mesh is not null))
        {
            var geoms = new List<Geom>();
            foreach (var primitive in node.Mesh.Primitives)
                geoms.Add(GeomOf(primitive.Material, AddTriangles(vertices, primitive, node)));
            meshes.Add(new Mesh(node.Mesh.Name, geoms));
        }

        return vertices;
    }

    private static Geom GeomOf(Material? material, List<Strip> strips)
    {
        if (material is null) return new Geom(Vector4.One, Vector4.Zero, null, strips);
        var baseColor = BaseColorOf(material);
        var emissive = material.FindChannel("Emissive")!.Value.Color with { W = 1 };
        return new Geom(baseColor.Color, emissive, baseColor.Texture is null ? null : material.Name, strips);
    }

    /// <summary>Appends the triangles of a primitive to the vertex list. Returns a strip for each triangle.</summary>
    private static List<Strip> AddTriangles(List<Vertex> vertices, MeshPrimitive primitive, Node node)
    {
        var positions = GetVertexBuffer(primitive);
        var normals = GetNormalBuffer(primitive);
        var uvs = GetTexCoordBuffer(primitive);
        var world = node.WorldMatrix;
        var strips = new List<Strip>();
        foreach (var (a, b, c) in GetIndexBuffer(primitive))
        {
            strips.Add(new Strip(triangleCount: 1, vertices.Count));

            // Converted() mirrors z, which reverses the winding order of the triangle. Adding the vertices in reverse order corrects that.
            foreach (var corner in (ReadOnlySpan<int>)[c, b, a])
            {
                // Normals are used as they are: GltfExporter writes meshes in world space, on nodes without a rotation.
                var position = Vector3.Transform(positions[corner], world);
                var normal = normals[corner];
                var uv = uvs[corner];
                var vertex = new Vertex(position.X, position.Y, position.Z, normal.X, normal.Y, normal.Z, uv.X, uv.Y);
                vertices.Add(vertex.Converted());
            }
        }

        return strips;
    }

    private static IEnumerable<(string name, byte[] data)> WriteTextures(ModelRoot model)
    {
        var files = model.LogicalImages.ToDictionary(image => image, image => image.Content.Content.ToArray());
        foreach (var primitive in model.LogicalNodes.SelectMany(node => node.Mesh?.Primitives ?? []))
            if (primitive.Material is { } material && BaseColorOf(material).Texture is { } texture)
                yield return (material.Name, files[texture.PrimaryImage]);
    }

    private static IList<Vector3> GetVertexBuffer(MeshPrimitive primitive) => Attribute(primitive, "POSITION").AsVector3Array();

    private static IList<Vector3> GetNormalBuffer(MeshPrimitive primitive) => Attribute(primitive, "NORMAL").AsVector3Array();

    private static IList<System.Numerics.Vector2> GetTexCoordBuffer(MeshPrimitive primitive) =>
        Attribute(primitive, "TEXCOORD_0").AsVector2Array();

    private static IEnumerable<(int, int, int)> GetIndexBuffer(MeshPrimitive primitive) => primitive.GetTriangleIndices();

    private static Accessor Attribute(MeshPrimitive primitive, string name) =>
        primitive.GetVertexAccessor(name) ?? throw new InvalidDataException($"[{primitive.LogicalParent.Name}] has no [{name}].");

    private static MaterialChannel BaseColorOf(Material material) =>
        material.FindChannel("BaseColor") ?? throw new InvalidDataException($"[{material.Name}] has no base colour.");
}
