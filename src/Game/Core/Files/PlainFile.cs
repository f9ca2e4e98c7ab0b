namespace Rollendra.Game.Core;

/// <summary>Reads untrusted files. Protects against huge files, links to other places, and endless pipes and devices.</summary>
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
    /// Enumerates all files in a folder. The files of each folder come before those of its subfolders. Skips links, but the folder itself
    /// may be one.
    /// </summary>
    public static IEnumerable<FileInfo> EnumerateFiles(DirectoryInfo folder)
    {
        var files = folder.EnumerateFiles().Where(file => !IsLink(file));
        var subfolders = folder.EnumerateDirectories().Where(subfolder => !IsLink(subfolder));
        return files.Concat(subfolders.SelectMany(EnumerateFiles));
    }

    public static bool IsLink(FileSystemInfo entry) => entry.LinkTarget != null;

    /// <summary>
    /// Returns the length of a file. It's 0 for pipes and devices, which are therefore treated as empty files and never opened. Throws for
    /// links and for files that are too large.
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
