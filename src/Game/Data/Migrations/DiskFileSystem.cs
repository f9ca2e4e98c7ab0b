namespace Rollendra.Game.Data;

/// <summary>The real files. It follows no link, since a stranger's could lead out of the data folder.</summary>
public sealed class DiskFileSystem : IFileSystem
{
    private const int LargestFile = 64 << 20;
    private const FileAttributes Missing = (FileAttributes)(-1);

    private static readonly EnumerationOptions withoutLinks = new()
    {
        AttributesToSkip = FileAttributes.ReparsePoint,
        IgnoreInaccessible = false,
    };

    public EntryKind KindOf(string path) => new FileInfo(path).Attributes switch
    {
        Missing => EntryKind.None,
        var found when found.HasFlag(FileAttributes.ReparsePoint) => EntryKind.Link,
        var found when found.HasFlag(FileAttributes.Directory) => EntryKind.Folder,
        _ => EntryKind.File,
    };

    public List<string> Files(string folder) =>
        Sorted(Directory.EnumerateFiles(folder, "*", withoutLinks).Where(file => Path.GetExtension(file) != ".new"));

    public List<string> Folders(string folder) => Sorted(Directory.EnumerateDirectories(folder, "*", withoutLinks));

    public byte[] Read(string file)
    {
        var info = new FileInfo(file);
        if (info.Length > LargestFile) throw new InvalidDataException($"[{info.Name}] is too large.");
        if (info.Attributes.HasFlag(FileAttributes.ReparsePoint)) throw new UnauthorizedAccessException($"[{info.Name}] is a link.");

        // Pipes and devices have no length, and opening one may never return.
        return info.Length == 0 ? [] : File.ReadAllBytes(file);
    }

    public void Write(string file, byte[] content) => SafeFile.Write(file, content);

    public void Move(string path, string to) => Directory.Move(path, to);

    public void Delete(string file) => File.Delete(file);

    public void CreateFolder(string folder) => Directory.CreateDirectory(folder);

    public void DeleteEmptyFolder(string folder)
    {
        if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
    }

    private static List<string> Sorted(IEnumerable<string> paths) => [.. paths.Order(StringComparer.Ordinal)];
}
