using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>Loads and manages all campaigns and levels: the built-in ones and the user's. Campaign names are unique.</summary>
public sealed class LevelManager
{
    /// <summary>Serializer settings for the files of campaigns, levels and blocks.</summary>
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Catalogue();

    private readonly List<CachedStorage> cachedStorages;
    private readonly List<LevelStorage> storages;
    private readonly Dictionary<Level, LevelStorage> levelStorageMapping = [];
    private readonly Dictionary<Level, Campaign> levelCampaignMapping = [];
    private readonly Dictionary<Campaign, LevelStorage> campaignStorageMapping = [];

    /// <param name="storages">If campaigns in two storages have the same name, the one in the earlier storage keeps it.</param>
    public LevelManager(ILogger logger, params Storage[] storages)
    {
        cachedStorages = [.. storages.Select(storage => new CachedStorage(storage))];
        this.storages = [.. cachedStorages.Select(storage => new LevelStorage(storage, logger))];
        Reload();
    }

    /// <summary>Raised after each <see cref="Load"/>. Levels stay the same objects, except after a <see cref="Reload"/>.</summary>
    public event Action? OnLoad;

    /// <summary>All campaigns. The last one is <see cref="MiscCampaign"/>.</summary>
    public IReadOnlyList<Campaign> Campaings { get; private set; } = [];

    /// <summary>Contains all levels that don't belong to a campaign, from all storages. Each load replaces this object.</summary>
    public Campaign MiscCampaign { get; private set; } = new();

    /// <summary>Folders of levels created since the last load. Add each new level, so that it doesn't inherit old progress.</summary>
    internal HashSet<string> CreatedLevelFolders { get; } = [];

    /// <summary>Folders of levels that were installed from the workshop since the last load.</summary>
    internal HashSet<string> InstalledLevelFolders { get; } = [];

    /// <summary>Clears the cache and reads all files again. Call this if other code has changed the files.</summary>
    /// <param name="installed">Folders of levels that were just installed from the workshop or updated.</param>
    public void Reload(params IEnumerable<string> installed)
    {
        InstalledLevelFolders.UnionWith(installed);
        foreach (var storage in cachedStorages) storage.Clear();
        Load();
    }

    /// <summary>Loads the campaigns of all storages. Files that were read before come from the cache.</summary>
    public void Load()
    {
        foreach (var storage in storages) storage.Load();
        MiscCampaign = new Campaign { Name = "Misc", Writable = true, IsMisc = true, Other = MergeLooseLevels() };
        UpdateMappings();
        var campaigns = storages.SelectMany(storage => storage.Campaigns).Where(campaign => !LevelStorage.IsMisc(campaign.Name)).ToList();
        MakeNamesUnique(campaigns);
        Campaings = [.. campaigns, MiscCampaign];
        OnLoad?.Invoke();
    }

    public Campaign? GetCampaign(string? name) => Campaings.FirstOrDefault(campaign => campaign.Name.InvariantIgnore(name));

    public CampaignLevel? GetCampaignLevel(Campaign? campaign, string? name) =>
        campaign?.AllLevels.Find(entry => entry.Name.InvariantIgnore(name));

    /// <summary>Returns the current objects for a level, which <see cref="Reload"/> may have replaced. Null if the level is gone.</summary>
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

    /// <summary>Creates a level with default content in the campaign's folder. Appends a number to its name if that is taken.</summary>
    /// <returns>The level and its campaign. For a level without a campaign, this is the new <see cref="MiscCampaign"/>.</returns>
    public (Campaign Campaign, Level Level) CreateLevel(Campaign campaign)
    {
        var storage = campaign.IsMisc ? WriteableStorage() : campaignStorageMapping[campaign];
        if (!storage.Writeable) throw new InvalidOperationException($"Campaign [{campaign.Name}] can't be changed.");

        var level = new Level { Name = "New Level", Version = Application.Version };
        storage.Add(campaign, level);
        CreatedLevelFolders.Add(level.Path!);
        Load();
        return (campaign.IsMisc ? MiscCampaign : campaign, level);
    }

    /// <summary>Renames a level's folder, and stores the old name in the level. Appends a number if the new name is taken.</summary>
    /// <param name="refresh">Whether to call <see cref="Load"/> at the end. If false, the caller has to do it.</param>
    /// <returns>The new name. The caller has to set it in the level's <see cref="CampaignLevel"/> and save the campaign.</returns>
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

    /// <summary>Renames a campaign's folder. Appends a number if the name is taken.</summary>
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

    /// <summary>Deletes all campaigns and levels of the user, but never the built-in ones, even if they are writable.</summary>
    public void DeleteAll()
    {
        foreach (var storage in storages.Where(storage => storage is { Writeable: true, Custom: true }))
            foreach (var campaign in storage.Campaigns) storage.Delete(campaign);
        Load();
    }

    private LevelStorage WriteableStorage() => storages.First(storage => storage.Writeable);

    /// <summary>Returns all levels without a campaign. Adds numbers to duplicate names, but doesn't rename the folders.</summary>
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

    /// <summary>Fills the dictionaries that map levels and campaigns to where they were loaded from.</summary>
    private void UpdateMappings()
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

    /// <summary>Appends a number to the name of each campaign whose name an earlier campaign already has.</summary>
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
