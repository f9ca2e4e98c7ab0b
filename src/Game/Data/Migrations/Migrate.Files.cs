using System.Text;

namespace Rollendra.Game.Data;

/// <summary>Reads and writes files for the migration steps. Nothing is lost, and nothing is written outside the item's folder.</summary>
public sealed partial class Migrate
{
    private const string CampaignFile = "campaign.json";
    private const string OldCampaignFile = "meta.json";
    private const string LevelFile = "level.json";
    private const string BlockFile = "block.json";
    private const string PayloadFile = "payload.json";
    private const string ThumbnailFile = "thumbnail.jpg";
    private const string KeptEnding = ".old";

    /// <summary>Moves everything in one folder to another. If a name is taken there, the moved file or folder gets a number.</summary>
    public static void MoveDirectory(IFileSystem fs, string source, string target)
    {
        fs.CreateFolder(target);

        var takenNames = fs.Folders(target).Concat(fs.Files(target))
            .Select(path => FutureName(Path.GetFileName(path)))
            .ToHashSet(NameComparer.Instance);
        foreach (var folder in fs.Folders(source)) Move(folder, Path.GetFileName(folder), "");
        foreach (var file in fs.Files(source)) Move(file, Path.GetFileNameWithoutExtension(file), Path.GetExtension(file));
        fs.DeleteEmptyFolder(source);

        void Move(string path, string name, string ending)
        {
            var freeName = Utils.AlternativeName(other => takenNames.Contains(FutureName(other + ending)), name) + ending;
            takenNames.Add(FutureName(freeName));
            fs.Move(path, Path.Combine(target, freeName));
        }

        // A file that holds a level will get a folder of the same name without ".json", so that name counts as taken.
        static string FutureName(string name) => Path.GetExtension(name) == ".json" ? Path.GetFileNameWithoutExtension(name) : name;
    }

    private static byte[] Encode<T>(T record) => Encoding.UTF8.GetBytes(Utils.ToJson(record, LevelManager.JsonSettings)!);

    private bool Exists(string path) => fs.KindOf(path) != EntryKind.None;

    private bool Holds(string folder, string name) => Exists(Path.Combine(folder, name));

    /// <summary>An empty folder counts as free: an earlier start may have made it, and was ended before it could fill it.</summary>
    private bool IsFree(string folder) => fs.KindOf(folder) switch
    {
        EntryKind.None => true,
        EntryKind.Folder => fs.Files(folder).Count == 0 && fs.Folders(folder).Count == 0,
        _ => false,
    };

    private bool HasContent(string file, byte[] content) => fs.KindOf(file) == EntryKind.File && fs.Read(file).SequenceEqual(content);

    private RecordFile Read(string file) => new(file, fs.Read(file));

    private RecordFile Read(string folder, string name) => Read(Path.Combine(folder, name));

    /// <summary>Replaces a record's file by the next form of the record.</summary>
    private void Rewrite<T>(string folder, string name, T record)
    {
        work++;
        fs.Write(Path.Combine(folder, name), Encode(record));
    }

    /// <summary>Writes a file that the old form didn't have. Another file in its place is kept under another name.</summary>
    private void AddFile(string itemFolder, string path, byte[] content)
    {
        var file = Path.Combine(itemFolder, path);
        if (HasContent(file, content)) return;
        if (Exists(file)) fs.Move(file, FreePathToKeep(itemFolder, file));
        work++;
        fs.Write(file, content);
    }

    /// <summary>Reads a file as an old record. If the file holds more than such a record, a copy of it is kept.</summary>
    private T ReadOld<T>(string itemFolder, RecordFile file)
    {
        var record = file.As<T>();
        if (file.HoldsMoreThan<T>()) KeepCopy(itemFolder, file);
        return record;
    }

    private void KeepCopy(string itemFolder, RecordFile file)
    {
        var keptFiles = fs.Files(itemFolder).Where(other => Path.GetExtension(other).StartsWith(KeptEnding, StringComparison.Ordinal));
        var isKeptAlready = keptFiles.Any(other => HasContent(other, file.Content));
        if (!isKeptAlready) fs.Write(FreePathToKeep(itemFolder, file.Path), file.Content);
    }

    /// <summary>A free path for a kept file. Its place and ending make sure that nothing takes it for a level or a resource.</summary>
    private string FreePathToKeep(string itemFolder, string file)
    {
        var path = Path.Combine(itemFolder, Path.GetFileName(file) + KeptEnding);
        var freePath = path;
        for (var number = 2; Exists(freePath); number++) freePath = path + number;
        return freePath;
    }

    private void CreateInnerFolder(string folder)
    {
        if (fs.KindOf(folder) == EntryKind.Link) throw new UnauthorizedAccessException($"[{Path.GetFileName(folder)}] is a link.");
        fs.CreateFolder(folder);
    }

    /// <summary>Adds the picture's file. If there is no picture, the file is empty, but an existing one is kept.</summary>
    private void AddThumbnail(string folder, byte[] picture)
    {
        if (picture.Length > 0 || !Holds(folder, ThumbnailFile)) AddFile(folder, ThumbnailFile, picture);
    }

    /// <summary>Old downloads came with a description that nothing reads any more.</summary>
    private void DeleteItemInfo(string folder)
    {
        if (Holds(folder, PayloadFile)) fs.Delete(Path.Combine(folder, "WorkshopItemInfo.xml"));
    }
}
