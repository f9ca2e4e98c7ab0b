using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Opens and merges the replays that a player chose. If one is faulty, throws an ArgumentException that says why.</summary>
public static class ReplayFiles
{
    public const string Extension = ".rpl";
    public const string Latest = "latest.rpl";
    public const string PersonalBest = "personal_best.rpl";

    /// <summary>The game never writes this file by itself: players give this name to the replay that they want to beat.</summary>
    public const string Ghost = "ghost.rpl";
    public const string Merged = "merged.rpl";

    private const string Corrupted = "Your file needs to be migrated to newer version or is corrupted.";

    /// <summary>Reads a replay. Throws unless it has at least one sample, and a ball to show.</summary>
    public static ReplayFile Load(string? path)
    {
        if (string.IsNullOrEmpty(path)) throw new ArgumentException("Missing replay file.");

        var replay = Decode(ReadBytes(path));
        if (replay.Snapshots.Count == 0) throw new ArgumentException("Replay file is empty.");
        if (ReplaySystem.PlayersOf(replay).Count == 0) throw new ArgumentException(Corrupted);
        return replay;
    }

    /// <summary>Merges the balls of all replays into one new file beside the first replay, and returns its path.</summary>
    public static string Merge(IReadOnlyList<string> paths)
    {
        var replays = paths.Select(Load).ToList();
        var levels = paths.Zip(replays, LevelOf).Distinct();
        if (levels.Count() > 1) throw new ArgumentException("Only replays of the same level can be merged.");

        var merged = ReplaySeriliazer.Merge(replays);
        var path = Path.Combine(Path.GetDirectoryName(Path.GetFullPath(paths[0]))!, Merged);
        SafeFile.Write(path, ReplaySeriliazer.Write(merged));
        return path;
    }

    /// <summary>
    /// The names that a replay's campaign and level have today. When a level is renamed, its replays move along, but they still contain the
    /// old name.
    /// </summary>
    public static (string? Campaign, string? Level) LevelOf(string path, ReplayFile replay)
    {
        var storedNames = (replay.Campaign, replay.Level);
        var folder = Path.GetDirectoryName(Path.GetFullPath(path));

        // There may be several: the level "C" of the campaign "A_B" has the same folder as the level "B_C" of the campaign "A".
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
    /// Prepares the folder of a new level, which may hold replays of an earlier level with the same name. Those that players named
    /// themselves stay, but the ghost gets another name, so that nobody races against it.
    /// </summary>
    public static void PrepareFolder(string folder) => RunAndLogErrors(folder, () =>
    {
        if (!Directory.Exists(folder)) return;
        File.Delete(Path.Combine(folder, Latest));
        File.Delete(Path.Combine(folder, PersonalBest));
        var ghost = Path.Combine(folder, Ghost);
        if (File.Exists(ghost)) File.Move(ghost, Utils.AlternativeFileName(ghost));
    });

    /// <summary>Moves the replays of a level that was renamed.</summary>
    public static void Move(string folder, string to) => RunAndLogErrors(folder, () =>
    {
        // If the file system ignores letter case, a folder exists under both names, but only one of them is listed.
        var isTaken = Directory.Exists(to)
            && (!folder.InvariantIgnore(to) || Directory.GetDirectories(Path.GetDirectoryName(to)!).Contains(to));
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

    /// <summary>Only logs errors: a replay that can't be moved must not keep a level from loading.</summary>
    private static void RunAndLogErrors(string folder, Action action)
    {
        try
        {
            action();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"The replays in [{folder}] stay where they are. {error.Message}");
        }
    }

    /// <summary>Returns no bytes if the file is too large.</summary>
    private static byte[] ReadBytes(string path)
    {
        const int largest = ReplaySeriliazer.MaxHeaderBytes + ReplaySeriliazer.MaxPayloadBytes;
        try
        {
            // Pipes and devices have no length, and reading them may never end.
            var file = (FileInfo?)File.ResolveLinkTarget(path, returnFinalTarget: true) ?? new FileInfo(path);
            return file.Length is > 0 and <= largest ? File.ReadAllBytes(file.FullName) : [];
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
