using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>
/// Sees to it that each level has its own past. Times, unlocks and replays are kept under names, and names change hands: a level that
/// goes by another name takes its past along, and one that wasn't there begins without any, however it came.
/// </summary>
internal sealed class LevelPasts
{
    private readonly LevelManager catalogue;
    private List<Known> known;
    private List<string> unread;

    public LevelPasts(LevelManager catalogue)
    {
        this.catalogue = catalogue;
        known = Look();
        unread = catalogue.Unread;
    }

    /// <summary>Called after each change of the catalogue.</summary>
    /// <returns>Whether the progress has changed.</returns>
    public bool Follow(GameProgress progress)
    {
        var now = Look();
        var moved = new List<(Name From, Name To)>();
        var begun = new List<Name>();
        var before = known.ToLookup(entry => entry.Folder);
        var records = known.ToLookup(entry => entry.Level);
        var still = now.Select(entry => entry.Level).ToHashSet();
        foreach (var entry in now)
        {
            // Records outlive a renaming, and folders outlive a new reading of all files.
            var earlier = records[entry.Level].FirstOrDefault()
                ?? before[entry.Folder].FirstOrDefault(other => !still.Contains(other.Level));

            var isNew = earlier is null ? !WasUnread(entry.Folder) : earlier.Item != entry.Item && entry.Item != -1;
            if (isNew) begun.Add(entry.Name);
            else if (earlier != null && earlier.Name != entry.Name) moved.Add((earlier.Name, entry.Name));
        }

        known = now;
        unread = catalogue.Unread;
        if (moved.Count + begun.Count == 0) return false;

        var pasts = moved.ConvertAll(move => progress.Of(move.From.Campaign).Take(move.From.Level));
        var hasChanged = pasts.Count > 0;
        foreach (var name in begun) hasChanged |= !progress.Of(name.Campaign).Take(name.Level).IsEmpty;
        foreach (var ((_, to), past) in moved.Zip(pasts)) progress.Of(to.Campaign).Put(to.Level, past);

        var users = now.Select(entry => entry.Name).ToLookup(FolderOf);
        MoveReplays(moved.FindAll(move => HasOwnReplays(move.From)));
        foreach (var name in begun.Where(HasOwnReplays)) ReplayFiles.Begin(FolderOf(name));
        return hasChanged;

        // The level "C" of "A_B" has the same folder as "B_C" of "A".
        bool HasOwnReplays(Name name) => users[FolderOf(name)].All(other => other == name);
    }

    /// <summary>What lay there and could not be read, alone or with its campaign, is no new level when it is mended.</summary>
    private bool WasUnread(string folder) =>
        unread.Exists(other => folder == other || folder.StartsWith(other + "/", StringComparison.Ordinal));

    /// <summary>A name that one level takes from another must first be free.</summary>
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

    /// <summary>Without the game's own levels: they are never new, though an update may take their files away for a moment.</summary>
    private List<Known> Look() =>
    [
        .. from campaign in catalogue.Campaings
        where campaign.Writable
        from entry in campaign.AllLevels
        let level = entry.Level!
        let item = campaign.IsMisc ? level.WorkshopId : campaign.WorkshopId
        select new Known(level, level.Path!, item, new Name(campaign.Name!, level.Name!)),
    ];

    /// <param name="Item">Of the workshop: an update has the same, another level in the same folder has not.</param>
    private sealed record Known(Level Level, string Folder, long Item, Name Name);

    private readonly record struct Name(string Campaign, string Level);
}
