/*
 * Collects nodes, meshes, materials and pictures in one SharpGLTF model in memory, which SaveGlb()
 * writes to a file. AddMesh() takes the usable triangles from CornersOf(), merges their corners,
 * copies the result into buffers and attaches a new material. Vector types here are those of
 * System.Numerics; the engine's vectors in GltfVertex convert to them implicitly.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Rollendra.Engine.Models;

/// <summary>Writes a glTF scene. Its nodes keep the order in which they are added.</summary>
public sealed class GltfSceneBuilder
{
    private readonly ModelRoot model = ModelRoot.CreateModel();
    /// <summary>
    /// Records compare arrays by reference, so a picture is found again only with the same name and
    /// the same Png array, not with a copy of it.
    /// </summary>
    private readonly Dictionary<GltfPicture, Image> images = [];

    public GltfSceneBuilder() => model.DefaultScene = model.UseScene(0);

    /// <summary>Adds a node without a mesh.</summary>
    public void AddMarker(string name, Matrix4x4 pose) => model.DefaultScene.CreateNode(name).LocalMatrix = pose;

    /// <summary>Adds a node with a mesh. Triangles without an area are left out. If no others exist, no node is added.</summary>
    public void AddMesh(string name, GltfVertex[] vertices, int[] triangles, GltfSurface surface)
    {
        // Merge equal vertices.
        var vertexIndices = new OrderedDictionary<GltfVertex, int>();
        var triangleIndices = new List<int>();
        foreach (var corner in CornersOf(vertices, triangles))
        {
            // The count is read before the insertion, so a new vertex gets the next free index and
            // a known one keeps its own. Triangles 0 1 2 and 2 1 3 have six corners but yield four
            // vertices if the shared corners agree in position, normal and UV. The dictionary
            // keeps insertion order, so its keys can be written below as the vertex list.
            vertexIndices.TryAdd(corner, vertexIndices.Count);
            triangleIndices.Add(vertexIndices[corner]);
        }

        // Nothing has been created yet, so no empty mesh or unused material ends up in the file.
        if (triangleIndices.Count == 0) return;
        var mesh = model.CreateMesh(name);
        var primitive = mesh.CreatePrimitive();
        var used = vertexIndices.Keys;
        primitive.SetVertexAccessor("POSITION", CreateAttribute<Vector3>([.. used.Select(vertex => vertex.Position)], DimensionType.VEC3));
        primitive.SetVertexAccessor("NORMAL", CreateAttribute<Vector3>([.. used.Select(vertex => vertex.Normal)], DimensionType.VEC3));
        primitive.SetVertexAccessor("TEXCOORD_0", CreateAttribute<Vector2>([.. used.Select(vertex => vertex.Uv)], DimensionType.VEC2));
        primitive.SetIndexAccessor(CreateIndices([.. triangleIndices]));
        primitive.Material = CreateMaterial(surface);
        model.DefaultScene.CreateNode(name).Mesh = mesh;
    }

    public void SaveGlb(string path)
    {
        using var file = File.Create(path);
        model.WriteGLB(file);
    }

    /// <summary>Returns three corners for each triangle that has an area. Their normals have a length of 1, as glTF requires.</summary>
    private static IEnumerable<GltfVertex> CornersOf(GltfVertex[] vertices, int[] triangles)
    {
        // The length has to be a multiple of three. Otherwise the lookup below throws, as it does
        // for an index out of range, before AddMesh() has changed the model.
        for (var i = 0; i < triangles.Length; i += 3)
        {
            GltfVertex[] corners = [vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]]];
            var origin = corners[0].Position;
            // Its length is twice the triangle's area, so it has no direction if corners coincide
            // or lie on one line. The order of the corners decides which way it points: (0, 0, 0),
            // (1, 0, 0), (0, 1, 0) gives +z.
            var across = Vector3.Cross(corners[1].Position - origin, corners[2].Position - origin);
            if (Unit(across) is not { } faceNormal) continue;
            foreach (var corner in corners) yield return corner with { Normal = Unit(corner.Normal) ?? faceNormal };
        }
    }

    /// <summary>Normalises a vector. Returns null if it has no direction.</summary>
    private static Vector3? Unit(Vector3 vector) =>
        vector.Length() is > 1e-15f and < float.PositiveInfinity ? Vector3.Normalize(vector) : null;

    /// <summary>
    /// glTF limits colour factors to the range from 0 to 1, so brighter emissive colours are cut
    /// off.
    /// </summary>
    private static Vector4 ToFactor(Maths.Color color) => Vector4.Clamp(new(color.r, color.g, color.b, color.a), Vector4.Zero, Vector4.One);

    private Accessor CreateAttribute<T>(T[] values, DimensionType dimensions) where T : struct
    {
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(CreateView(values, BufferMode.ARRAY_BUFFER), 0, values.Length, new AttributeFormat(dimensions));
        return accessor;
    }

    private Accessor CreateIndices(int[] indices)
    {
        var accessor = model.CreateAccessor();
        // With 32-bit indices, a mesh can have more than 65535 vertices.
        accessor.SetIndexData(CreateView(indices, BufferMode.ELEMENT_ARRAY_BUFFER), 0, indices.Length, IndexEncodingType.UNSIGNED_INT);
        return accessor;
    }

    private BufferView CreateView<T>(T[] values, BufferMode target) where T : struct
    {
        var bytes = MemoryMarshal.AsBytes(values.AsSpan());
        // A stride of 0 means that the values are tightly packed: three Vector3 take 36 bytes.
        var view = model.CreateBufferView(bytes.Length, 0, target);
        bytes.CopyTo(view.Content);
        return view;
    }

    /// <summary>Creates a two-sided, non-metallic material.</summary>
    private Material CreateMaterial(GltfSurface surface)
    {
        var material = model.CreateMaterial(surface.Picture?.Name);
        material.InitializePBRMetallicRoughness();
        material.DoubleSided = true;
        if (surface.BaseColor.a < 1) material.Alpha = AlphaMode.BLEND;
        // Has to be set, because glTF's default factor is 1, fully metallic.
        material.FindChannel("MetallicRoughness")!.Value.SetFactor("MetallicFactor", 0);

        // The channel is a struct, so its colour can only be assigned through a variable. The
        // assignment still reaches the material.
        var emissive = material.FindChannel("Emissive")!.Value;
        emissive.Color = ToFactor(surface.Emissive.WithAlpha(1));
        var baseColor = material.FindChannel("BaseColor")!.Value;
        baseColor.Color = ToFactor(surface.BaseColor);
        // The 0 selects the UV set that AddMesh() stores as TEXCOORD_0.
        if (surface.Picture is { } picture) baseColor.SetTexture(0, FindOrCreateImage(picture));
        return material;
    }

    private Image FindOrCreateImage(GltfPicture picture)
    {
        if (images.TryGetValue(picture, out var image)) return image;
        image = model.CreateImage(picture.Name);
        image.Content = new MemoryImage(picture.Png);
        return images[picture] = image;
    }
}
