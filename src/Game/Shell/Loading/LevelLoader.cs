using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Shell;

/// <summary>Loads scenes behind the loading screen, and holds the settings of the level that the next scene opens.</summary>
public sealed class LevelLoader : Singleton<LevelLoader>
{
    public const string MenuScene = "Menu";
    public const string BuilderScene = "Builder";
    public const string ScriptingScene = "Visual Scripting Editor";
    private const string LevelScene = "Level";

    /// <summary>In seconds of game time.</summary>
    private const float AutoUnlockDelay = 0.01f;

    /// <summary>Whether the loading screen is visible from the start of the game.</summary>
    public bool startAnimating;

    private SceneLoad? sceneAsync;
    private bool autoUnlock;

    /// <summary>Loads the requested scene. Called when the loading screen is fully visible.</summary>
    private Action loadScene = Nothing;
    private GameplaySettings? gameplaySettings;

    /// <summary>Levels that can run behind the menu, except for those that were already tried.</summary>
    private Queue<GameplaySettings> backdrops = [];

    public event Action OnAnimationStart = Nothing;
    public event Action OnAnimationEnd = Nothing;

    public LoadingAnimation Animation { get; private set; } = null!;

    /// <summary>
    /// Loads a level. For arguments that are null, the current settings are used. A current replay or start position is only used if the
    /// level stays the same.
    /// </summary>
    public static void Load(
        Campaign? campaign = null, Level? level = null, Player[]? players = null,
        ReplaySettings? replaySettings = null, Vector3? startPosition = null)
    {
        var current = Instance.gameplaySettings;
        var isSameLevel = level == null || level == LevelSession.Settings.Level;
        var currentOfSameLevel = isSameLevel ? current : null;
        Instance.LoadLevelAndPreselectGhost(new GameplaySettings(
            campaign ?? LevelSession.Settings.Campaign!,
            level ?? LevelSession.Settings.Level!,
            players ?? current!.Players,
            replaySettings ?? currentOfSameLevel?.ReplaySettings,
            startPosition ?? currentOfSameLevel?.StartPosition));
    }

    /// <summary>Settings of the level that the next scene opens. Callers that may run without a level must check for null.</summary>
    public GameplaySettings GetGameplaySettings() => gameplaySettings!;

    /// <summary>
    /// Opens the main menu with a menu level behind it. Prefers the player's own menu levels to the built-in ones, and skips levels that
    /// have frozen the game.
    /// </summary>
    public void LoadMenu()
    {
        var menuLevels = Context.Instance.GameProgressManager.Managers.Values
            .SelectMany(manager => manager.Campaign.AllLevels, (manager, entry) => (manager.Campaign, entry.Level))
            .Where(entry => entry.Level is { IsMenu: true });
        var candidates = menuLevels
            .OrderByDescending(entry => entry.Level!.Writable)
            .Select(entry => new GameplaySettings(entry.Campaign, entry.Level!, [Player.Defaults[0]]));
        backdrops = new Queue<GameplaySettings>(StuckBackdrops.ExcludeAndRemember([.. candidates]));
        LoadMenuWithNextBackdrop();
    }

    /// <summary>Opens the menu with the next untried level behind it, or without a level if all have been tried.</summary>
    public void LoadMenuWithNextBackdrop()
    {
        if (backdrops.TryDequeue(out var next))
        {
            LoadMenu(next);
            return;
        }

        gameplaySettings = null;
        LoadScene(MenuScene);
    }

    public void LoadMenu(GameplaySettings settings)
    {
        SetNextLevel(settings);
        LoadScene(MenuScene);
    }

    public void LoadLevel(GameplaySettings settings)
    {
        SetNextLevel(settings);
        LoadScene(LevelScene, settings.Level.Name);
    }

    /// <summary>
    /// Loads a level. If the player last chose to race against a ghost, adds the ghost that was saved for this level. Settings that already
    /// contain a ghost or a replay stay unchanged.
    /// </summary>
    public void LoadLevelAndPreselectGhost(GameplaySettings settings)
    {
        var campaign = settings.Campaign;
        var level = settings.Level;
        var isPlainRace = settings.ReplaySettings.Type == ReplaySettingsType.None;
        if (isPlainRace && Context.Settings.PreselectGhost && HasGhost(campaign, level))
        {
            var ghost = new ReplaySettings(ReplaySettingsType.Ghost, ReplayFiles.Ghost);
            settings = new GameplaySettings(campaign, level, settings.Players, ghost, settings.StartPosition);
        }

        LoadLevel(settings);
    }

    private static bool HasGhost(Campaign campaign, Level level) =>
        File.Exists(Path.Combine(RecordReplaySystem.GetFolderFor(campaign, level), ReplayFiles.Ghost));

    /// <summary>Opens a level in the editor. If the settings are null, opens the last level.</summary>
    public void LoadBuilder(GameplaySettings? settings)
    {
        settings ??= gameplaySettings;
        if (settings != null) SetNextLevel(settings);
        LoadEditor();
    }

    public void LoadEditor() => LoadScene(BuilderScene);

    public void LoadVisualScripting(string directoryPath, string? scriptName)
    {
        GraphEditor.GraphEditorContext = new GraphEditorContext(directoryPath, scriptName);
        load("Scripting", ScriptingScene, sceneAsyncAllowSceneActivation: true, autoUnlock: true);
    }

    /// <summary>Reloads the current scene with the same settings.</summary>
    public void ReloadScene()
    {
        var scene = SceneManager.Active.Name;
        LoadScene(scene, scene == LevelScene ? LevelSession.Settings.Level?.Name : null);
    }

    /// <summary>Loads a scene. The scene has to hide the loading screen when it is ready.</summary>
    /// <param name="shownName">The name on the loading screen. If null, the scene's name is shown.</param>
    private void LoadScene(string sceneName, string? shownName = null) =>
        load(shownName ?? sceneName, sceneName, sceneAsyncAllowSceneActivation: true, autoUnlock: false);

    /// <summary>Loads a scene as soon as the loading screen is fully visible. If called again before that, the last call counts.</summary>
    /// <param name="info">The name on the loading screen.</param>
    /// <param name="sceneAsyncAllowSceneActivation">If false, the scene is loaded, but doesn't become active.</param>
    /// <param name="autoUnlock">Whether to hide the loading screen when the scene is loaded. Otherwise the scene has to do that.</param>
    public void load(string info, string sceneName, bool sceneAsyncAllowSceneActivation, bool autoUnlock)
    {
        // Check this before the loading screen appears, since nothing would hide it again after the exception.
        if (!SceneManager.Exists(sceneName)) throw new ArgumentException($"Scene [{sceneName}] does not exist.", nameof(sceneName));
        Animation.UpdateInfo("Loading " + info);
        loadScene = () =>
        {
            this.autoUnlock = autoUnlock;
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

    /// <summary>Hides the loading screen for scenes that were loaded with autoUnlock.</summary>
    protected override void Update()
    {
        if (sceneAsync is not { IsDone: true } || !autoUnlock) return;
        sceneAsync = null;
        EndLoadingTransition(AutoUnlockDelay);
    }

    /// <summary>Sets the level that the next scene opens.</summary>
    private void SetNextLevel(GameplaySettings settings)
    {
        gameplaySettings = settings;
        LevelSession.Settings.Campaign = settings.Campaign;
        LevelSession.Settings.Level = settings.Level;
    }

    /// <summary>Loads the requested scene once. Does nothing if the loading screen appears without a new request.</summary>
    private void RunPendingLoad()
    {
        var request = loadScene;
        loadScene = Nothing;
        request();
    }

    private static void Nothing() { }
}
