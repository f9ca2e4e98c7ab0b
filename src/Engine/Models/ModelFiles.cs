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
    private const int MaxBytes = 32 << 20;

    /// <summary>The limit is low because the library visits nodes by recursion, and searches all nodes for the parent of each.</summary>
    private const int MaxNodes = 2000;
    private const int MaxEntries = 20_000;

    /// <summary>The limit for all values in the JSON text, because the library may make an object for each.</summary>
    private const int MaxValues = 1_000_000;

    /// <summary>A GLB file has a header and several chunks. Each chunk begins with its length and its kind.</summary>
    private const int FileHeaderLength = 12;
    private const int ChunkHeaderLength = 8;

    /// <summary>glTF is right-handed. Exported levels are mirrored on z, so they come back as they were.</summary>
    private static readonly Matrix4x4 IntoOurSpace = Matrix4x4.CreateScale(1, 1, -1);

    /// <summary>Reads a model from the content of its file.</summary>
    /// <param name="extension">Without the dot.</param>
    /// <exception cref="InvalidDataException">For whatever is wrong with the file.</exception>
    public static Model Read(byte[] bytes, string extension, ModelSize limit)
    {
        try
        {
            if (extension.ToLowerInvariant() is not ("glb" or "gltf")) throw new NotSupportedException("Models are GLB or glTF files.");
            if (bytes.Length > MaxBytes) throw new NotSupportedException("The file is too large.");
            CheckSafety(bytes);
            return Convert(Parse(bytes), limit);
        }
        catch (Exception error) when (error is not InvalidDataException)
        {
            throw new InvalidDataException(error.Message, error);
        }
    }

    /// <summary>Refuses files that would crash the library or have it use up all memory.</summary>
    private static void CheckSafety(byte[] bytes)
    {
        var text = JsonOf(bytes);
        CheckValueCount(text.Span);
        using var document = JsonDocument.Parse(text, new JsonDocumentOptions { AllowDuplicateProperties = false });
        CheckPictures(document.RootElement);
        foreach (var member in document.RootElement.EnumerateObject())
            if (member.Value.ValueKind == JsonValueKind.Array) CheckList(member.Name, member.Value, bytes.Length);
    }

    private static void CheckList(string name, JsonElement list, int fileLength)
    {
        if (list.GetArrayLength() > (name == "nodes" ? MaxNodes : MaxEntries))
            throw new InvalidDataException($"The model has too many {name}.");
        foreach (var entry in list.EnumerateArray())
        {
            if (name is "accessors" or "buffers" or "bufferViews" && ClaimsMoreThan(entry, fileLength))
                throw new InvalidDataException("The model claims more data than it has.");
            if (name == "extensionsRequired" && entry.GetString()!.EndsWith("_compression", StringComparison.Ordinal))
                throw new InvalidDataException("Compressed meshes can't be read.");
        }
    }

    private static void CheckValueCount(ReadOnlySpan<byte> text)
    {
        var reader = new Utf8JsonReader(text);
        for (var valuesLeft = MaxValues; reader.Read(); valuesLeft--)
            if (valuesLeft == 0) throw new InvalidDataException("The model has too many parts.");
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
            if (copied > 2 * MaxBytes) throw new InvalidDataException("The model's pictures are too large.");
        }
    }

    private static bool ClaimsMoreThan(JsonElement entry, int length) => entry.EnumerateObject().Any(member => member.Name switch
    {
        "count" or "byteLength" => (ulong)member.Value.GetInt64() > (ulong)length,
        "sparse" => ClaimsMoreThan(member.Value, length),
        _ => false,
    });

    /// <summary>The JSON text of a file: a whole glTF file, or the first chunk of a GLB file.</summary>
    private static ReadOnlyMemory<byte> JsonOf(byte[] bytes)
    {
        var isBinary = bytes.AsSpan().StartsWith("glTF"u8);
        if (!isBinary)
        {
            var byteOrderMark = "\uFEFF"u8;
            return bytes.AsMemory(bytes.AsSpan().StartsWith(byteOrderMark) ? byteOrderMark.Length : 0);
        }

        // The library allocates memory for a chunk before it checks that the chunk is there, and uses the last JSON chunk that it finds.
        var chunk = FileHeaderLength;
        while (chunk < bytes.Length)
        {
            var length = BinaryPrimitives.ReadUInt32LittleEndian(bytes.AsSpan(chunk));
            var isJson = bytes.AsSpan(chunk + sizeof(uint)).StartsWith("JSON"u8);
            var mustBeJson = chunk == FileHeaderLength;
            if (length > bytes.Length - chunk - ChunkHeaderLength || isJson != mustBeJson)
                throw new InvalidDataException("The file is damaged.");
            chunk += ChunkHeaderLength + (int)length;
        }

        var jsonLength = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(FileHeaderLength));
        return bytes.AsMemory(FileHeaderLength + ChunkHeaderLength, jsonLength);
    }

    private static ModelRoot Parse(byte[] bytes)
    {
        var context = ReadContext.Create(file => throw new InvalidDataException($"[{file}] has to be embedded in the model."));

        // Many programs write files that are fine to look at and fail a strict test. What we use, we test ourselves.
        context.Validation = ValidationMode.Skip;
        return context.ReadSchema2(new MemoryStream(bytes));
    }

    /// <summary>Converts the nodes of a file into a model, unless that would be larger than allowed.</summary>
    private static Model Convert(ModelRoot file, ModelSize limit)
    {
        var nodes = FindNodesWithMesh(file);
        var usesOfMeshes = nodes.CountBy(entry => entry.Node.Mesh);
        var triangles = usesOfMeshes.Sum(uses => MeshReader.CountTriangles(uses.Key) * uses.Value);
        if (nodes.Count > limit.Parts || triangles > limit.Triangles) throw new InvalidDataException("The model is too large.");

        var materials = new MaterialReader(limit.Pixels);
        var parts = nodes.ConvertAll(entry => MeshReader.Read(entry.Node, entry.Pose, materials));
        parts.RemoveAll(part => part.Materials.Length == 0);
        if (parts.Count == 0) throw new InvalidDataException("The model has no triangles.");
        return new Model(parts, new ModelSize(parts.Count, triangles, materials.Pixels));
    }

    /// <summary>Finds all nodes that have a mesh, and where each lies in the model.</summary>
    private static List<(Node Node, Matrix4x4 Pose)> FindNodesWithMesh(ModelRoot file)
    {
        var found = new List<(Node, Matrix4x4)>();
        var visited = new HashSet<Node>();
        var scene = file.DefaultScene ?? file.LogicalScenes.FirstOrDefault();
        var roots = scene?.VisualChildren ?? [];
        var waiting = new Queue<(Node Node, Matrix4x4 ParentPose)>(roots.Select(node => (node, IntoOurSpace)));
        while (waiting.TryDequeue(out var next))
        {
            if (!visited.Add(next.Node)) throw new InvalidDataException("The model's nodes don't form a tree.");
            var pose = next.Node.LocalMatrix * next.ParentPose;
            if (next.Node.Mesh is not null) found.Add((next.Node, pose));
            foreach (var child in next.Node.VisualChildren) waiting.Enqueue((child, pose));
        }

        return found;
    }
}
