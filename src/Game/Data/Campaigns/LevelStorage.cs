using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>
/// Loads and saves the campaigns of one storage. Each campaign is a folder that contains a folder for each of its levels. Files may come
/// from other players, so unreadable data is logged and skipped.
/// </summary>
public sealed class LevelStorage(Storage storage, ILogger logger)
{
    private const string Misc = "Misc";

    /// <summary>
    /// Contains a level's old and new name while the level is being renamed. Has no ".json" extension, because <see cref="Migrate"/> would
    /// take it for an old level then.
    /// </summary>
    internal const string PendingRenameFile = "level.renaming";

    /// <summary>Maximum number of chapters and of missing levels in "campaign.json". A downloaded file could list millions.</summary>
    private const int MaxEntries = 1000;

    private List<Campaign> campaigns = [];

    /// <summary>Returns a copy of the list of loaded campaigns.</summary>
    public List<Campaign> Campaigns => [.. campaigns];

    public bool Writeable => storage.Writeable;

    /// <summary>Whether the storage holds the user's own campaigns.</summary>
    public bool Custom => storage.Custom;

    /// <summary>Whether this is the name of the folder "Misc", which contains the levels that belong to no campaign.</summary>
    public static bool IsMisc(string? folder) => string.Equals(folder, Misc, StringComparison.OrdinalIgnoreCase);

    public void Load()
    {
        var loaded = new List<Campaign>();
        var paths = TryOrLog(() => storage.Dirs(""), "Cannot load Campaigns") ?? [];
        foreach (var path in paths)
            if (TryOrLog(() => LoadCampaign(path), $"Cannot load Campaign [{path}]") is { } campaign) loaded.Add(campaign);
        campaigns = loaded;
    }

    public void Save(Level level)
    {
        WriteLevel(level);
        Load();
    }

    public void Save(Campaign campaign)
    {
        Write(campaign);
        Load();
    }

    /// <summary>Saves a campaign without reloading it. Backs up the old file first if some of its data couldn't be read.</summary>
    public static Campaign Write(Campaign campaign)
    {
        var resources = campaign.ResourceManager!;
        BackUpIfNeeded(campaign, resources.Path + "/campaign.json");

        // Temporarily put the entries of unreadable levels back into the campaign, so that they are saved too.
        campaign.RestoreUnreadableLevels();
        try
        {
            resources.Write("campaign", campaign);
        }
        finally
        {
            campaign.RemoveUnreadableLevels();
        }

        // The saved campaign contains the new names of its levels, so no renaming is pending any more.
        resources.Storage.Delete(resources.ToAbsolutePath(PendingRenameFile));
        return campaign;
    }

    public void WriteLevel(Level level)
    {
        var path = level.RelativePath!;
        var file = level.Path + "/level.json";
        var isUnconverted = HasDataUnknownTo<Level>(file) && !storage.Files(path).Contains(path + "/block.json");
        if (isUnconverted)
            throw new InvalidOperationException("The level has an old form that could not be converted. Saving it would lose its blocks.");
        BackUpIfNeeded(level, file);
        storage.Write(path + "/level", level);
    }

    /// <summary>Creates the folder of a new campaign. Appends a number if its name is taken.</summary>
    public void Add(Campaign campaign)
    {
        Utils.CheckFileName(campaign.Name);
        string[] usedNames = [.. campaigns.Select(other => other.Name!), .. FolderNames("")];
        campaign.Name = Utils.AlternativeName(usedNames, campaign.Name!);
        storage.Write(campaign.Name + "/campaign", campaign);
        Load();
    }

    /// <summary>Creates a level's folder with the first blocks and materials. Appends a number if the name is taken.</summary>
    public void Add(Campaign campaign, Level level)
    {
        Utils.CheckFileName(level.Name);
        var folder = FolderFor(campaign);
        string[] usedNames = [.. campaign.AllLevels.Select(other => other.Name!), .. FolderNames(folder)];
        level.Name = Utils.AlternativeName(usedNames, level.Name!);
        level.ResourceManager = new ResourceManager(logger, storage, folder + "/" + level.Name);
        NewLevelContent.Write(level.ResourceManager);
        WriteLevel(level);

        // Finds the new folder and adds the level to the campaign.
        Load();
    }

    /// <summary>Renames a level's folder. The <see cref="Level"/> keeps its old name until the next load.</summary>
    public void Move(Level level, string newName)
    {
        var folder = level.RelativePath!;
        var campaign = ParentOf(folder);
        if (!IsMisc(campaign)) storage.Write($"{campaign}/{PendingRenameFile}", new Renaming(LastPart(folder), newName));
        Move(folder, newName);
    }

    public void Move(Campaign campaign, string newName) => Move(campaign.RelativePath!, newName);

    public void Delete(Campaign campaign)
    {
        storage.Delete(campaign.RelativePath!);
        Load();
    }

    /// <summary>Deletes a level's folder, and its entry in the campaign. Otherwise, every start would report a missing level.</summary>
    public void Delete(Level level)
    {
        storage.Delete(level.RelativePath!);
        var owner = campaigns.Find(campaign => !IsMisc(campaign.Name) && campaign.AllLevels.Exists(IsEntryOfLevel));
        if (owner != null)
        {
            foreach (var chapter in owner.Chapters) chapter.Levels.RemoveAll(IsEntryOfLevel);
            owner.Other.RemoveAll(IsEntryOfLevel);
            Write(owner);
        }

        Load();

        bool IsEntryOfLevel(CampaignLevel entry) => entry.Level?.RelativePath == level.RelativePath;
    }

    /// <summary>Creates the <see cref="Level"/> for an existing folder by reading its "level.json".</summary>
    /// <param name="dir">The level's folder, relative to the storage's root.</param>
    public Level CreateLevel(string dir, string name)
    {
        var level = storage.Read<Level>(dir + "/level.json") ?? throw new FileNotFoundException($"[{dir}] holds no level.");
        LogProblems(level, dir);
        level.Name = name;
        level.Custom = storage.Custom;
        level.Writable = storage.Writeable;
        level.Deletable = storage.Writeable;
        level.ResourceManager = new ResourceManager(logger, storage, dir);

        // The background of the menu has no clock.
        if (level.IsMenu) level.LevelType = LevelType.Sandbox;
        return level;
    }

    public CampaignLevel CreateCampaignLevel(string name, string dir)
    {
        var level = CreateLevel(dir, name);
        return new CampaignLevel { Name = level.Name, Level = level, LevelTimes = level.LevelTimes };
    }

    /// <summary>Returns the folder names of a campaign's levels, or of all campaigns for an empty path. Includes unreadable ones.</summary>
    internal IEnumerable<string> FolderNames(string path) => storage.Dirs(path).Select(LastPart);

    /// <summary>Loads a campaign with its levels and repairs it in memory. Only saves it to complete an interrupted renaming.</summary>
    internal Campaign LoadCampaign(string path)
    {
        var campaign = IsMisc(path)
            ? new Campaign()
            : storage.Read<Campaign>(path + "/campaign.json") ?? throw new FileNotFoundException($"[{path}] holds no campaign.");
        var folders = FolderNames(path).ToHashSet();
        CheckEntryCount(campaign, path, folders.Count);
        LogProblems(campaign, path);
        campaign.Name = path;
        campaign.Original = !storage.Custom;
        campaign.Writable = storage.Writeable;
        campaign.Deletable = storage.Writeable;
        campaign.ResourceManager = new ResourceManager(logger, storage, path);

        // If the campaign comes from the cache, the previous load has removed its unreadable levels. Try to load them again.
        campaign.RestoreUnreadableLevels();
        RepairChapters(campaign, path);
        var hasFinishedRenaming = FinishRenaming(campaign, path, folders);
        LoadAllLevels(campaign, path, folders);

        var sameNamed = campaign.AllLevels.GroupBy(entry => entry.Name).FirstOrDefault(entries => entries.Count() > 1);
        if (sameNamed != null)
            throw new ArgumentException($"[{campaign.Name}] has multiple levels with the same name [{sameNamed.Key}]");
        if (hasFinishedRenaming) TryOrLog(() => Write(campaign), $"Cannot save Campaign [{path}]");
        return campaign;
    }

    /// <summary>Loads the levels that are listed in the campaign's file, and then those that only have a folder.</summary>
    private void LoadAllLevels(Campaign campaign, string path, HashSet<string> folders)
    {
        var listedNames = campaign.AllLevels.Select(entry => entry?.Name).ToHashSet();
        foreach (var chapter in campaign.Chapters) LoadLevels(campaign, chapter.Levels, folders, "Cannot load Campaign Level");
        LoadLevels(campaign, campaign.Other, folders, "Cannot load Other Level");
        campaign.RemoveUnreadableLevels();
        AddUnlisted(campaign, path, listedNames);
    }

    private static void CheckEntryCount(Campaign campaign, string path, int folderCount)
    {
        var entryCount = campaign.Other.Count + campaign.Chapters.Sum(chapter => chapter?.Levels.Count ?? 0);
        var entriesWithoutFolder = entryCount - folderCount;
        if (Math.Max(campaign.Chapters.Count, entriesWithoutFolder) > MaxEntries)
            throw new InvalidDataException($"[{path}] lists more than {MaxEntries} levels or chapters.");
    }

    /// <summary>Removes chapters that are null, adds missing names, and shortens names that are too long.</summary>
    private void RepairChapters(Campaign campaign, string path)
    {
        foreach (var chapter in campaign.Chapters)
            if (chapter is null) LogNameless("Chapter", path);
        campaign.Chapters.RemoveAll(chapter => chapter is null);

        foreach (var chapter in campaign.Chapters)
        {
            if (!string.IsNullOrWhiteSpace(chapter.Name)) continue;
            LogNameless("Chapter", path);
            chapter.Name = Utils.AlternativeName(campaign.Chapters.Select(other => other.Name ?? ""), "Chapter");
        }

        foreach (var chapter in campaign.Chapters)
            if (chapter.Name!.Length > Chapter.MaxNameLength) chapter.Name = chapter.Name[..Chapter.MaxNameLength];
    }

    /// <summary>
    /// Loads the levels of these entries. The entry of an unreadable level is kept as long as the level's folder exists, because the level
    /// may be repaired later. If the folder is missing too, the entry is removed.
    /// </summary>
    private void LoadLevels(Campaign campaign, List<CampaignLevel> entries, HashSet<string> folders, string errorText)
    {
        foreach (CampaignLevel? entry in entries.ToList())
        {
            var isLoaded = TryLoadLevel(campaign.Name!, entry, errorText);
            if (isLoaded || folders.Contains(entry?.Name ?? "")) continue;
            entries.Remove(entry!);

            // The old file still contains the entry, so back it up before the next save.
            ((IForgivingRecord)campaign).NeedsBackup = true;
        }
    }

    /// <summary>Updates a level's name if the program ended after renaming the level's folder and before saving the campaign.</summary>
    /// <returns>Whether the campaign has changed.</returns>
    private bool FinishRenaming(Campaign campaign, string path, HashSet<string> folders)
    {
        var note = $"{path}/{PendingRenameFile}";
        if (!storage.Writeable || !storage.Files(path).Contains(note)) return false;

        var renaming = TryOrLog(() => storage.Read<Renaming>(note)!, $"Cannot read [{note}]");
        if (renaming is not { From: { } oldName, To: { } newName }) return false;

        var isFolderRenamed = !folders.Contains(oldName) && folders.Contains(newName);
        if (!isFolderRenamed || campaign.AllLevels.Exists(entry => entry?.Name == newName)) return false;

        var oldEntry = campaign.AllLevels.Find(entry => entry?.Name == oldName);
        if (oldEntry is null) return false;
        oldEntry.Name = newName;
        return true;
    }

    /// <summary>Loads the level of an entry. If that fails, logs the error and returns false.</summary>
    private bool TryLoadLevel(string campaign, CampaignLevel? entry, string errorText)
    {
        if (string.IsNullOrWhiteSpace(entry?.Name))
        {
            LogNameless("Level", campaign);
            return false;
        }

        var name = entry.Name;
        entry.Level = TryOrLog(() =>
        {
            // CheckFileName throws for invalid names. Accept them if such a folder exists: a system with other rules may have created it.
            var isAllowed = Utils.IsPlainName(name) || FolderNames(campaign).Contains(name);
            if (!isAllowed) Utils.CheckFileName(name);
            return CreateLevel(campaign + "/" + name, name);
        }, $"{errorText} [{name}]");
        return entry.Level != null;
    }

    /// <summary>Adds levels that have a folder but aren't listed in the campaign's file. They become practice levels.</summary>
    private void AddUnlisted(Campaign campaign, string path, HashSet<string?> listedNames)
    {
        foreach (var folder in storage.Dirs(path))
        {
            var name = LastPart(folder);
            if (listedNames.Contains(name)) continue;
            if (TryOrLog(() => CreateCampaignLevel(name, folder), $"Cannot load Level [({name}, {folder})]") is not { } entry) continue;

            // Practice levels have no time limit.
            entry.LevelTimes = null;
            campaign.Other.Add(entry);
        }
    }

    /// <summary>Returns the folder for a campaign's new levels. <see cref="LevelManager.MiscCampaign"/> uses the folder "Misc".</summary>
    private string FolderFor(Campaign campaign) =>
        campaign.RelativePath ?? storage.Dirs("").Find(IsMisc) ?? Misc;

    private void Move(string path, string newName)
    {
        Utils.CheckFileName(newName);
        var parent = ParentOf(path);
        if (LastPart(path) != newName && FolderNames(parent).Contains(newName))
            throw new IOException($"There is already a folder [{newName}].");
        storage.Move(path, parent == "" ? newName : parent + "/" + newName);
    }

    private void LogNameless(string what, string campaign) => logger.LogError($"{what} without a name in Campaign [{campaign}]");

    /// <summary>Logs the values that couldn't be read. Clears the list afterwards, since cached objects are passed in again.</summary>
    private void LogProblems(IForgivingRecord record, string path)
    {
        foreach (var problem in record.Problems) logger.LogError($"Left out of [{path}]: {problem}");
        record.NeedsBackup |= record.Problems.Count > 0;
        record.Problems.Clear();
    }

    /// <summary>Backs up a file before it is overwritten, if the new file will lack some of its data.</summary>
    private static void BackUpIfNeeded<T>(T record, string file) where T : IForgivingRecord
    {
        if (record.NeedsBackup || HasDataUnknownTo<T>(file)) SafeFile.KeepCopy(file);
        record.NeedsBackup = false;
    }

    /// <summary>Whether the file is damaged or has keys that the type <typeparamref name="T"/> lacks.</summary>
    private static bool HasDataUnknownTo<T>(string file)
    {
        try
        {
            return File.Exists(file) && new RecordFile(file, PlainFile.Read(file)).HasKeysUnknownTo<T>();
        }
        catch (Exception error) when (error is JsonException or InvalidDataException)
        {
            return true;
        }
    }

    private T? TryOrLog<T>(Func<T> read, string errorText) where T : class
    {
        try
        {
            return read();
        }
        catch (Exception error)
        {
            logger.LogError(error, errorText);
            return null;
        }
    }

    private static string LastPart(string path) => path[(path.LastIndexOf('/') + 1)..];

    private static string ParentOf(string path) => path.Contains('/') ? path[..path.LastIndexOf('/')] : "";

    private sealed record Renaming(string From, string To);
}
