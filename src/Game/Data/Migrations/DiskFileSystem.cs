namespace Rollendra.Game.Data;

/// <summary>Accesses the files on disk. Doesn't follow links, because those in a download could lead out of the data folder.</summary>
/// <param name="maxGrowth">Maximum number of bytes by which the total size of all files may grow.</param>
public sealed class DiskFileSystem(long maxGrowth = long.MaxValue) : IFileSystem
{
    private const int MaxFileBytes = 64 << 20;

    /// <summary>The attributes that <see cref="FileInfo"/> returns if nothing exists at the path.</summary>
    private const FileAttributes Missing = (FileAttributes)(-1);

    private static readonly EnumerationOptions withoutLinks = new()
    {
        AttributesToSkip = FileAttributes.ReparsePoint,
        IgnoreInaccessible = false,
    };

    private long totalGrowth;

    public EntryKind KindOf(string path) => new FileInfo(path).Attributes switch
    {
        Missing => EntryKind.None,
        var found when found.HasFlag(FileAttributes.ReparsePoint) => EntryKind.Link,
        var found when found.HasFlag(FileAttributes.Directory) => EntryKind.Folder,
        _ => EntryKind.File,
    };

    public List<string> Files(string folder)
    {
        var files = Directory.EnumerateFiles(folder, "*", withoutLinks);
        var withoutDrafts = files.Where(file => Path.GetExtension(file) != ".new");
        return Sorted(withoutDrafts);
    }

    public List<string> Folders(string folder) => Sorted(Directory.EnumerateDirectories(folder, "*", withoutLinks));

    public byte[] Read(string file)
    {
        var info = new FileInfo(file);
        if (info.Length > MaxFileBytes) throw new InvalidDataException($"[{info.Name}] is too large.");
        if (info.Attributes.HasFlag(FileAttributes.ReparsePoint)) throw new UnauthorizedAccessException($"[{info.Name}] is a link.");

        // Pipes and devices have no length, and opening one may never return.
        return info.Length == 0 ? [] : File.ReadAllBytes(file);
    }

    public void Write(string file, byte[] content)
    {
        var growth = content.Length - LengthOf(file);
        if (totalGrowth + growth > maxGrowth) throw new NoRoomException();
        SafeFile.Write(file, content);
        totalGrowth += growth;
    }

    public void Move(string path, string to) => Directory.Move(path, to);

    public void Delete(string file)
    {
        var length = LengthOf(file);
        File.Delete(file);
        totalGrowth -= length;
    }

    public void CreateFolder(string folder) => Directory.CreateDirectory(folder);

    public void DeleteEmptyFolder(string folder)
    {
        if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
    }

    private static long LengthOf(string file) => File.Exists(file) ? new FileInfo(file).Length : 0;

    private static List<string> Sorted(IEnumerable<string> paths) => [.. paths.Order(StringComparer.Ordinal)];
}
