using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Records the race in a level, stores it in the level's replay folder, and plays the replays from there.</summary>
public sealed class RecordReplaySystem : Component
{
    private GameplayManager gameplayManager = null!;

    public RecordSystem Record { get; private set; } = null!;
    public ReplaySystem Replay { get; private set; } = null!;

    /// <summary>Where the replays of all levels lie.</summary>
    public static string RootFolder => Path.Combine(Context.UserRootPath, "Replays");

    public string FolderPath => GetFolderFor(gameplayManager.Settings.Campaign, gameplayManager.Settings.Level);

    public static string GetFolderFor(Campaign campaign, Level level) => GetFolderFor(campaign.Name!, level.Name!);

    internal static string GetFolderFor(string campaign, string level) => Path.Combine(RootFolder, $"{campaign}_{level}");

    protected override void Awake()
    {
        gameplayManager = GetComponent<GameplayManager>()!;
        Record = SceneObject.AddComponent<RecordSystem>();
        Replay = SceneObject.AddComponent<ReplaySystem>();
    }

    public void StartRecording() => Record.StartRecording([.. gameplayManager.Players]);

    /// <summary>Saves the replay as the latest and, after a personal best, also as the best.</summary>
    public void EndRecording()
    {
        Record.StopRecording();
        if (gameplayManager is RaceManager { SetsTime: true } race)
        {
            var isBestReplay = race.IsPersonalBest || !Exist(ReplayFiles.PersonalBest);
            if (isBestReplay) SaveQuietly(ReplayFiles.PersonalBest).Forget();
        }

        SaveQuietly(ReplayFiles.Latest).Forget();
    }

    /// <summary>Nobody asked for these files, so a failure is only logged.</summary>
    private async Task SaveQuietly(string fileName)
    {
        try
        {
            await SaveReplay(fileName, overwrite: true);
        }
        catch (Exception error)
        {
            EngineLog.Warning($"The replay [{fileName}] was not saved. {error.Message}");
        }
    }

    /// <summary>Writes what was recorded so far, in the background.</summary>
    /// <returns>The name that the file got; null if there was nothing to write.</returns>
    public async Task<string?> SaveReplay(string fileName, bool overwrite)
    {
        var folder = FolderPath;
        var path = Path.Combine(folder, Utils.CheckFileName(fileName));
        var file = MakeFile(Record.Replay);
        if (file.Snapshots.Count == 0) return null;

        return await Background.Write(() =>
        {
            Utils.EnsureDirectory(folder);
            if (!overwrite) path = Utils.AlternativeFileName(path);
            SafeFile.Write(path, ReplaySeriliazer.Write(file));
            return Path.GetFileName(path);
        });
    }

    /// <summary>The record of a replay, with the level and the time.</summary>
    private ReplayFile MakeFile(Replay replay)
    {
        var campaign = gameplayManager.Settings.Campaign;
        var level = gameplayManager.Settings.Level;
        return new ReplayFile
        {
            Version = Context.Version,
            Timestamp = DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            WorkshopId = campaign.ItemOf(level),
            Campaign = campaign.Name,
            Level = level.Name,
            EntityIds = replay.EntityIds,
            Snapshots = [.. replay.Snapshots],
        };
    }

    /// <summary>Returns the balls of the replay; an empty list if there is no such file.</summary>
    public List<GameEntity> StartReplay(string? fileName, bool isGhost) =>
        Read(fileName) is { } file ? Replay.StartReplay(file, isGhost) : [];

    /// <param name="fileName">In the level's folder, or a full path.</param>
    public ReplayFile? Read(string? fileName) => Exist(fileName) ? ReplayFiles.Load(Path.Combine(FolderPath, fileName!)) : null;

    public bool Exist(string? fileName) => fileName != null && File.Exists(Path.Combine(FolderPath, fileName));
}
