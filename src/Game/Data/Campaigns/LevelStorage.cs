using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>
/// The campaigns of one storage: a folder for each, with a folder for each level in it. Many come from strangers, so whatever can't be read
/// is logged and left out, and the rest is used.
/// </summary>
public sealed class LevelStorage(Storage storage, ILogger logger)
{
    private const string Misc = "Misc";

    /// <summary>A file with a renamed level's old and new folder. With the ending ".json" it would be taken for an old level.</summary>
    internal const string RenamingNote = "level.renaming";

    /// <summary>Limits chapters and levels without a folder: each is looked for at every start, and a file can list a million.</summary>
    private const int MaxEntries = 1000;

    private List<Campaign> campaigns = [];

    /// <summary>As last loaded; a new list each time.</summary>
    public List<Campaign> Campaigns => [.. campaigns];

    public bool Writeable => storage.Writeable;

    /// <summary>Whether the storage holds the user's own campaigns.</summary>
    public bool Custom => storage.Custom;

    /// <summary>A folder of this name holds levels that belong to no campaign.</summary>
    public static bool IsMisc(string? folder) => string.Equals(folder, Misc, StringComparison.OrdinalIgnoreCase);

    public void Load()
    {
        var loaded = new List<Campaign>();
        var paths = TryOrLog(() => storage.Dirs(""), "Cannot load Campaigns") ?? [];
        foreach (var path in paths)
            if (TryOrLog(() => ReadCampaign(path), $"Cannot load Campaign [{path}]") is { } campaign) loaded.Add(campaign);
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

    /// <summary>Only writes the file. If the old one held something that couldn't be read, a copy of it is kept.</summary>
    public static Campaign Write(Campaign campaign)
    {
        var resources = campaign.ResourceManager!;
        KeepCopyIfIncomplete(campaign, resources.Path + "/campaign.json");

        // The entries of levels that can't be read are only in the record while it is written.
        campaign.BringBackUnread();
        try
        {
            resources.Write("campaign", campaign);
        }
        finally
        {
            campaign.PutUnreadAside();
        }

        resources.Storage.Delete(resources.ToAbsolutePath(RenamingNote));
        return campaign;
    }

    public void WriteLevel(Level level)
    {
        var path = level.RelativePath!;
        var file = level.Path + "/level.json";
        var isUnconverted = HoldsMoreThan<Level>(file) && !storage.Files(path).Contains(path + "/block.json");
        if (isUnconverted)
            throw new InvalidOperationException("The level has an old form that could not be converted. Saving it would lose its blocks.");
        KeepCopyIfIncomplete(level, file);
        storage.Write(path + "/level", level);
    }

    /// <summary>Makes a folder for a new campaign. If its name is taken, adds a number.</summary>
    public void Add(Campaign campaign)
    {
        Utils.CheckFileName(campaign.Name);
        string[] usedNames = [.. campaigns.Select(other => other.Name!), .. FolderNames("")];
        campaign.Name = Utils.AlternativeName(usedNames, campaign.Name!);
        storage.Write(campaign.Name + "/campaign", campaign);
        Load();
    }

    /// <summary>Makes a folder for a new level with a first block, a start and its materials. Adds a number if the name is taken.</summary>
    public void Add(Campaign campaign, Level level)
    {
        Utils.CheckFileName(level.Name);
        var folder = FolderFor(campaign);
        string[] usedNames = [.. campaign.AllLevels.Select(other => other.Name!), .. FolderNames(folder)];
        level.Name = Utils.AlternativeName(usedNames, level.Name!);
        level.ResourceManager = new ResourceManager(logger, storage, folder + "/" + level.Name);
        NewLevelContent.Write(level.ResourceManager);
        WriteLevel(level);
        Load();
    }

    /// <summary>Renames the folder. The records keep the old name until they are loaded again.</summary>
    public void Move(Level level, string newName)
    {
        var folder = level.RelativePath!;
        var campaign = ParentOf(folder);
        if (!IsMisc(campaign)) storage.Write($"{campaign}/{RenamingNote}", new Renaming(LastPart(folder), newName));
        Move(folder, newName);
    }

    public void Move(Campaign campaign, string newName) => Move(campaign.RelativePath!, newName);

    public void Delete(Campaign campaign)
    {
        storage.Delete(campaign.RelativePath!);
        Load();
    }

    /// <summary>Also removes the level from its campaign; otherwise every later start would report it as missing.</summary>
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

    /// <summary>Creates the record of a stored level from its file.</summary>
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
        if (level.IsMenu) level.LevelType = LevelType.Sandbox;
        return level;
    }

    public CampaignLevel CreateCampaignLevel(string name, string dir)
    {
        var level = CreateLevel(dir, name);
        return new CampaignLevel { Name = level.Name, Level = level, LevelTimes = level.LevelTimes };
    }

    /// <summary>The names of the folders in a campaign, or of all campaigns. Unreadable ones count too: their names are taken.</summary>
    internal IEnumerable<string> FolderNames(string path) => storage.Dirs(path).Select(LastPart);

    /// <summary>Reads a campaign with all its levels, and mends what is missing or wrong in its file.</summary>
    internal Campaign ReadCampaign(string path)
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

        // The storage may have cached the record at an earlier load. The levels that couldn't be read then are tried again.
        campaign.BringBackUnread();
        MendChapters(campaign, path);
        var hasFinishedRenaming = FinishRenaming(campaign, path, folders);
        var listedNames = campaign.AllLevels.Select(entry => entry?.Name).ToHashSet();
        foreach (var chapter in campaign.Chapters) LoadLevels(campaign, chapter.Levels, folders, "Cannot load Campaign Level");
        LoadLevels(campaign, campaign.Other, folders, "Cannot load Other Level");
        campaign.PutUnreadAside();
        AddUnlisted(campaign, path, listedNames);

        var sameNamed = campaign.AllLevels.GroupBy(entry => entry.Name).FirstOrDefault(entries => entries.Count() > 1);
        if (sameNamed != null)
            throw new ArgumentException($"[{campaign.Name}] has multiple levels with the same name [{sameNamed.Key}]");
        if (hasFinishedRenaming) TryOrLog(() => Write(campaign), $"Cannot save Campaign [{path}]");
        return campaign;
    }

    private static void CheckEntryCount(Campaign campaign, string path, int folderCount)
    {
        var entryCount = campaign.Other.Count + campaign.Chapters.Sum(chapter => chapter?.Levels.Count ?? 0);
        var entriesWithoutFolder = entryCount - folderCount;
        if (Math.Max(campaign.Chapters.Count, entriesWithoutFolder) > MaxEntries)
            throw new InvalidDataException($"[{path}] lists more than {MaxEntries} levels or chapters.");
    }

    /// <summary>Removes chapters that are null, names those without a name, and cuts names that are too long.</summary>
    private void MendChapters(Campaign campaign, string path)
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
    /// Loads the levels of these entries. A level that can't be read keeps its entry with its times as long as its folder exists, since
    /// somebody may mend it. If the folder is gone too, the entry is removed, but the next save keeps a copy of the old file.
    /// </summary>
    private void LoadLevels(Campaign campaign, List<CampaignLevel> entries, HashSet<string> folders, string errorText)
    {
        foreach (var entry in entries.ToList())
        {
            var isLoaded = TryLoadLevel(campaign.Name!, entry, errorText);
            if (isLoaded || folders.Contains(entry?.Name ?? "")) continue;
            entries.Remove(entry!);
            ((IForgivingRecord)campaign).IsIncomplete = true;
        }
    }

    /// <summary>Corrects a campaign if the program was ended between renaming a level's folder and saving the campaign.</summary>
    /// <returns>Whether the campaign has changed.</returns>
    private bool FinishRenaming(Campaign campaign, string path, HashSet<string> folders)
    {
        var note = $"{path}/{RenamingNote}";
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

    /// <summary>Loads the level of an entry. If it can't be read, this is logged.</summary>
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
            // A name that isn't allowed here is fine if there is such a folder: another system may have made it.
            var isAllowed = Utils.IsPlainName(name) || FolderNames(campaign).Contains(name);
            if (!isAllowed) Utils.CheckFileName(name);
            return CreateLevel(campaign + "/" + name, name);
        }, $"{errorText} [{name}]");
        return entry.Level != null;
    }

    /// <summary>Adds levels that lie in the folder but aren't listed in the campaign. They can be played as practice levels.</summary>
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

    /// <summary>The merged campaign "Misc" has no folder of its own; its new levels go into this storage's "Misc".</summary>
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

    /// <summary>Logs what was left out, but only once: the record stays in memory, and later loads come here again.</summary>
    private void LogProblems(IForgivingRecord record, string path)
    {
        foreach (var problem in record.Problems) logger.LogError($"Left out of [{path}]: {problem}");
        record.IsIncomplete |= record.Problems.Count > 0;
        record.Problems.Clear();
    }

    /// <summary>Keeps a copy if a file holds more than its record: the rest may be mended, or be read by another version.</summary>
    private static void KeepCopyIfIncomplete<T>(T record, string file) where T : IForgivingRecord
    {
        if (record.IsIncomplete || HoldsMoreThan<T>(file)) SafeFile.KeepCopy(file);
        record.IsIncomplete = false;
    }

    /// <summary>Whether the file holds something that would be lost if the record were written over it.</summary>
    private static bool HoldsMoreThan<T>(string file)
    {
        try
        {
            return File.Exists(file) && new RecordFile(file, PlainFile.Read(file)).HoldsMoreThan<T>();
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
