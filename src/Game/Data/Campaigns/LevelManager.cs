using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The catalogue of all campaigns, whichever storage they come from. No two have the same name.</summary>
public sealed class LevelManager
{
    /// <summary>How campaigns, levels and blocks are written.</summary>
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Catalogue();

    private readonly List<CachedStorage> cached;
    private readonly List<LevelStorage> storages;
    private readonly Dictionary<Level, LevelStorage> levelStorageMapping = [];
    private readonly Dictionary<Level, Campaign> levelCampaignMapping = [];
    private readonly Dictionary<Campaign, LevelStorage> campaignStorageMapping = [];

    /// <param name="storages">Where names clash, the first ones keep theirs.</param>
    public LevelManager(ILogger logger, params Storage[] storages)
    {
        cached = [.. storages.Select(storage => new CachedStorage(storage))];
        this.storages = [.. cached.Select(storage => new LevelStorage(storage, logger))];
        Reload();
    }

    /// <summary>There is a new catalogue. Its records are the old ones, unless the files were read anew.</summary>
    public event Action? OnLoad;

    /// <summary>All campaigns; the one of the loose levels comes last.</summary>
    public IReadOnlyList<Campaign> Campaings { get; private set; } = [];

    /// <summary>The levels that belong to no campaign, from all storages.</summary>
    public Campaign MiscCampaign { get; private set; } = new();

    /// <summary>The folders of levels that the game has made since the last load. Whoever makes one names it here.</summary>
    internal HashSet<string> Made { get; } = [];

    /// <summary>The folders of levels that workshop items have brought since the last load.</summary>
    internal HashSet<string> Installed { get; } = [];

    /// <summary>Reads all files anew; for when they were changed behind the catalogue's back.</summary>
    /// <param name="installed">The folders of levels that a workshop item has brought, or brought anew.</param>
    public void Reload(params IEnumerable<string> installed)
    {
        Installed.UnionWith(installed);
        foreach (var storage in cached) storage.Clear();
        Load();
    }

    public void Load()
    {
        foreach (var storage in storages) storage.Load();
        MiscCampaign = new Campaign { Name = "Misc", Writable = true, IsMisc = true, Other = MergeLooseLevels() };
        MapRecords();
        Campaings = [.. NameCampaigns(), MiscCampaign];
        OnLoad?.Invoke();
    }

    public Campaign? GetCampaign(string? name) => Campaings.FirstOrDefault(campaign => campaign.Name.InvariantIgnore(name));

    public CampaignLevel? GetCampaignLevel(Campaign? campaign, string? name) =>
        campaign?.AllLevels.Find(entry => entry.Name.InvariantIgnore(name));

    /// <summary>The catalogue's own records for a level that somebody may have held since before the files were read anew.</summary>
    public (Campaign Campaign, Level Level)? Find(Level level)
    {
        foreach (var campaign in Campaings)
            if (campaign.AllLevels.Find(entry => entry.Level?.Path == level.Path) is { } found) return (campaign, found.Level!);
        return null;
    }

    public Campaign CreateCampaign()
    {
        var campaign = new Campaign { Name = "New Campaign", Version = Application.Version };
        WriteableStorage().Add(campaign);
        Load();
        return campaign;
    }

    public (Campaign Campaign, Level Level) CreateLevel(Campaign campaign)
    {
        var storage = campaign.IsMisc ? WriteableStorage() : campaignStorageMapping[campaign];
        if (!storage.Writeable) throw new InvalidOperationException($"Campaign [{campaign.Name}] can't be changed.");

        var level = new Level { Name = "New Level", Version = Application.Version };
        storage.Add(campaign, level);
        Made.Add(level.Path!);
        Load();
        return (campaign.IsMisc ? MiscCampaign : campaign, level);
    }

    /// <summary>The name may get a number. Without a refresh the caller loads later.</summary>
    /// <returns>The name that it got, which its entry in a campaign needs too.</returns>
    public string RenameLevel(Level level, string newName, bool refresh)
    {
        Utils.CheckFileName(newName);
        var campaign = levelCampaignMapping[level];
        var taken = campaign.AllLevels.Select(entry => entry.Name!).Concat(levelStorageMapping[level].FolderNames(campaign.RelativePath!));
        var name = Utils.AlternativeName(taken.Except([Path.GetFileName(level.RelativePath!)]), newName);
        level.FormerNames[level.Name!] = DateTime.UtcNow;
        levelStorageMapping[level].WriteLevel(level);
        Move(level, name, refresh);
        return name;
    }

    public void Move(Level level, string newName, bool refresh)
    {
        levelStorageMapping[level].Move(level, newName);
        if (refresh) Load();
    }

    /// <summary>The name may get a number.</summary>
    public void RenameCampaign(Campaign campaign, string newName)
    {
        Utils.CheckFileName(newName);
        var taken = Campaings.Select(other => other.Name!).Concat(campaignStorageMapping[campaign].FolderNames(""));
        Move(campaign, Utils.AlternativeName(taken.Except([campaign.Name!]), newName));
    }

    public void Move(Campaign campaign, string newName)
    {
        campaignStorageMapping[campaign].Move(campaign, newName);
        Load();
    }

    public void Delete(Campaign campaign)
    {
        campaignStorageMapping[campaign].Delete(campaign);
        Load();
    }

    public void Delete(Level level)
    {
        levelStorageMapping[level].Delete(level);
        Load();
    }

    public void Save(Level level, bool refresh)
    {
        levelStorageMapping[level].Save(level);
        if (refresh) Load();
    }

    public void Save(Campaign campaign, bool refresh)
    {
        campaignStorageMapping[campaign].Save(campaign);
        if (refresh) Load();
    }

    /// <summary>Deletes all campaigns and levels of the user. The game's own stay, also for authors who may write them.</summary>
    public void DeleteAll()
    {
        foreach (var storage in storages.Where(storage => storage is { Writeable: true, Custom: true }))
            foreach (var campaign in storage.Campaigns) storage.Delete(campaign);
        Load();
    }

    private LevelStorage WriteableStorage() => storages.First(storage => storage.Writeable);

    /// <summary>Folders keep their names; only the names in memory become unique.</summary>
    private List<CampaignLevel> MergeLooseLevels()
    {
        var names = new HashSet<string>();
        var entries = storages
            .Select(storage => storage.Campaigns.Find(campaign => LevelStorage.IsMisc(campaign.Name)))
            .SelectMany(campaign => campaign?.Other ?? [])
            .ToList();
        foreach (var entry in entries)
        {
            if (names.Contains(entry.Name!)) entry.Level!.Name = entry.Name = Utils.AlternativeName(names, entry.Name!);
            names.Add(entry.Name!);
        }

        return entries;
    }

    private void MapRecords()
    {
        levelStorageMapping.Clear();
        levelCampaignMapping.Clear();
        campaignStorageMapping.Clear();
        foreach (var storage in storages)
        {
            foreach (var campaign in storage.Campaigns)
            {
                campaignStorageMapping[campaign] = storage;
                foreach (var entry in campaign.AllLevels)
                {
                    levelStorageMapping[entry.Level!] = storage;
                    levelCampaignMapping[entry.Level!] = campaign;
                }
            }
        }
    }

    private List<Campaign> NameCampaigns()
    {
        var names = new HashSet<string>(NameComparer.Instance);
        var named = storages.SelectMany(storage => storage.Campaigns).Where(campaign => !LevelStorage.IsMisc(campaign.Name)).ToList();
        foreach (var campaign in named) names.Add(campaign.Name = Utils.AlternativeName(names.Contains, campaign.Name!));
        return named;
    }
}
