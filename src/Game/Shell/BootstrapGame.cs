using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Brings the game from its start to its first scene.</summary>
public sealed class BootstrapGame : Component
{
    internal const string FirstCampaign = "Colors";

    /// <summary>Opens what the player sees first. Also called after a reset, so that the run goes on like a first one.</summary>
    public static void FirstLoad()
    {
        var options = StartOptions.Current;

        // What was chosen on the command line is opened only once.
        StartOptions.Current = options with { Scene = null, Level = null, Replay = null, SkipsInputChoice = options.Level != null };
        if (options is { Scene: BuilderScene.Name, Level: { } edited }) LoadChosenLevel(edited, Edit);
        else if (options.Scene is { } scene) LoadChosenScene(scene);
        else if (options.Replay is { } replay) LoadReplay(replay);
        else if (options.Level is { } level) LoadChosenLevel(level, LevelLoader.Instance.LoadLevel);
        else LoadMenuOrFirstLevel(Context.Instance.GameProgressManager);
    }

    protected override void Awake()
    {
        GameSetup.WhenLoaded(static setup => setup.OnGameSetup += FirstLoad);

        // Comes last, since it throws if another program has locked the preferences file. The first step of loading then tells the player.
        var scale = FilePreferences.Instance.GetFloat("CanvasScale", AppSetttings.GetDefaultCanvasScale());
        LevelLoader.Instance.GetComponent<OverlayCanvasScaler>()!.CanvasScale = CanvasScaleSettings.ScaleOf(scale);
    }

    protected override void Start() => LevelLoader.Instance.load("setup", DependenciesScene.Name, true, false);

    /// <summary>A player's first run begins in a level, all others in the menu.</summary>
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
            var missing = new DirectoryNotFoundException("The levels that come with the game are missing. Please reinstall the game.");
            SceneManager.Find<GameSetup>()!.Fail("Looking for a First Level", missing);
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
        else RefuseToStart($"There is no scene [{name}].");
    }

    /// <summary>
    /// Opens the level that was chosen on the command line. If there is none of that name, the program ends with a message.
    /// </summary>
    /// <param name="path">"CAMPAIGN/LEVEL", as it is typed on a command line.</param>
    private static void LoadChosenLevel(string path, Action<GameplaySettings> open)
    {
        var catalogue = Context.Instance.LevelManager;
        var names = path.Split('/');
        var campaign = catalogue.GetCampaign(names[0]);
        if (catalogue.GetCampaignLevel(campaign, names[1]) is { } level)
        {
            open(SettingsFor(campaign!, level));
            return;
        }

        var validNames = campaign?.AllLevels.Select(entry => entry.Name) ?? catalogue.Campaings.Select(other => other.Name);
        RefuseToStart($"There is no level [{path}]. Choose from: {string.Join(", ", validNames)}.");
    }

    private static void Edit(GameplaySettings settings)
    {
        if (settings.Level.Writable) LevelLoader.Instance.LoadBuilder(settings);
        else RefuseToStart("The game's own levels open in the editor only if ROLLENDRA_ASSETS names the folder in which they lie.");
    }

    /// <summary>Shows a replay in its level. If that isn't possible, the program ends with a message.</summary>
    private static void LoadReplay(string path)
    {
        try
        {
            var replay = ReplayFiles.Load(path);
            var catalogue = Context.Instance.LevelManager;
            var (campaignName, levelName) = ReplayFiles.LevelOf(path, replay);
            var campaign = catalogue.GetCampaign(campaignName);
            if (catalogue.GetCampaignLevel(campaign, levelName)?.Level is not { LevelType: LevelType.Race } level)
                throw new ArgumentException($"There is no race [{replay.Campaign}/{replay.Level}].");

            var request = new ReplaySettings(ReplaySettingsType.Replay, Path.GetFullPath(path));
            LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign!, level, Context.Settings.RacePlayers, request));
        }
        catch (ArgumentException error)
        {
            RefuseToStart($"The replay [{path}] can't be shown. {error.Message}");
        }
    }

    private static void RefuseToStart(string reason)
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
