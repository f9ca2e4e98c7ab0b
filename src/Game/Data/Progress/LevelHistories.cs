using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>
/// Assigns progress and replays, which are stored by level name, to the right levels. Renamed levels keep theirs. New levels start without
/// any, even if a deleted level had the same name. Levels whose files the user has copied get what is stored for their name.
/// </summary>
internal sealed class LevelHistories
{
    private readonly LevelManager levelManager;
    private List<Item> previousItems;

    public LevelHistories(LevelManager levelManager)
    {
        this.levelManager = levelManager;
        previousItems = ListItems();
    }

    /// <summary>
    /// Moves the progress and replays of renamed levels. Removes those that deleted levels have left for new levels of the same name. Must
    /// be called after each load.
    /// </summary>
    /// <returns>Whether the progress has changed.</returns>
    public bool Update(GameProgress progress)
    {
        var items = ListItems();
        var renamed = FindRenamed(items, progress);
        previousItems = items;
        MoveProgress(renamed, progress);

        var levels = items.FindAll(item => item.Record is Level);
        var newLevels = levels.FindAll(level => IsNew(level, progress)).ConvertAll(level => level.Name);

        // Levels only count as new in the first update after they were added.
        levelManager.CreatedLevelFolders.Clear();
        levelManager.InstalledLevelFolders.Clear();

        // Remove the progress of deleted levels that had the names of the new ones.
        var removedHistories = newLevels.ConvertAll(name => progress.GetOrAdd(name.Campaign).RemoveHistory(name.Level));
        UpdateReplays(levels, renamed, newLevels);
        return renamed.Count > 0 || removedHistories.Exists(history => !history.IsEmpty);
    }

    /// <summary>Returns the old and new names of levels that were renamed since the previous load, or whose campaign was.</summary>
    private List<(LevelName Old, LevelName New)> FindRenamed(List<Item> items, GameProgress progress)
    {
        var previousByRecord = previousItems.ToLookup(item => item.Record);
        var previousByFolder = previousItems.ToLookup(item => item.Folder);
        var currentRecords = items.Select(item => item.Record).ToHashSet();
        var newNames = new Dictionary<LevelName, LevelName>();
        foreach (var item in items)
        {
            // A renamed level is still the same object. If all files were read again, the objects are new, so compare the folders: levels
            // with the same name get numbers, which can change. Skip the folder's previous level if that is in another folder now.
            var previous = previousByRecord[item.Record].FirstOrDefault()
                ?? previousByFolder[item.Folder].FirstOrDefault(other => !currentRecords.Contains(other.Record));
            if (previous is null || previous.Name == item.Name) continue;
            if (item.Record is Level)
            {
                newNames[previous.Name] = item.Name;
                continue;
            }

            // The campaign was renamed. Include deleted and unreadable levels that have progress, because they may be restored later.
            foreach (var level in progress.GetOrAdd(previous.Name.Campaign).Levels)
                newNames.TryAdd(previous.Name with { Level = level }, item.Name with { Level = level });
        }

        return [.. newNames.Select(names => (names.Key, names.Value))];
    }

    private static void MoveProgress(List<(LevelName Old, LevelName New)> renamed, GameProgress progress)
    {
        // Remove all entries before adding any, because the new name of one level may be the old name of another.
        var histories = renamed.ConvertAll(names => progress.GetOrAdd(names.Old.Campaign).RemoveHistory(names.Old.Level));
        foreach (var (names, history) in renamed.Zip(histories))
            progress.GetOrAdd(names.New.Campaign).SetHistory(names.New.Level, history);
    }

    /// <summary>Whether the level was just created or installed. Updating an installed level doesn't make it new.</summary>
    private bool IsNew(Item level, GameProgress progress)
    {
        if (levelManager.CreatedLevelFolders.Contains(level.Folder)) return true;
        if (!levelManager.InstalledLevelFolders.Contains(Path.GetFullPath(level.Folder))) return false;
        var savedResult = progress.GetOrAdd(level.Name.Campaign).Find(level.Name.Level);
        return savedResult?.WorkshopId != level.WorkshopId;
    }

    /// <summary>
    /// Moves the replays of renamed levels. Deletes those that deleted levels have left for new levels of the same name, except for replays
    /// that players have named.
    /// </summary>
    private static void UpdateReplays(List<Item> levels, List<(LevelName Old, LevelName New)> renamed, List<LevelName> newLevels)
    {
        var levelsByReplayFolder = levels.Select(level => level.Name).ToLookup(ReplayFolderOf);
        MoveReplays(renamed.FindAll(names => HasOwnFolder(names.Old) && HasOwnFolder(names.New)));
        foreach (var name in newLevels.Where(HasOwnFolder)) ReplayFiles.PrepareFolder(ReplayFolderOf(name));

        // Folders that another level uses too are left alone: "C" in the campaign "A_B" has the same one as "B_C" in the campaign "A".
        bool HasOwnFolder(LevelName name) => levelsByReplayFolder[ReplayFolderOf(name)].All(other => other == name);
    }

    /// <summary>Moves the replays of each level from the folder for its old name to the folder for its new name.</summary>
    private static void MoveReplays(List<(LevelName Old, LevelName New)> renamed)
    {
        while (renamed.Count > 0)
        {
            // Find a level whose new folder doesn't contain the replays of another renamed level any more.
            var next = renamed.FindIndex(names => !renamed.Exists(other => other.Old == names.New));

            // If levels have swapped their names, there is none. Start with any level then, although this mixes the replays of two levels.
            if (next < 0) next = 0;
            ReplayFiles.Move(ReplayFolderOf(renamed[next].Old), ReplayFolderOf(renamed[next].New));
            renamed.RemoveAt(next);
        }
    }

    private static string ReplayFolderOf(LevelName name) => RecordReplaySystem.GetFolderFor(name.Campaign, name.Level);

    /// <summary>Returns all levels, followed by all campaigns. Skips the built-in ones, because they are never renamed.</summary>
    private List<Item> ListItems()
    {
        var campaigns = levelManager.Campaings.Where(campaign => campaign.Writable).ToList();
        var items = new List<Item>();
        foreach (var campaign in campaigns)
        {
            foreach (var entry in campaign.AllLevels)
            {
                var level = entry.Level!;
                items.Add(new Item(level, level.Path!, new LevelName(campaign.Name!, level.Name!), campaign.WorkshopIdOf(level)));
            }
        }

        foreach (var campaign in campaigns.Where(campaign => !campaign.IsMisc))
            items.Add(new Item(campaign, campaign.Path!, new LevelName(campaign.Name!, Level: ""), campaign.WorkshopId));
        return items;
    }

    /// <summary>A level or campaign, as it was after a load. For a campaign, the name of the level is empty.</summary>
    /// <param name="Record">The <see cref="Level"/> or <see cref="Campaign"/>.</param>
    private sealed record Item(object Record, string Folder, LevelName Name, long WorkshopId);

    private readonly record struct LevelName(string Campaign, string Level);
}
