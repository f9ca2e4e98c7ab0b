namespace Rollendra.Game.Core;

/// <summary>Reads files that strangers made, which may be huge, links to elsewhere, or pipes or devices that never end.</summary>
public static class PlainFile
{
    private const long Largest = 128 << 20;

    public static Stream Open(string path) => File.Exists(path) && Length(path) == 0 ? Stream.Null : File.OpenRead(path);

    public static byte[] Read(string path) => File.Exists(path) && Length(path) == 0 ? [] : File.ReadAllBytes(path);

    public static string ReadText(string path)
    {
        using var reader = new StreamReader(Open(path));
        return reader.ReadToEnd();
    }

    /// <summary>
    /// The files in a folder and then those in its subfolders, at any depth. The folder itself may be a link, but links in it are left out.
    /// </summary>
    public static IEnumerable<FileInfo> In(DirectoryInfo folder) => folder.EnumerateFiles().Where(file => !IsLink(file))
        .Concat(folder.EnumerateDirectories().Where(inner => !IsLink(inner)).SelectMany(In));

    public static bool IsLink(FileSystemInfo entry) => entry.LinkTarget != null;

    /// <summary>
    /// The length is 0 for pipes and devices, so that they are read as empty without being opened. Throws for links and for files that are
    /// too large.
    /// </summary>
    public static long Length(string path)
    {
        var file = new FileInfo(path);
        if (IsLink(file)) throw new UnauthorizedAccessException($"[{file.Name}] is a link.");
        return file.Length <= Largest ? file.Length : throw new InvalidDataException($"[{file.Name}] is too large.");
    }
}
