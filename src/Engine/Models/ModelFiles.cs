using System.Buffers.Binary;
using System.Text.Json;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Models;

/// <summary>
/// Reads GLB files, and glTF files with embedded data. Downloaded levels contain them too, so they must not refer to other files or use up
/// all memory.
/// </summary>
public static class ModelFiles
{
    private const int MaxBytes = 32 << 20;

    /// <summary>This limit is low because the library visits nodes recursively, and searches all nodes for the parent of each.</summary>
    private const int MaxNodes = 2000;
    private const int MaxEntries = 20_000;

    /// <summary>Limit for the number of JSON values, because the library may create an object for each.</summary>
    private const int MaxValues = 1_000_000;

    /// <summary>A GLB file consists of a header and several chunks. Each chunk begins with its length and its type.</summary>
    private const int FileHeaderLength = 12;
    private const int ChunkHeaderLength = 8;

    /// <summary>Mirrors the z axis, because glTF uses a right-handed coordinate system. The export of levels does the reverse.</summary>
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
            // Also converts the various exceptions of the library, so that callers only have to handle one type.
            throw new InvalidDataException(error.Message, error);
        }
    }

    /// <summary>Throws if a file would crash the library or make it use up all memory.</summary>
    private static void CheckSafety(byte[] bytes)
    {
        var text = FindJson(bytes);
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

    /// <summary>
    /// Limits the total size of the pictures. The library copies the data for each picture, even if they all refer to the same part of the
    /// file.
    /// </summary>
    private static void CheckPictures(JsonElement model)
    {
        if (!model.TryGetProperty("images", out var images) || !model.TryGetProperty("bufferViews", out var views)) return;
        var copied = 0L;
        foreach (var image in images.EnumerateArray())
        {
            if (!image.TryGetProperty("bufferView", out var view) || view.GetInt32() >= views.GetArrayLength()) continue;
            copied += views[view.GetInt32()].GetProperty("byteLength").GetInt64();

            // Without such repetitions, the sum can't exceed MaxBytes. Twice as much is allowed, so that some data may be used again.
            if (copied > 2 * MaxBytes) throw new InvalidDataException("The model's pictures are too large.");
        }
    }

    private static bool ClaimsMoreThan(JsonElement entry, int length) => entry.EnumerateObject().Any(member => member.Name switch
    {
        "count" or "byteLength" => (ulong)member.Value.GetInt64() > (ulong)length,
        "sparse" => ClaimsMoreThan(member.Value, length),
        _ => false,
    });

    /// <summary>Returns the JSON text of a file: a whole glTF file, or the first chunk of a GLB file.</summary>
    private static ReadOnlyMemory<byte> FindJson(byte[] bytes)
    {
        var isBinary = bytes.AsSpan().StartsWith("glTF"u8);
        if (!isBinary)
        {
            var byteOrderMark = "\uFEFF"u8;
            return bytes.AsMemory(bytes.AsSpan().StartsWith(byteOrderMark) ? byteOrderMark.Length : 0);
        }

        CheckChunks(bytes);
        var jsonLength = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(FileHeaderLength));
        return bytes.AsMemory(FileHeaderLength + ChunkHeaderLength, jsonLength);
    }

    /// <summary>
    /// Refuses GLB files with incomplete chunks, because the library would allocate their full length first. Also refuses files with more
    /// than one JSON chunk, because the library would read the last one, and only the first one is checked here.
    /// </summary>
    private static void CheckChunks(byte[] bytes)
    {
        var chunkStart = FileHeaderLength;
        while (chunkStart < bytes.Length)
        {
            var length = BinaryPrimitives.ReadUInt32LittleEndian(bytes.AsSpan(chunkStart));
            var isJson = bytes.AsSpan(chunkStart + sizeof(uint)).StartsWith("JSON"u8);
            var isFirst = chunkStart == FileHeaderLength;
            var isComplete = length <= bytes.Length - chunkStart - ChunkHeaderLength;
            var hasRightKind = isFirst ? isJson : !isJson;
            if (!isComplete || !hasRightKind) throw new InvalidDataException("The file is damaged.");
            chunkStart += ChunkHeaderLength + (int)length;
        }
    }

    private static ModelRoot Parse(byte[] bytes)
    {
        var context = ReadContext.Create(file => throw new InvalidDataException($"[{file}] has to be embedded in the model."));

        // Skip the strict validation, which many usable files fail. This class checks what it uses itself.
        context.Validation = ValidationMode.Skip;
        return context.ReadSchema2(new MemoryStream(bytes));
    }

    /// <summary>Converts a parsed file. Throws if the model exceeds the limits.</summary>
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

    /// <summary>Finds all nodes with a mesh, and their poses relative to the model.</summary>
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
