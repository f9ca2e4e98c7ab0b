using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The catalogue of all campaigns, whichever storage they come from. No two have the same name.</summary>
public sealed class LevelManager
{
    /// <summary>How campaigns, levels and blocks are written.</summary>
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Catalogue();

    private readonly List<CachedStorage> cachedStorages;
    private readonly List<LevelStorage> storages;
    private readonly Dictionary<Level, LevelStorage> levelStorageMapping = [];
    private readonly Dictionary<Level, Campaign> levelCampaignMapping = [];
    private readonly Dictionary<Campaign, LevelStorage> campaignStorageMapping = [];

    /// <param name="storages">If two of them have a campaign of the same name, the one in the earlier storage keeps it.</param>
    public LevelManager(ILogger logger, params Storage[] storages)
    {
        cachedStorages = [.. storages.Select(storage => new CachedStorage(storage))];
        this.storages = [.. cachedStorages.Select(storage => new LevelStorage(storage, logger))];
        Reload();
    }

    /// <summary>Raised after each load. The records are the same objects as before, unless the files were read again.</summary>
    public event Action? OnLoad;

    /// <summary>All campaigns; <see cref="MiscCampaign"/> comes last.</summary>
    public IReadOnlyList<Campaign> Campaings { get; private set; } = [];

    /// <summary>The levels that belong to no campaign, from all storages.</summary>
    public Campaign MiscCampaign { get; private set; } = new();

    /// <summary>The folders of levels that the game has made since the last load. Code that makes a level adds its folder here.</summary>
    internal HashSet<string> Made { get; } = [];

    /// <summary>The folders of levels that workshop items have brought since the last load.</summary>
    internal HashSet<string> Installed { get; } = [];

    /// <summary>Reads all files again. To be called when they were changed directly, not through this catalogue.</summary>
    /// <param name="installed">The folders of levels that a workshop item has just installed or updated.</param>
    public void Reload(params IEnumerable<string> installed)
    {
        Installed.UnionWith(installed);
        foreach (var storage in cachedStorages) storage.Clear();
        Load();
    }

    /// <summary>Loads the campaigns of all storages, and builds the catalogue from them.</summary>
    public void Load()
    {
        foreach (var storage in storages) storage.Load();
        MiscCampaign = new Campaign { Name = "Misc", Writable = true, IsMisc = true, Other = MergeLooseLevels() };
        MapRecords();
        var campaigns = storages.SelectMany(storage => storage.Campaigns).Where(campaign => !LevelStorage.IsMisc(campaign.Name)).ToList();
        MakeNamesUnique(campaigns);
        Campaings = [.. campaigns, MiscCampaign];
        OnLoad?.Invoke();
    }

    public Campaign? GetCampaign(string? name) => Campaings.FirstOrDefault(campaign => campaign.Name.InvariantIgnore(name));

    public CampaignLevel? GetCampaignLevel(Campaign? campaign, string? name) =>
        campaign?.AllLevels.Find(entry => entry.Name.InvariantIgnore(name));

    /// <summary>The current records for a level. The caller's own may be out of date, because the files were read again since.</summary>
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

    /// <summary>Makes a new level in the campaign's folder. If its name is taken there, it gets a number.</summary>
    public (Campaign Campaign, Level Level) CreateLevel(Campaign campaign)
    {
        var storage = campaign.IsMisc ? WriteableStorage() : campaignStorageMapping[campaign];
        if (!storage.Writeable) throw new InvalidOperationException($"Campaign [{campaign.Name}] can't be changed.");

        var level = new Level { Name = "New Level", Version = Application.Version };
        storage.Add(campaign, level);

        // Otherwise the level would inherit the progress of an earlier one that had its name.
        Made.Add(level.Path!);
        Load();
        return (campaign.IsMisc ? MiscCampaign : campaign, level);
    }

    /// <summary>If the name is taken, adds a number. Without a refresh the caller has to load later.</summary>
    /// <returns>The level's new name, which its entry in the campaign needs too.</returns>
    public string RenameLevel(Level level, string newName, bool refresh)
    {
        Utils.CheckFileName(newName);
        var campaign = levelCampaignMapping[level];
        var storage = levelStorageMapping[level];
        var ownFolderName = Path.GetFileName(level.RelativePath!);
        var usedNames = campaign.AllLevels.Select(entry => entry.Name!).Concat(storage.FolderNames(campaign.RelativePath!));
        var freeName = Utils.AlternativeName(usedNames.Except([ownFolderName]), newName);

        level.FormerNames[level.Name!] = DateTime.UtcNow;
        storage.WriteLevel(level);
        Move(level, freeName, refresh);
        return freeName;
    }

    public void Move(Level level, string newName, bool refresh)
    {
        levelStorageMapping[level].Move(level, newName);
        if (refresh) Load();
    }

    /// <summary>If the name is taken, adds a number.</summary>
    public void RenameCampaign(Campaign campaign, string newName)
    {
        Utils.CheckFileName(newName);
        var usedNames = Campaings.Select(other => other.Name!).Concat(campaignStorageMapping[campaign].FolderNames(""));
        var freeName = Utils.AlternativeName(usedNames.Except([campaign.Name!]), newName);
        Move(campaign, freeName);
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

    /// <summary>Deletes all campaigns and levels of the user. The built-in ones stay, even for authors, who could write them.</summary>
    public void DeleteAll()
    {
        foreach (var storage in storages.Where(storage => storage is { Writeable: true, Custom: true }))
            foreach (var campaign in storage.Campaigns) storage.Delete(campaign);
        Load();
    }

    private LevelStorage WriteableStorage() => storages.First(storage => storage.Writeable);

    /// <summary>Levels with the same name get a number, but only in memory: their folders keep their names.</summary>
    private List<CampaignLevel> MergeLooseLevels()
    {
        var entries = storages
            .Select(storage => storage.Campaigns.Find(campaign => LevelStorage.IsMisc(campaign.Name)))
            .SelectMany(misc => misc?.Other ?? [])
            .ToList();
        var usedNames = new HashSet<string>();
        foreach (var entry in entries)
        {
            if (usedNames.Contains(entry.Name!))
            {
                entry.Name = Utils.AlternativeName(usedNames, entry.Name!);
                entry.Level!.Name = entry.Name;
            }

            usedNames.Add(entry.Name!);
        }

        return entries;
    }

    /// <summary>Remembers which storage and which campaign each record comes from.</summary>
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

    /// <summary>Adds a number to each name that an earlier campaign has already.</summary>
    private static void MakeNamesUnique(List<Campaign> campaigns)
    {
        var usedNames = new HashSet<string>(NameComparer.Instance);
        foreach (var campaign in campaigns)
        {
            campaign.Name = Utils.AlternativeName(usedNames.Contains, campaign.Name!);
            usedNames.Add(campaign.Name);
        }
    }
}
