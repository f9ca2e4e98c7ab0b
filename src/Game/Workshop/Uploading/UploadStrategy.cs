using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Packs one of the user's own items into a staging folder and checks it against the workshop's limits. Nothing is sent.</summary>
public abstract class UploadStrategy
{
    public const int MB = 1 << 20;
    private const int MaxItemMegabytes = 50;

    protected readonly string stagingDirPath = Path.Combine(Context.UserRootPath, "Temp", "Staging");

    /// <summary>The workshop's id of the item that is being updated; 0 for a new one.</summary>
    public ulong id;

    /// <summary>Returns true if the item passes all checks, and false if the user cancels. Throws if a check fails.</summary>
    /// <param name="workshopItem">The item to update, if any.</param>
    /// <param name="dialog">Lets the user edit the info of the item in a folder. Returns null if they cancel.</param>
    /// <param name="progress">Never called, since nothing is sent.</param>
    public async Task<bool> Run(WorkshopItem? workshopItem, Func<ItemInfo, string, Task<ItemInfo?>> dialog, Action<float> progress)
    {
        Utils.EnsureDirectory(stagingDirPath, clear: true);
        var info = await Pack();
        if (info != null && workshopItem != null)
        {
            id = (ulong)workshopItem.Id;
            info.Name = workshopItem.Name;
            info.Description = workshopItem.Description;
            info.Tags = workshopItem.Tags;
        }

        if (info != null) info = await dialog(info, stagingDirPath);
        if (info != null) Check(info);
        Directory.Delete(stagingDirPath, recursive: true);
        return info != null;
    }

    /// <summary>Leaves out backups, spare copies, the note of a renaming, and the listings that only the built-in data needs.</summary>
    public static void Copy(string fromDir, string toDir)
    {
        Utils.CopyDirectory(fromDir, toDir, static entry => entry is DirectoryInfo
            ? entry.Name != PrefabManipulation.BackupFolder
            : !IsListing(entry.Name) && entry.Name != LevelStorage.RenamingNote && !Context.IsSpareCopy(entry.Name));

        static bool IsListing(string name) => name == "_meta.txt" || name.EndsWith(".meta", StringComparison.Ordinal);
    }

    /// <summary>Makes the copy of a level independent of the user's shared blocks.</summary>
    public static void EnsureLevelLocalGeometry(string levelDirectory) =>
        new LocalGeometry(levelDirectory, Context.Instance.GlobalBlockSource).CopySharedGroups();

    /// <summary>Fills the staging folder and describes what is in it. Returns null if the user chose nothing.</summary>
    protected abstract Task<ItemInfo?> Pack();

    /// <summary>Throws if the packed item breaks a rule of the workshop.</summary>
    private void Check(ItemInfo info)
    {
        RefuseIf(stagingDirPath.DirectorySize() > MaxItemMegabytes * MB, $"Workshop item cannot be larger than {MaxItemMegabytes}MB");
        const string noThumbnail = "You need to provide thumbnail";
        RefuseIf(string.IsNullOrEmpty(info.ThumbnailPath), noThumbnail);
        RefuseIf(string.IsNullOrEmpty(info.Description), "You need to provide description");

        // Levels from before there were pictures have an empty picture file.
        var pictureSize = new FileInfo(SafePath.Inside(stagingDirPath, info.ThumbnailPath!)).Length;
        RefuseIf(pictureSize == 0, noThumbnail);
        RefuseIf(pictureSize > MB, "Steam only supports thumbnails up to 1MB");
        RefuseIf((info.Name ?? "").Contains("new level", StringComparison.OrdinalIgnoreCase), "Provide a proper level name");

        // Installing the item would refuse such names with the same message.
        ItemPaths.CheckName(info.Name);
        foreach (var entry in Directory.EnumerateFileSystemEntries(stagingDirPath, "*", SearchOption.AllDirectories))
            ItemPaths.CheckName(Path.GetFileName(entry));
    }

    private static void RefuseIf(bool fault, string message)
    {
        if (fault) throw new ArgumentException(message);
    }
}
