using Rollendra.Engine.Graphics;
using Rollendra.Engine.Models;
using Rollendra.Game.Data;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Editor;

/// <summary>Collects a level's meshes and markers for a GLB file. It mirrors z, since glTF's space is right-handed.</summary>
public sealed class GltfExporter
{
    private const string Png = ".png";
    private const float BaseBrightness = 0.75f;
    private const float EmissiveBrightness = 0.5f;

    private readonly GltfSceneBuilder scene = new();
    private readonly Dictionary<Texture2D, GltfPicture> pictures = [];

    public void WritePoint(Vector3 position, string name) => WriteEmpty(position, Vector3.Forward, Vector3.Up, name);

    public void WriteEmpty(Transform t, string name) => WriteEmpty(t.Position, t.Forward, t.Up, name);

    /// <summary>A node without a mesh.</summary>
    public void WriteEmpty(Vector3 position, Vector3 forward, Vector3 up, string name) =>
        scene.AddMarker(name, Matrix4x4.CreateWorld(Mirror(position), forward, up));

    /// <param name="t">Null if the corners are in world coordinates.</param>
    public void WriteQuad(Vector3[] corners, Transform? t, string name, Color color)
    {
        var vertices = corners[..4].Select(corner => LocalVertex(t, corner, Vector3.Zero, Vector2.Zero));
        scene.AddMesh(name, [.. vertices], [0, 1, 2, 0, 2, 3], new GltfSurface(color, Color.Black));
    }

    /// <summary>Writes a node in world coordinates for each submesh that has triangles.</summary>
    public void WriteMeshAsSubmeshes(Mesh mesh, MeshRenderer renderer, string name)
    {
        for (var i = 0; i < mesh.SubMeshCount; i++)
        {
            if (mesh.GetTriangles(i) is { Length: > 0 } triangles)
                WriteSubMesh(mesh, triangles, renderer.SharedMaterials[i], renderer.Transform, name);
        }
    }

    /// <summary>Writes the triangles that share one material.</summary>
    public void WriteSubMesh(Mesh mesh, int[] triangles, Material? material, Transform t, string name)
    {
        var normals = mesh.Normals;
        var uvs = mesh.Uv;
        var vertices = mesh.Vertices.Select(
            (position, i) => LocalVertex(t, position, normals.ElementAtOrDefault(i), uvs.ElementAtOrDefault(i)));

        // Mirroring z reverses the winding of each triangle, so it's reversed once more, unless the object itself is mirrored.
        var isMirrored = t.ToWorld.GetDeterminant() < 0;
        scene.AddMesh(name, [.. vertices], isMirrored ? triangles : ReverseWinding(triangles), SurfaceOf(material));
    }

    /// <summary>Returns the content of the GLB file, which is written to the disk only for a moment.</summary>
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

    /// <summary>glTF counts v downwards. Textures repeat, so -v is the same as 1 - v.</summary>
    private static GltfVertex Vertex(Vector3 position, Vector3 normal, Vector2 uv) => new(position, normal, new Vector2(uv.x, -uv.y));

    /// <summary>A vertex in glTF's world, from a position and a normal in an object's own space.</summary>
    private static GltfVertex LocalVertex(Transform? transform, Vector3 position, Vector3 normal, Vector2 uv)
    {
        var world = transform?.ToWorld ?? Matrix4x4.Identity;

        // Normals need the inverse transpose. Transformed like positions, they would no longer be perpendicular on a stretched slope.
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
        var picture = material.MainTexture is Texture2D texture ? PictureOf(texture) : null;
        return new GltfSurface((color * BaseBrightness).WithAlpha(color.a), color * EmissiveBrightness, picture);
    }

    /// <summary>The exported files refer to pictures by name, so two different pictures never get the same name.</summary>
    private GltfPicture PictureOf(Texture2D texture)
    {
        if (pictures.TryGetValue(texture, out var cached)) return cached;

        var png = texture.ToPng();
        var takenNames = pictures.Values.Where(other => !other.Png.SequenceEqual(png)).Select(other => other.Name[..^Png.Length]);
        var name = Utils.AlternativeName(takenNames, Utils.ToFileName(texture.Name, otherwise: "texture")) + Png;
        File.WriteAllBytes(Path.Combine(Utils.CreateDir(Context.UserRootPath, "temp", "exportTemp").FullName, name), png);
        return pictures[texture] = new GltfPicture(name, png);
    }
}
