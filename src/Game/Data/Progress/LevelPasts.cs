using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>
/// Makes sure that each level has its own past: its times, unlocks and replays. These are stored by the level's name, and names change
/// hands. A renamed level or campaign takes its past along. A level that the game makes or installs begins without one, even if another
/// level had its name before; only an update keeps the past. Files that merely turn up get whatever is stored for their name.
/// </summary>
internal sealed class LevelPasts
{
    private readonly LevelManager catalogue;
    private List<Known> known;

    public LevelPasts(LevelManager catalogue)
    {
        this.catalogue = catalogue;
        known = Look();
    }

    /// <summary>Called after each change of the catalogue.</summary>
    /// <returns>Whether the progress has changed.</returns>
    public bool Follow(GameProgress progress)
    {
        var now = Look();
        var moved = Renamed(now, progress);
        known = now;

        var pasts = moved.ConvertAll(move => progress.Of(move.From.Campaign).Take(move.From.Level));
        foreach (var ((_, to), past) in moved.Zip(pasts)) progress.Of(to.Campaign).Put(to.Level, past);

        var levels = now.FindAll(entry => entry.Record is Level);
        var begun = levels.FindAll(entry => IsNew(entry, progress)).ConvertAll(entry => entry.Name);
        catalogue.Made.Clear();
        catalogue.Installed.Clear();
        var hasChanged = moved.Count > 0;
        foreach (var name in begun) hasChanged |= !progress.Of(name.Campaign).Take(name.Level).IsEmpty;

        var users = levels.Select(entry => entry.Name).ToLookup(FolderOf);
        MoveReplays(moved.FindAll(move => HasOwnReplays(move.From) && HasOwnReplays(move.To)));
        foreach (var name in begun.Where(HasOwnReplays)) ReplayFiles.PrepareFolder(FolderOf(name));
        return hasChanged;

        // Two levels can share a folder for their replays: "C" in the campaign "A_B", and "B_C" in "A".
        bool HasOwnReplays(Name name) => users[FolderOf(name)].All(other => other == name);
    }

    private List<(Name From, Name To)> Renamed(List<Known> now, GameProgress progress)
    {
        var records = known.ToLookup(entry => entry.Record);
        var folders = known.ToLookup(entry => entry.Folder);
        var still = now.Select(entry => entry.Record).ToHashSet();
        var moved = new Dictionary<Name, Name>();
        foreach (var entry in now)
        {
            // A renamed level keeps its record. If all files were read again, there are new records, but the folders are the same.
            var earlier = records[entry.Record].FirstOrDefault()
                ?? folders[entry.Folder].FirstOrDefault(other => !still.Contains(other.Record));
            if (earlier is null || earlier.Name == entry.Name) continue;
            if (entry.Record is Level)
            {
                moved[earlier.Name] = entry.Name;
                continue;
            }

            // When a campaign is renamed, levels that can't be read now, or are gone, keep their progress too: they may come back.
            foreach (var level in progress.Of(earlier.Name.Campaign).Levels)
                moved.TryAdd(earlier.Name with { Level = level }, entry.Name with { Level = level });
        }

        return [.. moved.Select(move => (move.Key, move.Value))];
    }

    /// <summary>Whether the game has just made the level, or another workshop item has brought it. An update keeps the past.</summary>
    private bool IsNew(Known entry, GameProgress progress) => catalogue.Made.Contains(entry.Folder)
        || (catalogue.Installed.Contains(Path.GetFullPath(entry.Folder))
            && progress.Of(entry.Name.Campaign).Find(entry.Name.Level)?.WorkshopId != entry.Item);

    /// <summary>Moves the replays in such an order that a level's old name is free before another level takes it.</summary>
    private static void MoveReplays(List<(Name From, Name To)> moved)
    {
        while (moved.Count > 0)
        {
            var next = Math.Max(moved.FindIndex(move => !moved.Exists(other => other.From == move.To)), 0);
            ReplayFiles.Move(FolderOf(moved[next].From), FolderOf(moved[next].To));
            moved.RemoveAt(next);
        }
    }

    private static string FolderOf(Name name) => RecordReplaySystem.GetFolderFor(name.Campaign, name.Level);

    /// <summary>The levels, and after them the campaigns. Leaves out the built-in ones, because they are never renamed.</summary>
    private List<Known> Look()
    {
        var campaigns = catalogue.Campaings.Where(campaign => campaign.Writable).ToList();
        return
        [
            .. from campaign in campaigns
            from entry in campaign.AllLevels
            let level = entry.Level!
            select new Known(level, level.Path!, new Name(campaign.Name!, level.Name!), campaign.ItemOf(level)),
            .. from campaign in campaigns
            where !campaign.IsMisc
            select new Known(campaign, campaign.Path!, new Name(campaign.Name!, ""), campaign.WorkshopId),
        ];
    }

    /// <param name="Record">A level or a campaign.</param>
    private sealed record Known(object Record, string Folder, Name Name, long Item);

    private readonly record struct Name(string Campaign, string Level);
}
