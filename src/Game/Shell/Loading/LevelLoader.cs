using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Shell;

/// <summary>Changes scenes behind the loading screen, and remembers what the next scene is to play.</summary>
public sealed class LevelLoader : Singleton<LevelLoader>
{
    public const string MenuScene = "Menu";
    public const string BuilderScene = "Builder";
    public const string ScriptingScene = "Visual Scripting Editor";
    private const string LevelScene = "Level";

    /// <summary>In seconds of game time.</summary>
    private const float AutoUnlockDelay = 0.01f;

    /// <summary>Whether the loading screen is there from the start, before anything else is seen.</summary>
    public bool startAnimating;

    private SceneLoad? sceneAsync;
    private bool autoUnlock;
    private Action loadScene = Nothing;
    private GameplaySettings? gameplaySettings;

    /// <summary>The levels that can run behind the menu and were not tried yet.</summary>
    private Queue<GameplaySettings> backdrops = [];

    public event Action OnAnimationStart = Nothing;
    public event Action OnAnimationEnd = Nothing;

    public LoadingAnimation Animation { get; private set; } = null!;

    /// <summary>
    /// Starts a level. Arguments that are null keep their present values, but a replay and a start position are only kept for the same
    /// level.
    /// </summary>
    public static void Load(
        Campaign? campaign = null, Level? level = null, Player[]? players = null,
        ReplaySettings? replaySettings = null, Vector3? startPosition = null)
    {
        var present = Instance.gameplaySettings;
        var isSameLevel = level == null || level == LevelSession.Settings.Level;
        var presentOfSameLevel = isSameLevel ? present : null;
        Instance.LoadLevelAndPreselectGhost(new GameplaySettings(
            campaign ?? LevelSession.Settings.Campaign!,
            level ?? LevelSession.Settings.Level!,
            players ?? present!.Players,
            replaySettings ?? presentOfSameLevel?.ReplaySettings,
            startPosition ?? presentOfSameLevel?.StartPosition));
    }

    /// <summary>What the next scene is to play; null before the first request.</summary>
    public GameplaySettings GetGameplaySettings() => gameplaySettings!;

    /// <summary>Opens the menu with a level behind it that was made for this. The user's own ones are tried first.</summary>
    public void LoadMenu()
    {
        var menuLevels = Context.Instance.GameProgressManager.Managers.Values
            .SelectMany(manager => manager.Campaign.AllLevels, (manager, entry) => (manager.Campaign, entry.Level))
            .Where(entry => entry.Level is { IsMenu: true });
        var candidates = menuLevels
            .OrderByDescending(entry => entry.Level!.Writable)
            .Select(entry => new GameplaySettings(entry.Campaign, entry.Level!, [Player.Defaults[0]]));
        backdrops = new Queue<GameplaySettings>(StuckBackdrops.LeaveOut([.. candidates]));
        LoadMenuWithNextBackdrop();
    }

    /// <summary>Opens the menu with the next untried level behind it, or without one if all have been tried.</summary>
    public void LoadMenuWithNextBackdrop()
    {
        if (backdrops.TryDequeue(out var next))
        {
            LoadMenu(next);
            return;
        }

        gameplaySettings = null;
        load(MenuScene, MenuScene, sceneAsyncAllowSceneActivation: true, unlock: false);
    }

    public void LoadMenu(GameplaySettings settings)
    {
        Remember(settings);
        load(MenuScene, MenuScene, sceneAsyncAllowSceneActivation: true, unlock: false);
    }

    public void LoadLevel(GameplaySettings settings)
    {
        Remember(settings);
        load(settings.Level.Name!, LevelScene, sceneAsyncAllowSceneActivation: true, unlock: false);
    }

    /// <summary>Races beside the level's ghost if there is one, unless a replay was chosen.</summary>
    public void LoadLevelAndPreselectGhost(GameplaySettings settings)
    {
        var campaign = settings.Campaign;
        var level = settings.Level;
        var hasNoReplay = settings.ReplaySettings.Type == ReplaySettingsType.None;
        if (hasNoReplay && Context.Settings.PreselectGhost && HasGhost(campaign, level))
        {
            var ghost = new ReplaySettings(ReplaySettingsType.Ghost, ReplayFiles.Ghost);
            settings = new GameplaySettings(campaign, level, settings.Players, ghost, settings.StartPosition);
        }

        LoadLevel(settings);
    }

    private static bool HasGhost(Campaign campaign, Level level) =>
        File.Exists(Path.Combine(RecordReplaySystem.GetFolderFor(campaign, level), ReplayFiles.Ghost));

    /// <summary>Opens the editor. If the settings are null, the level that was open last is edited.</summary>
    public void LoadBuilder(GameplaySettings? settings)
    {
        settings ??= gameplaySettings;
        if (settings != null) Remember(settings);
        LoadEditor();
    }

    public void LoadEditor() => load(BuilderScene, BuilderScene, sceneAsyncAllowSceneActivation: true, unlock: false);

    public void LoadVisualScripting(string directoryPath, string? scriptName)
    {
        GraphEditor.GraphEditorContext = new GraphEditorContext(directoryPath, scriptName);
        load("Scripting", ScriptingScene, sceneAsyncAllowSceneActivation: true, unlock: true);
    }

    /// <summary>Begins the scene anew with the same settings.</summary>
    public void ReloadScene()
    {
        var scene = SceneManager.Active.Name;
        var shownName = scene == LevelScene ? LevelSession.Settings.Level?.Name ?? scene : scene;
        load(shownName, scene, sceneAsyncAllowSceneActivation: true, unlock: false);
    }

    /// <summary>Every change of scenes goes through here. Of several calls before the loading screen is up, only the last counts.</summary>
    /// <param name="info">What the loading screen says is being loaded.</param>
    /// <param name="unlock">Hides the loading screen once the scene is loaded; otherwise the scene has to do that.</param>
    public void load(string info, string sceneName, bool sceneAsyncAllowSceneActivation, bool unlock)
    {
        // Checked before the loading screen comes up, since nothing would ever hide it again.
        if (!SceneManager.Exists(sceneName)) throw new ArgumentException($"Scene [{sceneName}] does not exist.", nameof(sceneName));
        Animation.UpdateInfo("Loading " + info);
        loadScene = () =>
        {
            autoUnlock = unlock;
            sceneAsync = SceneManager.LoadAsync(sceneName);
            sceneAsync.AllowChange = sceneAsyncAllowSceneActivation;
        };
        StartLoadingTransition(animate: true);
        if (Animation.IsShown) RunPendingLoad();
    }

    public void StartLoadingTransition(bool animate)
    {
        Animation.Show(animate);
        OnAnimationStart();
    }

    public void EndLoadingTransition(bool animate)
    {
        Animation.Hide(animate);
        OnAnimationEnd();
    }

    /// <param name="delay">In seconds of game time.</param>
    public void EndLoadingTransition(float delay) => After(Wait.Seconds(delay), () => EndLoadingTransition(animate: true));

    protected override void OnSingletonAwake()
    {
        Animation = GetComponent<LoadingAnimation>()!;
        Animation.OnShown += RunPendingLoad;
    }

    protected override void Start()
    {
        if (startAnimating) StartLoadingTransition(animate: false);
    }

    /// <summary>Hides the loading screen for a scene that doesn't do so itself.</summary>
    protected override void Update()
    {
        if (sceneAsync is not { IsDone: true } || !autoUnlock) return;
        sceneAsync = null;
        EndLoadingTransition(AutoUnlockDelay);
    }

    /// <summary>Sets what the next scene is to play.</summary>
    private void Remember(GameplaySettings settings)
    {
        gameplaySettings = settings;
        LevelSession.Settings.Campaign = settings.Campaign;
        LevelSession.Settings.Level = settings.Level;
    }

    /// <summary>Runs each request only once: the loading screen may also come up without a new one.</summary>
    private void RunPendingLoad()
    {
        var load = loadScene;
        loadScene = Nothing;
        load();
    }

    private static void Nothing() { }
}
