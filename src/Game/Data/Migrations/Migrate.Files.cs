using System.Text;

namespace Rollendra.Game.Data;

/// <summary>File operations for the migration steps. Files are backed up before any of their data is lost.</summary>
public sealed partial class Migrate
{
    private const string CampaignFile = "campaign.json";
    private const string OldCampaignFile = "meta.json";
    private const string LevelFile = "level.json";
    private const string BlockFile = "block.json";
    private const string PayloadFile = "payload.json";
    private const string ThumbnailFile = "thumbnail.jpg";
    private const string BackupSuffix = ".old";

    /// <summary>Moves a folder's content to another folder. Appends a number if a name is taken there.</summary>
    public static void MoveDirectory(IFileSystem fs, string source, string target)
    {
        fs.CreateFolder(target);

        // A ".json" file is an old level. It will get a folder with the same name but without the extension, so compare these names.
        var takenNames = fs.Folders(target).Concat(fs.Files(target))
            .Select(path => WithoutJson(Path.GetFileName(path)))
            .ToHashSet(NameComparer.Instance);
        foreach (var folder in fs.Folders(source)) Move(folder, Path.GetFileName(folder), "");
        foreach (var file in fs.Files(source)) Move(file, Path.GetFileNameWithoutExtension(file), Path.GetExtension(file));
        fs.DeleteEmptyFolder(source);

        void Move(string path, string name, string extension)
        {
            var freeName = Utils.AlternativeName(IsTaken, name) + extension;
            takenNames.Add(WithoutJson(freeName));
            fs.Move(path, Path.Combine(target, freeName));

            bool IsTaken(string candidate) => takenNames.Contains(WithoutJson(candidate + extension));
        }

        static string WithoutJson(string name) => Path.GetExtension(name) == ".json" ? Path.GetFileNameWithoutExtension(name) : name;
    }

    private static byte[] Encode<T>(T record) => Encoding.UTF8.GetBytes(Utils.ToJson(record, LevelManager.JsonSettings)!);

    private bool Exists(string path) => fs.KindOf(path) != EntryKind.None;

    private bool Holds(string folder, string name) => Exists(Path.Combine(folder, name));

    /// <summary>Whether nothing exists at this path, or only an empty folder, which an interrupted migration may have created.</summary>
    private bool IsFree(string folder) => fs.KindOf(folder) switch
    {
        EntryKind.None => true,
        EntryKind.Folder => fs.Files(folder).Count == 0 && fs.Folders(folder).Count == 0,
        _ => false,
    };

    private bool HasContent(string file, byte[] content) => fs.KindOf(file) == EntryKind.File && fs.Read(file).SequenceEqual(content);

    private RecordFile Read(string file) => new(file, fs.Read(file));

    private RecordFile Read(string folder, string name) => Read(Path.Combine(folder, name));

    /// <summary>Overwrites a file with the migrated record.</summary>
    private void Rewrite<T>(string folder, string name, T record)
    {
        workDone++;
        fs.Write(Path.Combine(folder, name), Encode(record));
    }

    /// <summary>Writes a file that the old format didn't have. If another file has this name, that one is renamed as a backup.</summary>
    private void AddFile(string itemFolder, string path, byte[] content)
    {
        var file = Path.Combine(itemFolder, path);
        if (HasContent(file, content)) return;
        if (Exists(file)) fs.Move(file, UnusedBackupPath(itemFolder, file));
        workDone++;
        fs.Write(file, content);
    }

    /// <summary>Reads a file in an old format. Backs it up if it contains data that the type <typeparamref name="T"/> lacks.</summary>
    private T ReadOld<T>(string itemFolder, RecordFile file)
    {
        var record = file.As<T>();
        if (file.HasKeysUnknownTo<T>()) BackUp(itemFolder, file);
        return record;
    }

    private void BackUp(string itemFolder, RecordFile file)
    {
        var backups = fs.Files(itemFolder).Where(other => Path.GetExtension(other).StartsWith(BackupSuffix, StringComparison.Ordinal));
        var isBackedUp = backups.Any(other => HasContent(other, file.Content));
        if (!isBackedUp) fs.Write(UnusedBackupPath(itemFolder, file.Path), file.Content);
    }

    /// <summary>Returns an unused path for a file's backup, directly in the item's folder. Such files are never loaded.</summary>
    private string UnusedBackupPath(string itemFolder, string file)
    {
        var path = Path.Combine(itemFolder, Path.GetFileName(file) + BackupSuffix);
        var unusedPath = path;
        for (var number = 2; Exists(unusedPath); number++) unusedPath = path + number;
        return unusedPath;
    }

    /// <summary>Creates a folder in an item's folder. Throws if there is a link, which could lead to any other folder.</summary>
    private void CreateInnerFolder(string folder)
    {
        if (fs.KindOf(folder) == EntryKind.Link) throw new UnauthorizedAccessException($"[{Path.GetFileName(folder)}] is a link.");
        fs.CreateFolder(folder);
    }

    /// <summary>Saves a thumbnail as a file. Without a picture, creates an empty file, unless the file already exists.</summary>
    private void AddThumbnail(string folder, byte[] picture)
    {
        if (picture.Length > 0 || !Holds(folder, ThumbnailFile)) AddFile(folder, ThumbnailFile, picture);
    }

    /// <summary>Deletes the unused description that old workshop downloads contain.</summary>
    private void DeleteItemInfo(string folder)
    {
        if (Holds(folder, PayloadFile)) fs.Delete(Path.Combine(folder, "WorkshopItemInfo.xml"));
    }
}
