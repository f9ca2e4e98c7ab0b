namespace Rollendra.Game.Data;

/// <summary>What exists at a path. Links to files and folders are always <see cref="Link"/>.</summary>
public enum EntryKind { None, File, Folder, Link }

/// <summary>Thrown when migrated files need more disk space than allowed. Stops the whole migration, not just that of one item.</summary>
public sealed class NoRoomException() : IOException("It takes up too much of the disk.");

/// <summary>The file operations that migrations use. They are atomic, and only <see cref="Write"/> overwrites existing files.</summary>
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

    /// <summary>Moves a file or a folder. Throws if the new path is taken.</summary>
    void Move(string path, string to);

    /// <summary>Does nothing if there is no such file.</summary>
    void Delete(string file);

    void CreateFolder(string folder);

    /// <summary>Does nothing if the folder isn't empty.</summary>
    void DeleteEmptyFolder(string folder);
}
