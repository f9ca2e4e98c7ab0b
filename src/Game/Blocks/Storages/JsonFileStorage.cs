using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A folder on disk that is read and written: the user's levels, blocks and campaigns.</summary>
public sealed class JsonFileStorage : Storage
{
    /// <summary>Drafts of files that a crash left unfinished.</summary>
    private static readonly Regex drafts = new(@"\.new$");

    private readonly Regex[] ignore;

    /// <param name="ignore">Patterns for names of files that are never listed.</param>
    public JsonFileStorage(string rootPath, params string[] ignore)
    {
        Root = Normalize(Path.GetFullPath(rootPath)).TrimEnd('/') + "/";
        this.ignore = [.. ignore.Select(pattern => new Regex(pattern)), drafts];
    }

    public string Root { get; }
    public bool Writeable => true;
    public bool Custom { get; set; } = true;

    public T? Read<T>(string path)
    {
        using var reader = new JsonTextReader(File.OpenText(RecordFile(path))) { PropertyNameTable = new DefaultJsonNameTable() };
        return JsonSerializer.Create(JsonProfiles.Catalogue()).Deserialize<T>(reader);
    }

    public byte[] Read(string path) => File.ReadAllBytes(Inside(path));

    public void Write<T>(string path, T content) => SafeFile.Write(RecordFile(path), stream =>
    {
        using var writer = new StreamWriter(stream, bufferSize: 1 << 16, leaveOpen: true);
        JsonSerializer.Create(JsonProfiles.Catalogue()).Serialize(writer, content, typeof(T));
    });

    public void Delete(string path)
    {
        var place = Inside(path);
        if (Directory.Exists(place)) Directory.Delete(place, recursive: true);
        else if (File.Exists(RecordFile(path))) File.Delete(RecordFile(path));
    }

    public void Move(string path, string to)
    {
        // In one step where that is possible: nothing can then be left half way.
        if (Directory.Exists(Inside(to)) || !Directory.Exists(Path.GetDirectoryName(Inside(to)))) Utils.MoveDirectory(Inside(path), Inside(to));
        else Directory.Move(Inside(path), Inside(to));
    }

    public List<string> Files(string path) => List(path, Directory.EnumerateFiles)
        .FindAll(file => !ignore.Any(pattern => pattern.IsMatch(Path.GetFileName(file))));

    public List<string> Dirs(string path) => List(path, Directory.EnumerateDirectories);

    public Texture2D? ReadTexture(string? path)
    {
        if (path == null || !File.Exists(Inside(path))) return null;
        return Texture2D.FromImage(File.ReadAllBytes(Inside(path))) ?? throw new InvalidDataException($"[{path}] is no picture that can be shown.");
    }

    public void WriteTexture(string path, Texture2D texture) =>
        SafeFile.Write(Inside(path), Path.GetExtension(path) == ".jpg" ? texture.ToJpg() : texture.ToPng());

    public async Task<AudioClip?> ReadAudioClip(string? path) =>
        path != null && File.Exists(Inside(path)) ? await AudioFiles.ReadAsync(Inside(path)) : null;

    /// <summary>In the order of their names, since file systems have none that one could rely on.</summary>
    private List<string> List(string path, Func<string, IEnumerable<string>> read)
    {
        var folder = path == "" ? Root : Inside(path);
        if (!Directory.Exists(folder)) return [];
        return [.. read(folder).Select(entry => Normalize(entry)[Root.Length..]).Order(StringComparer.Ordinal)];
    }

    private string RecordFile(string path) => Inside(path) is var file && Path.HasExtension(file) ? file : file + ".json";

    /// <summary>Names and paths also come from other people's files. The root itself is never read, replaced or deleted as a whole.</summary>
    private string Inside(string path) => Normalize(SafePath.Inside(Root, path));

    private static string Normalize(string path) => path.Replace('\\', '/');
}
