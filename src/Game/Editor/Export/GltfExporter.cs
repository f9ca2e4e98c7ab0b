using Rollendra.Engine.Graphics;
using Rollendra.Engine.Models;
using Rollendra.Game.Data;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Editor;

/// <summary>Collects a level's meshes and markers and writes them to a GLB file. Mirrors z, because glTF is right-handed.</summary>
public sealed class GltfExporter
{
    private const string PngExtension = ".png";
    private const float BaseBrightness = 0.75f;
    private const float EmissiveBrightness = 0.5f;

    private readonly GltfSceneBuilder scene = new();
    private readonly Dictionary<Texture2D, GltfPicture> pictures = [];

    public void WritePoint(Vector3 position, string name) => WriteEmpty(position, Vector3.Forward, Vector3.Up, name);

    public void WriteEmpty(Transform t, string name) => WriteEmpty(t.Position, t.Forward, t.Up, name);

    /// <summary>Adds a node without a mesh.</summary>
    public void WriteEmpty(Vector3 position, Vector3 forward, Vector3 up, string name) =>
        scene.AddMarker(name, Matrix4x4.CreateWorld(Mirror(position), forward, up));

    /// <param name="t">The transform of the object to which the corners are relative. Null for world coordinates.</param>
    public void WriteQuad(Vector3[] corners, Transform? t, string name, Color color)
    {
        var vertices = corners[..4].Select(corner => LocalVertex(t, corner, Vector3.Zero, Vector2.Zero));
        scene.AddMesh(name, [.. vertices], [0, 1, 2, 0, 2, 3], new GltfSurface(color, Color.Black));
    }

    /// <summary>Adds a node for each submesh that has triangles. All vertices are in world coordinates.</summary>
    public void WriteMeshAsSubmeshes(Mesh mesh, MeshRenderer renderer, string name)
    {
        for (var i = 0; i < mesh.SubMeshCount; i++)
        {
            if (mesh.GetTriangles(i) is { Length: > 0 } triangles)
                WriteSubMesh(mesh, triangles, renderer.SharedMaterials[i], renderer.Transform, name);
        }
    }

    /// <summary>Adds a node for the triangles that share one material.</summary>
    public void WriteSubMesh(Mesh mesh, int[] triangles, Material? material, Transform t, string name)
    {
        var normals = mesh.Normals;
        var uvs = mesh.Uv;
        var vertices = mesh.Vertices.Select(
            (position, i) => LocalVertex(t, position, normals.ElementAtOrDefault(i), uvs.ElementAtOrDefault(i)));

        // Mirroring z reverses the winding order of each triangle, so reverse it again, unless the object itself is mirrored as well.
        var isMirrored = t.ToWorld.GetDeterminant() < 0;
        scene.AddMesh(name, [.. vertices], isMirrored ? triangles : ReverseWinding(triangles), SurfaceOf(material));
    }

    /// <summary>Returns the content of the GLB file. Uses a temporary file.</summary>
    public byte[] BuildGlb()
    {
        var folder = Utils.CreateDir(Context.UserRootPath, "Temp", "zozezivivExport");
        try
        {
            var file = Path.Combine(folder.FullName, "export.glb");
            scene.SaveGlb(file);
            return File.ReadAllBytes(file);
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    private static Vector3 Mirror(Vector3 vector) => new(vector.x, vector.y, -vector.z);

    private static int[] ReverseWinding(int[] triangles) =>
        [.. triangles.Chunk(3).SelectMany(corners => new[] { corners[0], corners[2], corners[1] })];

    /// <summary>Flips v, which points down in glTF. Textures repeat, so -v has the same effect as 1 - v.</summary>
    private static GltfVertex Vertex(Vector3 position, Vector3 normal, Vector2 uv) => new(position, normal, new Vector2(uv.x, -uv.y));

    /// <summary>Converts a vertex from an object's local space to glTF's world space.</summary>
    private static GltfVertex LocalVertex(Transform? transform, Vector3 position, Vector3 normal, Vector2 uv)
    {
        var world = transform?.ToWorld ?? Matrix4x4.Identity;

        // Normals need the inverse transpose. Otherwise, they wouldn't stay perpendicular to the surface of a non-uniformly scaled object.
        var forNormals = Matrix4x4.Invert(world, out var inverse) ? Matrix4x4.Transpose(inverse) : default;
        return Vertex(
            Mirror(System.Numerics.Vector3.Transform(position, world)),
            Mirror(System.Numerics.Vector3.TransformNormal(normal, forNormals)),
            uv);
    }

    private GltfSurface SurfaceOf(Material? material)
    {
        if (material is null) return new GltfSurface(Color.White, Color.Black);
        var color = material.Color;
        var picture = material.MainTexture is Texture2D texture ? ExportTexture(texture) : null;
        return new GltfSurface((color * BaseBrightness).WithAlpha(color.a), color * EmissiveBrightness, picture);
    }

    /// <summary>Converts a texture to a PNG. Also leaves a copy in the folder "exportTemp", which the game itself doesn't use.</summary>
    private GltfPicture ExportTexture(Texture2D texture)
    {
        if (pictures.TryGetValue(texture, out var cached)) return cached;

        var png = texture.ToPng();

        // The exported files refer to images by name, so two different images must not have the same one.
        var takenNames = pictures.Values.Where(other => !other.Png.SequenceEqual(png)).Select(other => other.Name[..^PngExtension.Length]);
        var name = Utils.AlternativeName(takenNames, Utils.ToFileName(texture.Name, otherwise: "texture")) + PngExtension;
        var folder = Utils.CreateDir(Context.UserRootPath, "temp", "exportTemp").FullName;
        File.WriteAllBytes(Path.Combine(folder, name), png);
        return pictures[texture] = new GltfPicture(name, png);
    }
}
