using Newtonsoft.Json;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Workshop;

/// <summary>
/// Installs workshop items, completely or not at all. An item is downloaded to a staging folder, where it is converted to the current
/// version, gets its workshop data and is checked. Only then is it moved to the user's campaigns or blocks.
/// </summary>
public static class WorkshopUtils
{
    /// <summary>In bytes. Limits the download as well as the installed item, and is somewhat more than can be uploaded.</summary>
    internal const int MaxItemBytes = 64 << 20;

    /// <summary>
    /// How many files may be written to convert an old campaign; a larger one is refused. At the game's start the limit is lower, because
    /// the player waits for that each time.
    /// </summary>
    private const int MaxWork = 10_000;

    /// <summary>The scene in which an install is running. If the install waits for an answer, it ends with this scene.</summary>
    private static LoadedScene? installingIn;

    /// <summary>Returns the folder that the item is in now.</summary>
    /// <param name="forceOverride">Replaces an earlier copy of the same item without a question, unless the user has changed that.</param>
    /// <param name="installed">The copy to replace, whatever it is called by now.</param>
    /// <param name="cancellationToken">Cancels the install, but only until the last file has arrived.</param>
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

            // Only the levels that the item has brought: a replaced campaign may have more, which stay as they are.
            var levelFolders = Directory.GetDirectories(staging).Select(level => Path.Combine(target, Path.GetFileName(level)));
            string[] newFolders = [target, .. levelFolders];
            InstalledFolder.Put(staging, target);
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
    /// Chooses the folder for an item. Asks before one is replaced; if the answer is no, the item gets a free name. Escape cancels the
    /// install.
    /// </summary>
    public static async Task<string> GetTargetPath(string path, bool forceOverride)
    {
        if (!Directory.Exists(path) || forceOverride) return path;
        const string question = "Do you want to override it?";
        var wasEscapePressed = false;
        var mayReplace = await DialogUiManager.Instance.YesNoAsync(
            GoogleIcons.info, "Item already exist", question, callback: DistinguishEscape);
        if (mayReplace) return path;
        if (wasEscapePressed) throw new OperationCanceledException("The item is not wanted any more.");

        var parent = Path.GetDirectoryName(path)!;
        return Path.Combine(parent, Utils.AlternativeDirectoryName(parent, Path.GetFileName(path)));

        // By itself, the dialog gives the same answer for Escape as for its button "no".
        void DistinguishEscape(Dialog dialog)
        {
            dialog.IsDangerous = true;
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
        ItemType.Level => FindFolder(GetItemDefaultDirectory(ItemType.Campaign), Context.Instance.LevelManager.MiscCampaign.Name!),
        ItemType.Block => Path.Combine(Context.UserRootPath, "Blocks"),
        ItemType.Campaign => Path.Combine(Context.UserRootPath, "Campaigns"),
        _ => throw new ArgumentOutOfRangeException(nameof(type), type, "The workshop item is of an unknown kind."),
    };

    /// <summary>
    /// Converts the item in a folder to the current version and writes its workshop data into it. Throws if the catalogue couldn't load the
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
            if (path.DirectorySize() > MaxItemBytes) throw new NoRoomException();
        }
        catch (Exception error)
        {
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

        // Only to check the blocks: this throws if they can't be read.
        Read<TreeNode<SerializedBlock>>(path, "block.json");
    }

    private static void PrepareBlock(string path, WorkshopItem item, Migrate migrate)
    {
        migrate.MigrateBlock(path);
        RecordFile.Check(Path.Combine(path, "block.json"));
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
        var campaign = storage.ReadCampaign(Path.GetFileName(path));
        if (campaign.AllLevels.Count == 0) throw new InvalidDataException("The campaign has no levels.");
    }

    /// <summary>Checks a level's blocks now. Otherwise they'd only be read in the race, too late to learn that some are missing.</summary>
    private static void CheckLevel(string path)
    {
        try
        {
            if (Migrate.IsDone(Read<Level>(path, "level.json"))) RecordFile.Check(Path.Combine(path, "block.json"));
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

        // The folder of that name holds the levels that belong to no campaign.
        if (item.Type == ItemType.Campaign && LevelStorage.IsMisc(name)) name += " (1)";
        return FindFolder(parent, name);
    }

    /// <summary>
    /// Returns the path of the folder with this name, which need not exist. Prefers an existing folder whose name only differs in case,
    /// since the catalogues ignore case.
    /// </summary>
    private static string FindFolder(string parent, string name)
    {
        var exact = Path.Combine(parent, name);
        if (Directory.Exists(exact) || !Directory.Exists(parent)) return exact;
        return Directory.EnumerateDirectories(parent).FirstOrDefault(folder => Path.GetFileName(folder).InvariantIgnore(name)) ?? exact;
    }

    /// <summary>null for a copy that came with the game, or that isn't of the type which the service now gives for the item.</summary>
    private static string? InstalledFolderOf(IWorkshopItem? installed, ItemType type)
    {
        var hasType = (installed, type) is (Level, ItemType.Level) or (BlockGroup, ItemType.Block) or (Campaign, ItemType.Campaign);
        if (!hasType || installed is not IStorageProvider { Storage.Custom: true, Path: { } path }) return null;
        return Path.GetFullPath(path);
    }

    /// <summary>Tells whether a folder holds this workshop item, just as it was downloaded.</summary>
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
