using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Loads, merges and moves replay files. Throws an ArgumentException with a message for the player if a file is invalid.</summary>
public static class ReplayFiles
{
    public const string Extension = ".rpl";
    public const string Latest = "latest.rpl";
    public const string PersonalBest = "personal_best.rpl";

    /// <summary>The game never writes this file. Players can use this name for the replay that they want to race against.</summary>
    public const string Ghost = "ghost.rpl";
    public const string Merged = "merged.rpl";

    private const string Corrupted = "Your file needs to be migrated to newer version or is corrupted.";

    /// <summary>Loads a replay. Throws if it contains no snapshots or no valid players.</summary>
    public static ReplayFile Load(string? path)
    {
        if (string.IsNullOrEmpty(path)) throw new ArgumentException("Missing replay file.");

        var replay = Decode(ReadBytes(path));
        if (replay.Snapshots.Count == 0) throw new ArgumentException("Replay file is empty.");
        if (ReplaySystem.PlayersOf(replay).Count == 0) throw new ArgumentException(Corrupted);
        return replay;
    }

    /// <summary>Merges several replays into a new file in the folder of the first replay. Returns the path of the new file.</summary>
    public static string Merge(IReadOnlyList<string> paths)
    {
        var replays = paths.Select(Load).ToList();
        var levels = paths.Zip(replays, LevelOf).Distinct();
        if (levels.Count() > 1) throw new ArgumentException("Only replays of the same level can be merged.");

        var mergedReplay = ReplaySeriliazer.Merge(replays);
        var folder = Path.GetDirectoryName(Path.GetFullPath(paths[0]))!;
        var path = Path.Combine(folder, Merged);
        SafeFile.Write(path, ReplaySeriliazer.Write(mergedReplay));
        return path;
    }

    /// <summary>
    /// Returns the current names of a replay's campaign and level. When a level is renamed, its replays are moved to a new folder, but they
    /// still contain the old name.
    /// </summary>
    public static (string? Campaign, string? Level) LevelOf(string path, ReplayFile replay)
    {
        var storedNames = (replay.Campaign, replay.Level);
        var folder = Path.GetDirectoryName(Path.GetFullPath(path));

        // Several levels may share a folder. For example, "A_B_C" belongs to the level "C" in "A_B" and to the level "B_C" in "A".
        var levelsWithFolder = new List<(string? Campaign, string? Level)>();
        foreach (var campaign in Context.Instance?.LevelManager.Campaings ?? [])
        {
            foreach (var entry in campaign.AllLevels)
            {
                var levelFolder = RecordReplaySystem.GetFolderFor(campaign.Name!, entry.Name!);
                if (levelFolder == folder) levelsWithFolder.Add((campaign.Name, entry.Name));
            }
        }

        return levelsWithFolder.Contains(storedNames) ? storedNames : levelsWithFolder.FirstOrDefault(storedNames);
    }

    /// <summary>
    /// Prepares the folder for a new level. It may contain replays of an earlier level with the same name. Deletes the automatically saved
    /// ones, and renames the ghost so that it isn't used for the new level.
    /// </summary>
    public static void PrepareFolder(string folder) => TryChangeFolder(folder, () =>
    {
        if (!Directory.Exists(folder)) return;
        File.Delete(Path.Combine(folder, Latest));
        File.Delete(Path.Combine(folder, PersonalBest));
        var ghost = Path.Combine(folder, Ghost);
        if (File.Exists(ghost)) File.Move(ghost, Utils.AlternativeFileName(ghost));
    });

    /// <summary>Moves the replays of a renamed level to the folder for its new name.</summary>
    public static void Move(string folder, string to) => TryChangeFolder(folder, () =>
    {
        // If only the letter case changes, Exists() also finds the old folder on some file systems. Its parent lists the exact name.
        var differsOnlyInCase = folder.Equals(to, StringComparison.InvariantCultureIgnoreCase);
        var isTaken = Directory.Exists(to)
            && (!differsOnlyInCase || Directory.GetDirectories(Path.GetDirectoryName(to)!).Contains(to));
        if (isTaken) PrepareFolder(to);
        if (!Directory.Exists(folder)) return;

        if (isTaken)
        {
            foreach (var file in Directory.GetFiles(folder))
                File.Move(file, Utils.AlternativeFileName(Path.Combine(to, Path.GetFileName(file))));
            Directory.Delete(folder);
        }
        else
        {
            Directory.Move(folder, to);
        }
    });

    /// <summary>Changes files in a replay folder. Only logs file errors, because they must not keep a level from loading.</summary>
    private static void TryChangeFolder(string folder, Action change)
    {
        try
        {
            change();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"The replays in [{folder}] stay where they are. {error.Message}");
        }
    }

    /// <summary>Reads a file. Returns an empty array if it is too large.</summary>
    private static byte[] ReadBytes(string path)
    {
        const int maxBytes = ReplaySeriliazer.MaxHeaderBytes + ReplaySeriliazer.MaxPayloadBytes;
        try
        {
            // Pipes and devices have a length of 0. Don't read them, because this might never end.
            var file = (FileInfo?)File.ResolveLinkTarget(path, returnFinalTarget: true) ?? new FileInfo(path);
            return file.Length is > 0 and <= maxBytes ? File.ReadAllBytes(file.FullName) : [];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException)
        {
            throw new ArgumentException($"Could not read file. [{error.Message}]", error);
        }
    }

    private static ReplayFile Decode(byte[] bytes)
    {
        try
        {
            return ReplaySeriliazer.Read(bytes);
        }
        catch (Exception error)
        {
            throw new ArgumentException(Corrupted, error);
        }
    }
}
