using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Packs an item of the user in a staging folder, and checks whether the workshop would accept it. Nothing is sent.</summary>
public abstract class UploadStrategy
{
    public const int MB = 1 << 20;
    private const int MaxItemMegabytes = 50;

    protected readonly string stagingDirPath = Path.Combine(Context.UserRootPath, "Temp", "Staging");

    /// <summary>The workshop id of the item that is being updated, or 0 for a new item.</summary>
    public ulong id;

    /// <summary>Packs and checks an item. Returns false if the user cancels. Throws if a check fails.</summary>
    /// <param name="workshopItem">The workshop item to update, or null for a new one.</param>
    /// <param name="dialog">Lets the user edit the info of the item in the given folder. Returns null if the user cancels.</param>
    /// <param name="progress">Unused until there is a service that accepts uploads.</param>
    public async Task<bool> Run(WorkshopItem? workshopItem, Func<ItemInfo, string, Task<ItemInfo?>> dialog, Action<float> progress)
    {
        Utils.EnsureDirectory(stagingDirPath, clear: true);
        var info = await Pack();
        if (info != null)
        {
            if (workshopItem != null) CopyInfo(workshopItem, info);
            info = await dialog(info, stagingDirPath);
        }

        // Null means that the user has cancelled.
        if (info != null) Check(info);
        Directory.Delete(stagingDirPath, recursive: true);
        return info != null;
    }

    /// <summary>Copies the folder of an item, without backups, temporary files, and the file lists that only built-in items need.</summary>
    public static void Copy(string fromDir, string toDir)
    {
        Utils.CopyDirectory(fromDir, toDir, static entry => entry is DirectoryInfo
            ? entry.Name != PrefabManipulation.BackupFolder
            : !IsListing(entry.Name) && entry.Name != LevelStorage.PendingRenameFile && !Context.IsBackupOrTemporary(entry.Name));

        static bool IsListing(string name) => name == "_meta.txt" || name.EndsWith(".meta", StringComparison.Ordinal);
    }

    /// <summary>Adds copies of the user's global blocks to a packed level that uses them, because other players don't have them.</summary>
    public static void EnsureLevelLocalGeometry(string levelDirectory) =>
        new LocalGeometry(levelDirectory, Context.Instance.GlobalBlockSource).CopyGlobalGroups();

    /// <summary>Copies the item to the staging folder, and returns its info. Returns null if the user cancels.</summary>
    protected abstract Task<ItemInfo?> Pack();

    private void CopyInfo(WorkshopItem source, ItemInfo target)
    {
        id = (ulong)source.Id;
        target.Name = source.Name;
        target.Description = source.Description;
        target.Tags = source.Tags;
    }

    /// <summary>Throws if the workshop wouldn't accept the packed item.</summary>
    private void Check(ItemInfo info)
    {
        RefuseIf(stagingDirPath.DirectorySize() > MaxItemMegabytes * MB, $"Workshop item cannot be larger than {MaxItemMegabytes}MB");
        const string noThumbnail = "You need to provide thumbnail";
        RefuseIf(string.IsNullOrEmpty(info.ThumbnailPath), noThumbnail);
        RefuseIf(string.IsNullOrEmpty(info.Description), "You need to provide description");

        // The thumbnail of very old levels is an empty file.
        var pictureSize = new FileInfo(SafePath.RequireInside(stagingDirPath, info.ThumbnailPath!)).Length;
        RefuseIf(pictureSize == 0, noThumbnail);
        RefuseIf(pictureSize > MB, "Steam only supports thumbnails up to 1MB");
        RefuseIf((info.Name ?? "").Contains("new level", StringComparison.OrdinalIgnoreCase), "Provide a proper level name");

        // Check the names of the item and its files now, because items with invalid names can't be installed.
        ItemPaths.CheckName(info.Name);
        foreach (var entry in Directory.EnumerateFileSystemEntries(stagingDirPath, "*", SearchOption.AllDirectories))
            ItemPaths.CheckName(Path.GetFileName(entry));
    }

    private static void RefuseIf(bool fault, string message)
    {
        if (fault) throw new ArgumentException(message);
    }
}
