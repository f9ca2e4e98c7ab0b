using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Rollendra.Engine.Models;

/// <summary>Writes a glTF scene whose nodes keep their order, with the unit normals and whole triangles that the format demands.</summary>
public sealed class GltfSceneBuilder
{
    private readonly ModelRoot model = ModelRoot.CreateModel();
    private readonly Dictionary<GltfPicture, Image> images = [];

    public GltfSceneBuilder() => model.DefaultScene = model.UseScene(0);

    public void AddMarker(string name, Matrix4x4 place) => model.DefaultScene.CreateNode(name).LocalMatrix = place;

    /// <summary>A node with one mesh of one primitive. Triangles without an area are left out; with none left, nothing is added.</summary>
    public void AddMesh(string name, GltfVertex[] vertices, int[] triangles, GltfSurface surface)
    {
        var numbers = new OrderedDictionary<GltfVertex, int>();
        var indices = new List<int>();
        foreach (var corner in Corners(vertices, triangles))
        {
            numbers.TryAdd(corner, numbers.Count);
            indices.Add(numbers[corner]);
        }

        if (indices.Count == 0) return;
        var mesh = model.CreateMesh(name);
        var primitive = mesh.CreatePrimitive();
        var used = numbers.Keys;
        primitive.SetVertexAccessor("POSITION", Attribute<Vector3>([.. used.Select(vertex => vertex.Position)], DimensionType.VEC3));
        primitive.SetVertexAccessor("NORMAL", Attribute<Vector3>([.. used.Select(vertex => vertex.Normal)], DimensionType.VEC3));
        primitive.SetVertexAccessor("TEXCOORD_0", Attribute<Vector2>([.. used.Select(vertex => vertex.Uv)], DimensionType.VEC2));
        primitive.SetIndexAccessor(Indices([.. indices]));
        primitive.Material = MaterialOf(surface);
        model.DefaultScene.CreateNode(name).Mesh = mesh;
    }

    public void SaveGlb(string path)
    {
        using var file = File.Create(path);
        model.WriteGLB(file);
    }

    private static IEnumerable<GltfVertex> Corners(GltfVertex[] vertices, int[] triangles)
    {
        for (var i = 0; i < triangles.Length; i += 3)
        {
            GltfVertex[] corners = [vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]]];
            var origin = corners[0].Position;
            if (Unit(Vector3.Cross(corners[1].Position - origin, corners[2].Position - origin)) is not { } face) continue;
            foreach (var corner in corners) yield return corner with { Normal = Unit(corner.Normal) ?? face };
        }
    }

    /// <summary>Null if the vector has no direction.</summary>
    private static Vector3? Unit(Vector3 vector) =>
        vector.Length() is > 1e-15f and < float.PositiveInfinity ? Vector3.Normalize(vector) : null;

    private static Vector4 Factor(Maths.Color color) => Vector4.Clamp(new(color.r, color.g, color.b, color.a), Vector4.Zero, Vector4.One);

    private Accessor Attribute<T>(T[] values, DimensionType dimensions) where T : struct
    {
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(ViewOf(values, BufferMode.ARRAY_BUFFER), 0, values.Length, new AttributeFormat(dimensions));
        return accessor;
    }

    private Accessor Indices(int[] indices)
    {
        var accessor = model.CreateAccessor();
        accessor.SetIndexData(ViewOf(indices, BufferMode.ELEMENT_ARRAY_BUFFER), 0, indices.Length, IndexEncodingType.UNSIGNED_INT);
        return accessor;
    }

    private BufferView ViewOf<T>(T[] values, BufferMode target) where T : struct
    {
        var bytes = MemoryMarshal.AsBytes(values.AsSpan());
        var view = model.CreateBufferView(bytes.Length, 0, target);
        bytes.CopyTo(view.Content);
        return view;
    }

    private Material MaterialOf(GltfSurface surface)
    {
        var material = model.CreateMaterial(surface.Picture?.Name);
        material.InitializePBRMetallicRoughness();
        material.DoubleSided = true;
        if (surface.BaseColor.a < 1) material.Alpha = AlphaMode.BLEND;
        material.FindChannel("MetallicRoughness")!.Value.SetFactor("MetallicFactor", 0);

        var emissive = material.FindChannel("Emissive")!.Value;
        emissive.Color = Factor(surface.Emissive.WithAlpha(1));
        var baseColor = material.FindChannel("BaseColor")!.Value;
        baseColor.Color = Factor(surface.BaseColor);
        if (surface.Picture is { } picture) baseColor.SetTexture(0, ImageOf(picture));
        return material;
    }

    private Image ImageOf(GltfPicture picture)
    {
        if (images.TryGetValue(picture, out var image)) return image;
        image = model.CreateImage(picture.Name);
        image.Content = new MemoryImage(picture.Png);
        return images[picture] = image;
    }
}
