using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A folder of the game's own data. It is read-only, and missing records are read as null.</summary>
/// <param name="rootPath">Relative to the assets folder.</param>
public sealed class JsonAssetStorage(string rootPath) : Storage
{
    /// <summary>The list of a folder's content, written when the game is built. Names of folders end in "/".</summary>
    private const string Listing = "_meta.txt";

    private readonly JsonFileStorage files = new(Path.Combine(Application.AssetsFolder, rootPath));

    public string Root => files.Root;
    public bool Writeable => false;
    public bool Custom => false;

    public T? Read<T>(string path)
    {
        try
        {
            return files.Read<T>(path);
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            return default;
        }
    }

    public byte[] Read(string path) => files.Read(path);

    public List<string> Files(string path) => List(path).FindAll(name => !name.EndsWith('/'));

    public List<string> Dirs(string path) => [.. List(path).Where(name => name.EndsWith('/')).Select(name => name[..^1])];

    public Texture2D? ReadTexture(string? path) => files.ReadTexture(path);

    public Task<AudioClip?> ReadAudioClip(string? path) => files.ReadAudioClip(path);

    public void Write<T>(string path, T content) => throw Refused();
    public void Delete(string path) => throw Refused();
    public void Move(string path, string to) => throw Refused();
    public void WriteTexture(string path, Texture2D texture) => throw Refused();

    private static InvalidOperationException Refused() => new("You do not have permission to modify this file.");

    private List<string> List(string path)
    {
        var folder = path.Replace('\\', '/').TrimEnd('/');
        var names = Read<List<string>>(Path.Combine(folder, Listing)) ?? [];
        return [.. names.Select(name => folder == "" ? name : folder + "/" + name)];
    }
}
