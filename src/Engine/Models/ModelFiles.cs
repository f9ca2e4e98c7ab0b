using System.Buffers.Binary;
using System.Text.Json;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Models;

/// <summary>
/// Reads GLB files, and glTF files with embedded data. Files may come from strangers, so they can't refer to other files or use up all
/// memory.
/// </summary>
public static class ModelFiles
{
    private const int MostBytes = 32 << 20;

    /// <summary>So few because the library follows nodes by recursion, and searches all of them for the parent of each.</summary>
    private const int MostNodes = 2000;
    private const int MostEntries = 20_000;

    /// <summary>The limit for all values in the JSON text, because the library may make an object for each.</summary>
    private const int MostValues = 1_000_000;
    private const int BinaryHeader = 20;

    /// <summary>glTF is right-handed. Exported levels are mirrored on z, so they come back as they were.</summary>
    private static readonly Matrix4x4 IntoOurSpace = Matrix4x4.CreateScale(1, 1, -1);

    /// <param name="extension">Without the dot.</param>
    /// <exception cref="InvalidDataException">For whatever is wrong with the file.</exception>
    public static Model Read(byte[] bytes, string extension, ModelSize most)
    {
        try
        {
            if (extension.ToLowerInvariant() is not ("glb" or "gltf")) throw new NotSupportedException("Models are GLB or glTF files.");
            if (bytes.Length > MostBytes) throw new NotSupportedException("The file is too large.");
            Screen(bytes);
            return Convert(Parse(bytes), most);
        }
        catch (Exception error) when (error is not InvalidDataException)
        {
            throw new InvalidDataException(error.Message, error);
        }
    }

    /// <summary>Refuses files that would be dangerous to pass to the library.</summary>
    private static void Screen(byte[] bytes)
    {
        var text = JsonOf(bytes);
        CountValues(text.Span);
        using var document = JsonDocument.Parse(text, new JsonDocumentOptions { AllowDuplicateProperties = false });
        CheckPictures(document.RootElement);
        foreach (var list in document.RootElement.EnumerateObject().Where(member => member.Value.ValueKind == JsonValueKind.Array))
        {
            var name = list.Name;
            if (list.Value.GetArrayLength() > (name == "nodes" ? MostNodes : MostEntries))
                throw new InvalidDataException($"The model has too many {name}.");
            foreach (var entry in list.Value.EnumerateArray())
            {
                if (name is "accessors" or "buffers" or "bufferViews" && ClaimsMoreThan(entry, bytes.Length))
                    throw new InvalidDataException("The model claims more data than it has.");
                if (name == "extensionsRequired" && entry.GetString()!.EndsWith("_compression", StringComparison.Ordinal))
                    throw new InvalidDataException("Compressed meshes can't be read.");
            }
        }
    }

    private static void CountValues(ReadOnlySpan<byte> text)
    {
        var reader = new Utf8JsonReader(text);
        for (var left = MostValues; reader.Read(); left--)
            if (left == 0) throw new InvalidDataException("The model has too many parts.");
    }

    /// <summary>Limits the data of all pictures, because the library copies each one out of the data, even if many are the same.</summary>
    private static void CheckPictures(JsonElement model)
    {
        if (!model.TryGetProperty("images", out var images) || !model.TryGetProperty("bufferViews", out var views)) return;
        var copied = 0L;
        foreach (var image in images.EnumerateArray())
        {
            if (!image.TryGetProperty("bufferView", out var view) || view.GetInt32() >= views.GetArrayLength()) continue;
            copied += views[view.GetInt32()].GetProperty("byteLength").GetInt64();
            if (copied > 2 * MostBytes) throw new InvalidDataException("The model's pictures are too large.");
        }
    }

    private static bool ClaimsMoreThan(JsonElement entry, int length) => entry.EnumerateObject().Any(member => member.Name switch
    {
        "count" or "byteLength" => (ulong)member.Value.GetInt64() > (ulong)length,
        "sparse" => ClaimsMoreThan(member.Value, length),
        _ => false,
    });

    private static ReadOnlyMemory<byte> JsonOf(byte[] bytes)
    {
        if (!bytes.AsSpan().StartsWith("glTF"u8)) return bytes.AsMemory(bytes.AsSpan().StartsWith("\uFEFF"u8) ? 3 : 0);

        // The library allocates memory for a chunk before it checks that the chunk is there, and uses the last JSON chunk that it finds.
        for (var at = 12; at < bytes.Length;)
        {
            var length = BinaryPrimitives.ReadUInt32LittleEndian(bytes.AsSpan(at));
            if (length > bytes.Length - at - 8 || bytes.AsSpan(at + 4).StartsWith("JSON"u8) != (at == 12))
                throw new InvalidDataException("The file is damaged.");
            at += 8 + (int)length;
        }

        return bytes.AsMemory(BinaryHeader, BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(12)));
    }

    private static ModelRoot Parse(byte[] bytes)
    {
        var context = ReadContext.Create(file => throw new InvalidDataException($"[{file}] has to be embedded in the model."));

        // Many programs write files that are fine to look at and fail a strict test. What we use, we test ourselves.
        context.Validation = ValidationMode.Skip;
        return context.ReadSchema2(new MemoryStream(bytes));
    }

    private static Model Convert(ModelRoot file, ModelSize most)
    {
        var placed = FindMeshes(file);
        var triangles = placed.CountBy(found => found.Node.Mesh).Sum(uses => MeshReader.CountTriangles(uses.Key) * uses.Value);
        if (placed.Count > most.Parts || triangles > most.Triangles) throw new InvalidDataException("The model is too large.");

        var materials = new MaterialReader(most.Pixels);
        var parts = placed.ConvertAll(found => MeshReader.Read(found.Node, found.Pose, materials));
        parts.RemoveAll(part => part.Materials.Length == 0);
        if (parts.Count == 0) throw new InvalidDataException("The model has no triangles.");
        return new Model(parts, new ModelSize(parts.Count, triangles, materials.Pixels));
    }

    private static List<(Node Node, Matrix4x4 Pose)> FindMeshes(ModelRoot file)
    {
        var found = new List<(Node, Matrix4x4)>();
        var seen = new HashSet<Node>();
        var scene = file.DefaultScene ?? file.LogicalScenes.FirstOrDefault();
        var open = new Queue<(Node Node, Matrix4x4 Parent)>((scene?.VisualChildren ?? []).Select(node => (node, IntoOurSpace)));
        while (open.TryDequeue(out var next))
        {
            if (!seen.Add(next.Node)) throw new InvalidDataException("The model's nodes don't form a tree.");
            var pose = next.Node.LocalMatrix * next.Parent;
            if (next.Node.Mesh is not null) found.Add((next.Node, pose));
            foreach (var child in next.Node.VisualChildren) open.Enqueue((child, pose));
        }

        return found;
    }
}
