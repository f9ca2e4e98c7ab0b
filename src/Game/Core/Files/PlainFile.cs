namespace Rollendra.Game.Core;

/// <summary>Reads files that strangers made, which may be huge, links to elsewhere, or pipes or devices that never end.</summary>
public static class PlainFile
{
    private const long MaxBytes = 128 * 1024 * 1024;

    public static Stream Open(string path) => ExistsAndIsEmpty(path) ? Stream.Null : File.OpenRead(path);

    public static byte[] Read(string path) => ExistsAndIsEmpty(path) ? [] : File.ReadAllBytes(path);

    public static string ReadText(string path)
    {
        using var reader = new StreamReader(Open(path));
        return reader.ReadToEnd();
    }

    /// <summary>
    /// The files in a folder and then those in its subfolders, at any depth. The folder itself may be a link, but links in it are left out.
    /// </summary>
    public static IEnumerable<FileInfo> In(DirectoryInfo folder)
    {
        var files = folder.EnumerateFiles().Where(file => !IsLink(file));
        var subfolders = folder.EnumerateDirectories().Where(subfolder => !IsLink(subfolder));
        return files.Concat(subfolders.SelectMany(In));
    }

    public static bool IsLink(FileSystemInfo entry) => entry.LinkTarget != null;

    /// <summary>
    /// The length is 0 for pipes and devices, so that they are read as empty without being opened. Throws for links and for files that are
    /// too large.
    /// </summary>
    public static long Length(string path)
    {
        var file = new FileInfo(path);
        if (IsLink(file)) throw new UnauthorizedAccessException($"[{file.Name}] is a link.");
        if (file.Length > MaxBytes) throw new InvalidDataException($"[{file.Name}] is too large.");
        return file.Length;
    }

    /// <summary>Like <see cref="Length"/>, throws for links and for files that are too large.</summary>
    private static bool ExistsAndIsEmpty(string path) => File.Exists(path) && Length(path) == 0;
}
