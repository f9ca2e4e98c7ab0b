namespace Rollendra.Game.Data;

/// <summary>What lies at a path. A link is neither file nor folder, wherever it leads.</summary>
public enum EntryKind { None, File, Folder, Link }

/// <summary>Thrown when converted files need more disk space than allowed. It ends the whole migration, not just one item's.</summary>
public sealed class NoRoomException() : IOException("It takes up too much of the disk.");

/// <summary>All file operations of the migrations. Each happens completely or not at all, and only writing replaces a file.</summary>
public interface IFileSystem
{
    EntryKind KindOf(string path);

    /// <summary>The full paths of the files directly in a folder, sorted by name; without links and unfinished drafts.</summary>
    List<string> Files(string folder);

    /// <summary>The full paths of the folders directly in a folder, sorted by name; without links.</summary>
    List<string> Folders(string folder);

    /// <summary>Throws for a link and for a file that is too large to be a record.</summary>
    byte[] Read(string file);

    void Write(string file, byte[] content);

    /// <summary>A file or a folder. Throws when the new path is taken.</summary>
    void Move(string path, string to);

    /// <summary>Nothing happens when there is no such file.</summary>
    void Delete(string file);

    void CreateFolder(string folder);

    /// <summary>A folder that still holds something stays.</summary>
    void DeleteEmptyFolder(string folder);
}
