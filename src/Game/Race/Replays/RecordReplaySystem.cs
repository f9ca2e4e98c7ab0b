using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Records races, saves them in the level's replay folder, and plays the replays in this folder.</summary>
public sealed class RecordReplaySystem : Component
{
    private GameplayManager gameplayManager = null!;

    public RecordSystem Record { get; private set; } = null!;
    public ReplaySystem Replay { get; private set; } = null!;

    /// <summary>Folder that contains the replay folders of all levels.</summary>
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

    /// <summary>Saves the recording as the latest replay. After a personal best, also saves it as the best replay.</summary>
    public void EndRecording()
    {
        Record.StopRecording();
        if (gameplayManager is RaceManager { CountsForRecords: true } race)
        {
            var isBestReplay = race.IsPersonalBest || !Exist(ReplayFiles.PersonalBest);
            if (isBestReplay) SaveQuietly(ReplayFiles.PersonalBest).Forget();
        }

        SaveQuietly(ReplayFiles.Latest).Forget();
    }

    /// <summary>Saves a replay automatically. Errors are only logged, because the player didn't ask for the file.</summary>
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

    /// <summary>Saves the current recording in the background.</summary>
    /// <returns>The name of the written file, or null if the recording is empty.</returns>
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

    /// <summary>Creates the content of a replay file: the recording with information about the level and the current date.</summary>
    private ReplayFile MakeFile(Replay replay)
    {
        var campaign = gameplayManager.Settings.Campaign;
        var level = gameplayManager.Settings.Level;
        return new ReplayFile
        {
            Version = Context.Version,
            Timestamp = DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            WorkshopId = campaign.WorkshopIdOf(level),
            Campaign = campaign.Name,
            Level = level.Name,
            EntityIds = replay.EntityIds,
            Snapshots = [.. replay.Snapshots],
        };
    }

    /// <summary>Starts a replay and returns its balls, or an empty list if the file doesn't exist.</summary>
    public List<GameEntity> StartReplay(string? fileName, bool isGhost) =>
        Read(fileName) is { } file ? Replay.StartReplay(file, isGhost) : [];

    /// <param name="fileName">Name of a file in the level's replay folder, or a full path.</param>
    public ReplayFile? Read(string? fileName) => Exist(fileName) ? ReplayFiles.Load(Path.Combine(FolderPath, fileName!)) : null;

    public bool Exist(string? fileName) => fileName != null && File.Exists(Path.Combine(FolderPath, fileName));
}
