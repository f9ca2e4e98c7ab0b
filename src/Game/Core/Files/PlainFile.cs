namespace Rollendra.Game.Core;

/// <summary>Reads files that strangers made, which may be huge, or pipes or devices that never end.</summary>
public static class PlainFile
{
    private const long Largest = 128 << 20;

    public static Stream Open(string path) => File.Exists(path) && Length(path) == 0 ? Stream.Null : File.OpenRead(path);

    public static byte[] Read(string path) => File.Exists(path) && Length(path) == 0 ? [] : File.ReadAllBytes(path);

    /// <summary>Pipes and devices have none, so they read as empty without being opened.</summary>
    public static long Length(string path)
    {
        var file = new FileInfo(path);
        if (file.LinkTarget != null) throw new UnauthorizedAccessException($"[{file.Name}] is a link.");
        return file.Length <= Largest ? file.Length : throw new InvalidDataException($"[{file.Name}] is too large.");
    }
}
