using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>
/// Makes sure that each level has its own history: its times, unlocks and replays. These are stored by the level's name, and another level
/// may get the same name later. A renamed level or campaign keeps its history. A level that the game makes or installs begins without one,
/// even if another level had its name before; only an update keeps it. Files that merely turn up get whatever is stored for their name.
/// </summary>
internal sealed class LevelHistories
{
    private readonly LevelManager catalogue;
    private List<Known> known;

    public LevelHistories(LevelManager catalogue)
    {
        this.catalogue = catalogue;
        known = ListRecords();
    }

    /// <summary>
    /// Lets results and replays follow renamed levels, and keeps those of a deleted level from a new one with its name. To be called after
    /// each change of the catalogue.
    /// </summary>
    /// <returns>Whether the progress has changed.</returns>
    public bool FollowCatalogue(GameProgress progress)
    {
        var current = ListRecords();
        var renamed = FindRenamed(current, progress);
        known = current;

        // All histories are taken before any is put back, because a level's new name may be the old name of another.
        var movedHistories = renamed.ConvertAll(names => progress.Of(names.Old.Campaign).Take(names.Old.Level));
        foreach (var (names, history) in renamed.Zip(movedHistories)) progress.Of(names.New.Campaign).Put(names.New.Level, history);
        var hasChanged = renamed.Count > 0;

        var levels = current.FindAll(entry => entry.Record is Level);
        var namesOfNewLevels = levels.FindAll(entry => IsNew(entry, progress)).ConvertAll(entry => entry.Name);
        catalogue.Made.Clear();
        catalogue.Installed.Clear();
        foreach (var name in namesOfNewLevels)
        {
            var historyOfEarlierLevel = progress.Of(name.Campaign).Take(name.Level);
            if (!historyOfEarlierLevel.IsEmpty) hasChanged = true;
        }

        var levelsByReplayFolder = levels.Select(entry => entry.Name).ToLookup(ReplayFolderOf);
        MoveReplays(renamed.FindAll(names => HasOwnReplays(names.Old) && HasOwnReplays(names.New)));
        foreach (var name in namesOfNewLevels.Where(HasOwnReplays)) ReplayFiles.PrepareFolder(ReplayFolderOf(name));
        return hasChanged;

        // Two levels can share a folder for their replays: "C" in the campaign "A_B", and "B_C" in "A".
        bool HasOwnReplays(Name name) => levelsByReplayFolder[ReplayFolderOf(name)].All(other => other == name);
    }

    /// <summary>Compares the catalogue with the last one, and returns the levels that have got another name.</summary>
    private List<(Name Old, Name New)> FindRenamed(List<Known> current, GameProgress progress)
    {
        var knownByRecord = known.ToLookup(entry => entry.Record);
        var knownByFolder = known.ToLookup(entry => entry.Folder);
        var currentRecords = current.Select(entry => entry.Record).ToHashSet();
        var newNames = new Dictionary<Name, Name>();
        foreach (var entry in current)
        {
            // A renamed level keeps its record. If all files were read again, there are new records, but the folders are the same.
            var earlier = knownByRecord[entry.Record].FirstOrDefault()
                ?? knownByFolder[entry.Folder].FirstOrDefault(other => !currentRecords.Contains(other.Record));
            if (earlier is null || earlier.Name == entry.Name) continue;
            if (entry.Record is Level)
            {
                newNames[earlier.Name] = entry.Name;
                continue;
            }

            // When a campaign is renamed, levels that can't be read now, or are gone, keep their progress too: they may come back.
            foreach (var level in progress.Of(earlier.Name.Campaign).Levels)
                newNames.TryAdd(earlier.Name with { Level = level }, entry.Name with { Level = level });
        }

        return [.. newNames.Select(names => (names.Key, names.Value))];
    }

    /// <summary>Whether the game has just made the level, or another workshop item has brought it. An update keeps the history.</summary>
    private bool IsNew(Known entry, GameProgress progress) => catalogue.Made.Contains(entry.Folder)
        || (catalogue.Installed.Contains(Path.GetFullPath(entry.Folder))
            && progress.Of(entry.Name.Campaign).Find(entry.Name.Level)?.WorkshopId != entry.Item);

    /// <summary>Moves the replays in such an order that a level's old name is free before another level takes it.</summary>
    private static void MoveReplays(List<(Name Old, Name New)> renamed)
    {
        while (renamed.Count > 0)
        {
            var next = renamed.FindIndex(names => !renamed.Exists(other => other.Old == names.New));

            // If levels have swapped their names, none of them is free. Then the first one begins.
            if (next < 0) next = 0;
            ReplayFiles.Move(ReplayFolderOf(renamed[next].Old), ReplayFolderOf(renamed[next].New));
            renamed.RemoveAt(next);
        }
    }

    private static string ReplayFolderOf(Name name) => RecordReplaySystem.GetFolderFor(name.Campaign, name.Level);

    /// <summary>The levels, and after them the campaigns. Leaves out the built-in ones, because they are never renamed.</summary>
    private List<Known> ListRecords()
    {
        var campaigns = catalogue.Campaings.Where(campaign => campaign.Writable).ToList();
        var records = new List<Known>();
        foreach (var campaign in campaigns)
        {
            foreach (var entry in campaign.AllLevels)
            {
                var level = entry.Level!;
                records.Add(new Known(level, level.Path!, new Name(campaign.Name!, level.Name!), campaign.ItemOf(level)));
            }
        }

        foreach (var campaign in campaigns.Where(campaign => !campaign.IsMisc))
            records.Add(new Known(campaign, campaign.Path!, new Name(campaign.Name!, Level: ""), campaign.WorkshopId));
        return records;
    }

    /// <param name="Record">A level or a campaign.</param>
    private sealed record Known(object Record, string Folder, Name Name, long Item);

    private readonly record struct Name(string Campaign, string Level);
}
