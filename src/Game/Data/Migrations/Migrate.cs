namespace Rollendra.Game.Data;

/// <summary>
/// Brings what older versions stored into the present form, at every start and for every download. Each step writes the new form
/// before the old one goes and stamps its own version last, so wherever the program is ended, the next start goes on from there.
/// </summary>
/// <param name="pp">Holds the version of the data as a whole.</param>
/// <param name="logger">Hears of each item that can't be migrated; its files stay, and the others go on.</param>
/// <param name="mostWork">A campaign that needs more is not converted whole.</param>
public sealed partial class Migrate(
    IFileSystem? fs = null, IPreferences? pp = null, ILogger? logger = null, int mostWork = Migrate.WorkOfOneStart)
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

    private static string UserCampaigns => Path.Combine(Context.UserRootPath, "Campaigns");

    private static string UserBlocks => Path.Combine(Context.UserRootPath, "Blocks");

    /// <summary>The game's own campaigns are only migrated for authors, who may write them.</summary>
    private static string[] CampaignRoots =>
        Context.InternalRootPath is { } root ? [Path.Combine(root, "Campaigns"), UserCampaigns] : [UserCampaigns];

    public void Run()
    {
        MigrateGlobal();
        MigrateCampaigns();
        MigrateBlocks();
        MigrateScripts();
    }

    /// <summary>One campaign with its levels and scripts. Throws for its own record; levels and scripts are reported.</summary>
    public void MigrateCampaign(string folder)
    {
        RunCampaignSteps(folder);
        MigrateScripts(fs.Folders(folder).SelectMany(ResourcePathsOfLevel));
    }

    /// <summary>One level with its scripts. Throws for the level; scripts are reported.</summary>
    public void MigrateLevel(string folder)
    {
        RunLevelSteps(folder);
        MigrateScripts(ResourcePathsOfLevel(folder));
    }

    /// <summary>One global block with its scripts. Throws for the block; scripts are reported.</summary>
    public void MigrateBlock(string folder)
    {
        RunBlockSteps(folder);
        MigrateScripts([folder]);
    }

    private void MigrateCampaigns()
    {
        foreach (var root in CampaignRoots) MigrateCampaigns(root);
    }

    private void MigrateCampaigns(string folder)
    {
        fs.CreateFolder(folder);
        foreach (var campaign in fs.Folders(folder))
        {
            if (LevelStorage.IsMisc(Path.GetFileName(campaign))) MigrateCampaignLevels(campaign);
            else Guard("campaign", campaign, RunCampaignSteps);
        }
    }

    private void MigrateBlocks()
    {
        fs.CreateFolder(UserBlocks);

        // A block that was deleted leaves its resources and backups behind.
        foreach (var block in fs.Folders(UserBlocks).Where(folder => Holds(folder, BlockFile) || Holds(folder, PayloadFile)))
            Guard("block", block, RunBlockSteps);
    }

    private void MigrateScripts() => MigrateScripts(ResourcePaths());

    private void Guard(string kind, string path, Action<string> migrate)
    {
        try
        {
            migrate(path);
        }
        catch (Exception error) when (error is not NoRoomException)
        {
            Report(kind, Path.GetFileName(path), error);
        }
    }

    private void Report(string kind, string name, Exception error) => logger.LogError(error, $"Cannot migrate {kind} [{name}]");

    private Version VersionFromFile(string path) => Exists(path) ? VersionFromJson(RecordFile.Open(fs.Read(path)).ReadToEnd()) : unknown;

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
