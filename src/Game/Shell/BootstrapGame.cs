using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Opens the game's first scene once everything is loaded.</summary>
public sealed class BootstrapGame : Component
{
    internal const string FirstCampaign = "Colors";

    /// <summary>Opens the scene from the command line, or else the menu or the first level. Also called after a data reset.</summary>
    public static void FirstLoad()
    {
        var options = StartOptions.Current;

        // Clear the options, so that they don't apply again after a data reset. A level from the command line starts at once, without
        // asking the players for their input devices.
        StartOptions.Current = options with { Scene = null, Level = null, Replay = null, SkipsInputChoice = options.Level != null };
        if (options is { Scene: BuilderScene.Name, Level: { } editedLevel }) LoadChosenLevel(editedLevel, Edit);
        else if (options.Scene is { } scene) LoadChosenScene(scene);
        else if (options.Replay is { } replay) LoadReplay(replay);
        else if (options.Level is { } level) LoadChosenLevel(level, LevelLoader.Instance.LoadLevel);
        else LoadMenuOrFirstLevel(Context.Instance.GameProgressManager);
    }

    protected override void Awake()
    {
        GameSetup.WhenLoaded(static setup => setup.OnGameSetup += FirstLoad);

        // Keep this last, because it throws if another program has locked the preferences file. The player gets an error message later,
        // when the game fails to load its data.
        var scale = FilePreferences.Instance.GetFloat("CanvasScale", AppSetttings.GetDefaultCanvasScale());
        LevelLoader.Instance.GetComponent<OverlayCanvasScaler>()!.CanvasScale = CanvasScaleSettings.ScaleOf(scale);
    }

    protected override void Start() => LevelLoader.Instance.load("setup", DependenciesScene.Name, true, false);

    /// <summary>Opens the first level when the game runs for the first time, and the menu otherwise.</summary>
    private static void LoadMenuOrFirstLevel(GameProgressManager progress)
    {
        if (!progress.FirstRun)
        {
            LevelLoader.Instance.LoadMenu();
            return;
        }

        var campaigns = progress.Managers.Values.Select(manager => manager.Campaign);
        var playable = campaigns.Where(entry => entry.ChapterLevels.Count > 0).ToList();
        var campaign = playable.Find(entry => entry.Name == FirstCampaign) ?? playable.FirstOrDefault();
        if (campaign is null)
        {
            var error = new DirectoryNotFoundException("The levels that come with the game are missing. Please reinstall the game.");
            SceneManager.Find<GameSetup>()!.Fail("Looking for a First Level", error);
            return;
        }

        progress.FirstRun = false;
        progress.Save();
        LevelLoader.Instance.LoadLevel(SettingsFor(campaign, campaign.ChapterLevels[0]));
    }

    private static void LoadChosenScene(string name)
    {
        if (name == MenuScene.Name) LevelLoader.Instance.LoadMenu();
        else if (SceneManager.Exists(name)) LevelLoader.Instance.load(name, name, true, true);
        else QuitWithError($"There is no scene [{name}].");
    }

    /// <summary>Opens the level from the command line. If it doesn't exist, quits with an error that lists the valid names.</summary>
    /// <param name="path">"CAMPAIGN/LEVEL". StartOptions has checked that it has both parts.</param>
    private static void LoadChosenLevel(string path, Action<GameplaySettings> open)
    {
        var levelManager = Context.Instance.LevelManager;
        var names = path.Split('/');
        var campaign = levelManager.GetCampaign(names[0]);
        if (levelManager.GetCampaignLevel(campaign, names[1]) is { } level)
        {
            open(SettingsFor(campaign!, level));
            return;
        }

        var validNames = campaign?.AllLevels.Select(entry => entry.Name) ?? levelManager.Campaings.Select(other => other.Name);
        QuitWithError($"There is no level [{path}]. Choose from: {string.Join(", ", validNames)}.");
    }

    private static void Edit(GameplaySettings settings)
    {
        if (settings.Level.Writable) LevelLoader.Instance.LoadBuilder(settings);
        else QuitWithError("The game's own levels open in the editor only if ROLLENDRA_ASSETS names the folder in which they lie.");
    }

    /// <summary>Opens the replay's level and plays the replay. If the file or the level can't be loaded, quits with an error.</summary>
    private static void LoadReplay(string path)
    {
        try
        {
            var replay = ReplayFiles.Load(path);

            // The level may have been renamed since the race, so its present name can differ from the one in the replay.
            var (campaignName, levelName) = ReplayFiles.LevelOf(path, replay);
            var levelManager = Context.Instance.LevelManager;
            var campaign = levelManager.GetCampaign(campaignName);
            if (levelManager.GetCampaignLevel(campaign, levelName)?.Level is not { LevelType: LevelType.Race } level)
            {
                Refuse($"There is no race [{replay.Campaign}/{replay.Level}].");
                return;
            }

            var request = new ReplaySettings(ReplaySettingsType.Replay, Path.GetFullPath(path));
            LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign!, level, Context.Settings.RacePlayers, request));
        }
        catch (ArgumentException error)
        {
            Refuse(error.Message);
        }

        void Refuse(string reason) => QuitWithError($"The replay [{path}] can't be shown. {reason}");
    }

    private static void QuitWithError(string reason)
    {
        EngineLog.Error(reason);
        Application.Quit(1);
    }

    private static GameplaySettings SettingsFor(Campaign campaign, CampaignLevel entry)
    {
        var level = entry.Level!;
        var players = level.LevelType == LevelType.Arena ? Context.Settings.ArenaPlayers : Context.Settings.RacePlayers;
        return new GameplaySettings(campaign, level, players);
    }
}
