namespace Rollendra.Game.Data;

/// <summary>The files on the disk. Links are not followed, since a stranger's could lead out of the data folder.</summary>
/// <param name="room">By how many bytes the files may grow in total.</param>
public sealed class DiskFileSystem(long room = long.MaxValue) : IFileSystem
{
    private const int LargestFile = 64 << 20;
    private const FileAttributes Missing = (FileAttributes)(-1);

    private static readonly EnumerationOptions withoutLinks = new()
    {
        AttributesToSkip = FileAttributes.ReparsePoint,
        IgnoreInaccessible = false,
    };

    private long grown;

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

    public void Write(string file, byte[] content)
    {
        var growth = content.Length - LengthOf(file);
        if (grown + growth > room) throw new NoRoomException();
        SafeFile.Write(file, content);
        grown += growth;
    }

    public void Move(string path, string to) => Directory.Move(path, to);

    public void Delete(string file)
    {
        var length = LengthOf(file);
        File.Delete(file);
        grown -= length;
    }

    public void CreateFolder(string folder) => Directory.CreateDirectory(folder);

    public void DeleteEmptyFolder(string folder)
    {
        if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
    }

    private static long LengthOf(string file) => File.Exists(file) ? new FileInfo(file).Length : 0;

    private static List<string> Sorted(IEnumerable<string> paths) => [.. paths.Order(StringComparer.Ordinal)];
}
