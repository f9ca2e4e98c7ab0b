using Newtonsoft.Json;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Workshop;

/// <summary>
/// Installs workshop items. An item is first downloaded to a staging folder, converted to the current version and validated. Only if all
/// of this succeeds, it is moved to the user's campaigns or blocks.
/// </summary>
public static class WorkshopUtils
{
    /// <summary>Maximum size of the download and of the installed item, in bytes. Slightly higher than the limit for uploads.</summary>
    internal const int MaxItemBytes = 64 << 20;

    /// <summary>Maximum number of files that may be written to convert an old campaign. Larger campaigns can't be installed.</summary>
    private const int MaxWork = 10_000;

    /// <summary>The scene in which an item is being installed. If it is closed while a dialog is open, the install is abandoned.</summary>
    private static LoadedScene? installingIn;

    /// <summary>Downloads and installs an item. Returns the folder in which it has been installed.</summary>
    /// <param name="forceOverride">Whether to replace an older copy of the item without asking, unless the user has changed it.</param>
    /// <param name="installed">The copy to replace, which may have been renamed. If null, the item's name determines the folder.</param>
    /// <param name="cancellationToken">Cancels the download. Has no effect once all files have been downloaded.</param>
    public static async Task<string> Download(
        WorkshopItem item, bool forceOverride, Action<FileItem, float> callback, IWorkshopItem? installed = null,
        CancellationToken cancellationToken = default)
    {
        var folder = InstalledFolderOf(installed, item.Type) ?? DefaultFolder(item);
        if (installingIn == SceneManager.Active) throw new InvalidOperationException("Another item is being installed.");

        var staging = Path.Combine(Context.UserRootPath, "Temp", "Download");
        installingIn = SceneManager.Active;
        try
        {
            Utils.EnsureDirectory(staging, clear: true);
            await WorkshopViewModel.workshop.Download(item, staging, callback, cancellationToken);
            MigrateItem(staging, item);

            var mayReplace = forceOverride && IsUntouchedCopy(folder, item);
            var target = await GetTargetPath(folder, mayReplace);

            // List the new levels before Install() adds the old levels of a replaced campaign that the new version lacks.
            var levelFolders = Directory.GetDirectories(staging).Select(level => Path.Combine(target, Path.GetFileName(level)));
            string[] newFolders = [target, .. levelFolders];
            InstalledFolder.Install(staging, target);
            if (item.Type == ItemType.Block) Context.Instance.GlobalBlockSource.Reload();
            else Context.Instance.LevelManager.Reload(installed: newFolders);
            return target;
        }
        finally
        {
            installingIn = null;
            if (Directory.Exists(staging)) Directory.Delete(staging, recursive: true);
        }
    }

    /// <summary>
    /// Returns the folder for an item. If it exists already, asks whether to replace it. If the user chooses "no", returns a folder with an
    /// unused name. Escape cancels the installation.
    /// </summary>
    public static async Task<string> GetTargetPath(string path, bool forceOverride)
    {
        if (!Directory.Exists(path) || forceOverride) return path;
        const string question = "Do you want to override it?";
        var wasEscapePressed = false;
        var mayReplace = await DialogUiManager.Instance.YesNoAsync(
            GoogleIcons.info, "Item already exist", question, callback: DialogUiManager.Dangerous + DetectEscape);
        if (mayReplace) return path;
        if (wasEscapePressed) throw new OperationCanceledException("The item is not wanted any more.");

        var parent = Path.GetDirectoryName(path)!;
        return Path.Combine(parent, Utils.AlternativeDirectoryName(parent, Path.GetFileName(path)));

        // The dialog returns false for Escape, too. The flag distinguishes it from the button "no".
        void DetectEscape(Dialog dialog)
        {
            var answerNo = dialog.EscapeAction;
            dialog.EscapeAction = () =>
            {
                wasEscapePressed = true;
                answerNo?.Invoke();
            };
        }
    }

    public static string GetItemDefaultDirectory(ItemType type) => type switch
    {
        ItemType.Level => PathIgnoringCase(GetItemDefaultDirectory(ItemType.Campaign), Context.Instance.LevelManager.MiscCampaign.Name!),
        ItemType.Block => Path.Combine(Context.UserRootPath, "Blocks"),
        ItemType.Campaign => Path.Combine(Context.UserRootPath, "Campaigns"),
        _ => throw new ArgumentOutOfRangeException(nameof(type), type, "The workshop item is of an unknown kind."),
    };

    /// <summary>
    /// Converts the item in a folder to the current version, and stores its workshop metadata there. Throws if the game couldn't load the
    /// result.
    /// </summary>
    public static void MigrateItem(string path, WorkshopItem item)
    {
        Action<string, WorkshopItem, Migrate> prepare = item.Type switch
        {
            ItemType.Level => PrepareLevel,
            ItemType.Block => PrepareBlock,
            ItemType.Campaign => PrepareCampaign,
            _ => throw new ArgumentOutOfRangeException(nameof(item)),
        };
        try
        {
            var files = new DiskFileSystem(maxGrowth: MaxItemBytes - path.DirectorySize());
            prepare(path, item, new Migrate(files, logger: Context.Instance.Logger, maxWork: MaxWork));

            // Check the size again, because the metadata isn't written through the file system above.
            if (path.DirectorySize() > MaxItemBytes) throw new NoRoomException();
        }
        catch (Exception error)
        {
            // All errors get the same message. The inner exception tells the cause.
            throw new ArgumentException("Workshop Item Corrupted", error);
        }
    }

    public static void WriteWorkshopMetadata<T>(string root, string fileName, WorkshopItem item) where T : class, IWorkshopItem
    {
        var record = Read<T>(root, fileName);
        record.WorkshopId = item.Id;
        record.Timestamp = item.TimeStamp;
        record.Author = item.AuthorName;
        record.Description = item.Description;
        record.Tags = [.. item.Tags.OfType<string>()];
        SafeFile.Write(Path.Combine(root, fileName), JsonConvert.SerializeObject(record, LevelManager.JsonSettings));
    }

    private static void PrepareLevel(string path, WorkshopItem item, Migrate migrate)
    {
        migrate.MigrateLevel(path);
        WriteWorkshopMetadata<Level>(path, "level.json", item);

        // Throws if the blocks can't be read.
        Read<TreeNode<SerializedBlock>>(path, "block.json");
    }

    private static void PrepareBlock(string path, WorkshopItem item, Migrate migrate)
    {
        migrate.MigrateBlock(path);
        RecordFile.Validate(Path.Combine(path, "block.json"));
        WriteWorkshopMetadata<BlockGroup>(path, "block.json", item);
        BaseBlockProvider.Validate(Read<BlockGroup>(path, "block.json"));
    }

    private static void PrepareCampaign(string path, WorkshopItem item, Migrate migrate)
    {
        migrate.MigrateCampaign(path);
        WriteWorkshopMetadata<Campaign>(path, "campaign.json", item);

        foreach (var folder in Directory.GetDirectories(path))
            if (File.Exists(Path.Combine(folder, "level.json"))) CheckLevel(folder);

        var storage = new LevelStorage(new JsonFileStorage(Path.GetDirectoryName(path)!), new ScopeLogger());
        var campaign = storage.LoadCampaign(Path.GetFileName(path));
        if (campaign.AllLevels.Count == 0) throw new InvalidDataException("The campaign has no levels.");
    }

    /// <summary>Throws if the files of a level can't be read. Otherwise, the user would only notice when playing the level.</summary>
    private static void CheckLevel(string path)
    {
        try
        {
            // Levels that couldn't be converted are accepted without this check, because they may store their blocks in other files.
            var isConverted = Migrate.IsUpToDate(Read<Level>(path, "level.json"));
            if (isConverted) RecordFile.Validate(Path.Combine(path, "block.json"));
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Level [{Path.GetFileName(path)}] can't be read", error);
        }
    }

    private static T Read<T>(string root, string fileName) where T : class
    {
        var file = Path.Combine(root, fileName);
        var record = File.Exists(file)
            ? BoundedJsonReader.Read<T>(new StreamReader(PlainFile.Open(file)), LevelManager.JsonSettings, LevelSizeCheck.MaxValues)
            : null;
        return record ?? throw new InvalidDataException($"[{fileName}] is missing or empty.");
    }

    private static string DefaultFolder(WorkshopItem item)
    {
        var name = ItemPaths.CheckName(item.Name);
        var parent = GetItemDefaultDirectory(item.Type);

        // The name "Misc" is reserved for the folder with the levels that don't belong to a campaign.
        if (item.Type == ItemType.Campaign && LevelStorage.IsMisc(name)) name += " (1)";
        return PathIgnoringCase(parent, name);
    }

    /// <summary>
    /// Returns the path of a subfolder, which may not exist. If there is one whose name differs only in case, returns the path of this one,
    /// because the names of levels, campaigns and blocks are case-insensitive.
    /// </summary>
    private static string PathIgnoringCase(string parent, string name)
    {
        var exact = Path.Combine(parent, name);
        if (Directory.Exists(exact) || !Directory.Exists(parent)) return exact;
        return Directory.EnumerateDirectories(parent).FirstOrDefault(folder => Path.GetFileName(folder).InvariantIgnore(name)) ?? exact;
    }

    /// <summary>Returns null if there is no installed copy, if it is part of the game, or if the type of the item has changed.</summary>
    private static string? InstalledFolderOf(IWorkshopItem? installed, ItemType type)
    {
        var hasType = (installed, type) is (Level, ItemType.Level) or (BlockGroup, ItemType.Block) or (Campaign, ItemType.Campaign);
        if (!hasType || installed is not IStorageProvider { Storage.Custom: true, Path: { } path }) return null;
        return Path.GetFullPath(path);
    }

    /// <summary>Whether the folder contains this workshop item, without any changes by the user.</summary>
    private static bool IsUntouchedCopy(string path, WorkshopItem item)
    {
        try
        {
            IWorkshopItem record = item.Type switch
            {
                ItemType.Level => Read<Level>(path, "level.json"),
                ItemType.Block => Read<BlockGroup>(path, "block.json"),
                _ => Read<Campaign>(path, "campaign.json"),
            };
            return record.WorkshopId == item.Id && InstalledFolder.IsUntouched(path);
        }
        catch (Exception error) when (error is IOException or JsonException or InvalidDataException)
        {
            return false;
        }
    }
}
