namespace Rollendra.Game.Data;

/// <summary>
/// Converts data of older versions to the current format, at every start and for every download. Each step writes the new files, then
/// deletes the old ones, and saves its version at the end. If the program is interrupted, the next start therefore continues there.
/// </summary>
/// <param name="pp">The game's preferences. They contain the version of the data as a whole.</param>
/// <param name="logger">Gets an error for each item that can't be migrated. Such items stay as they are.</param>
/// <param name="maxWork">Maximum number of files to write for one campaign. If more are needed, its migration stops with an error.</param>
public sealed partial class Migrate(
    IFileSystem? fs = null, IPreferences? pp = null, ILogger? logger = null, int maxWork = Migrate.MaxWorkAtStart)
{
    private static readonly Version unknown = new(0, 0);
    private static readonly Version v120 = new(1, 2, 0);
    private static readonly Version v141 = new(1, 4, 1);
    private static readonly Version v143 = new(1, 4, 3);
    private static readonly Version v148 = new(1, 4, 8);
    private static readonly Version v1410 = new(1, 4, 10);

    private readonly IFileSystem fs = fs ?? new DiskFileSystem();
    private readonly IPreferences pp = pp ?? FilePreferences.Instance;
    private readonly ILogger logger = logger ?? new ScopeLogger();

    /// <summary>Paths whose errors were already logged. The migration of the scripts visits the same folders again.</summary>
    private readonly HashSet<string> reportedPaths = [];

    private static string UserCampaigns => Path.Combine(Context.UserRootPath, "Campaigns");

    private static string UserBlocks => Path.Combine(Context.UserRootPath, "Blocks");

    /// <summary>Folders with writable campaigns. Only developers can write the built-in ones, by setting the internal root path.</summary>
    private static string[] CampaignRoots =>
        Context.InternalRootPath is { } root ? [Path.Combine(root, "Campaigns"), UserCampaigns] : [UserCampaigns];

    public void Run()
    {
        MigrateGlobal();
        MigrateCampaigns();
        MigrateBlocks();
        MigrateScripts();
    }

    /// <summary>Migrates a campaign with its levels and scripts. Throws if the campaign itself fails; other errors are logged.</summary>
    public void MigrateCampaign(string folder)
    {
        RunCampaignSteps(folder);
        MigrateScriptsOfCampaign(folder);
    }

    /// <summary>Migrates a level with its scripts. Throws if the level itself fails; errors in scripts are logged.</summary>
    public void MigrateLevel(string folder)
    {
        RunLevelSteps(folder);
        MigrateScriptsOfLevel(folder);
    }

    /// <summary>Migrates a global block with its scripts. Throws if the block itself fails; errors in scripts are logged.</summary>
    public void MigrateBlock(string folder)
    {
        RunBlockSteps(folder);
        MigrateScriptsOfBlock(folder);
    }

    private void MigrateCampaigns()
    {
        foreach (var root in CampaignRoots)
        {
            TryMigrateEach("campaign", root, CreateAndListFolders, campaign =>
            {
                // "Misc" isn't a campaign. It only contains levels.
                if (LevelStorage.IsMisc(Path.GetFileName(campaign))) MigrateCampaignLevels(campaign);
                else RunCampaignSteps(campaign);
            });
        }
    }

    private void MigrateBlocks() => TryMigrateEach("block", UserBlocks, CreateAndListFolders, block =>
    {
        // Skip the folders of deleted blocks, which may still contain resources and backups.
        if (fs.Files(block).Exists(file => Path.GetFileName(file) is BlockFile or PayloadFile)) RunBlockSteps(block);
    });

    private List<string> CreateAndListFolders(string folder)
    {
        fs.CreateFolder(folder);
        return fs.Folders(folder);
    }

    /// <summary>Migrates all items in a folder. Logs errors and continues with the next item.</summary>
    private void TryMigrateEach(string kind, string folder, Func<string, List<string>> list, Action<string> migrate) =>
        TryMigrate("folder", folder, _ =>
        {
            foreach (var item in list(folder)) TryMigrate(kind, item, migrate);
        });

    /// <summary>Migrates one item and logs any error. Only throws a <see cref="NoRoomException"/>, to stop the whole migration.</summary>
    private void TryMigrate(string kind, string path, Action<string> migrate)
    {
        try
        {
            migrate(path);
        }
        catch (Exception error) when (error is not NoRoomException)
        {
            if (reportedPaths.Add(path)) Report(kind, Path.GetFileName(path), error);
        }
    }

    private void Report(string kind, string name, Exception error) => logger.LogError(error, $"Cannot migrate {kind} [{name}]");

    private Version VersionFromFile(string path) => Exists(path) ? VersionFromJson(RecordFile.Open(fs.Read(path)).ReadToEnd()) : unknown;

    /// <summary>Returns the version that is stored in a record, or <see cref="unknown"/>.</summary>
    private Version VersionFromJson(string? text)
    {
        if (string.IsNullOrEmpty(text)) return unknown;
        try
        {
            var record = Utils.FromJson<TempVersion>(text) ?? throw new InvalidDataException("There is no record.");
            return record.Version ?? unknown;
        }
        catch (Exception error)
        {
            logger.LogError(error, "Could not decode version");
            return unknown;
        }
    }
}
