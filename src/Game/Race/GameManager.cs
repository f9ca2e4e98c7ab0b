using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>Root component of a level scene. Builds the level from its blocks, and starts the race, arena match or replay.</summary>
public sealed class GameManager : Component
{
    private const float LoadingScreenDelay = 0.1f;

    /// <summary>Templates, set by the scene.</summary>
    public string ballPrefab = "";
    public string raceManager = "";
    public string arenaManager = "";
    public string raceReplayManager = "";
    public string[] themes = [];

    private Action<Level>? levelLoaded;
    private double startTime;
    private bool announced;

    public static GameManager? Instance => SceneManager.FindByTag(Tags.GameManager)?.GetComponent<GameManager>();

    /// <summary>Whether the level has been built and started.</summary>
    public bool Loaded { get; private set; }
    public SceneObject? LevelRoot { get; private set; }
    public GameplayManager? GameplayManager { get; private set; }

    /// <summary>Random number generator for everything in the level, seeded so that the level plays the same every time.</summary>
    public SeededRandom Rng { get; private set; } = new(0);

    /// <summary>Errors that were logged while the level was built and played.</summary>
    public List<Log> Logs { get; private set; } = [];
    public GameplaySettings Settings { get; private set; } = null!;

    /// <summary>Game time at which the level started.</summary>
    public float StartTime => (float)startTime;

    public float Time => (float)(Clock.Time - startTime);

    public Level LevelData => LevelSession.Settings.Level!;

    /// <summary>Raised before the blocks of the level are built, but after its materials were loaded.</summary>
    public event Action? OnLevelOpened;

    /// <summary>Raised when the level has been loaded. A handler that is added after that is invoked immediately.</summary>
    public event Action<Level> OnLevelLoadedAutoTrigger
    {
        add
        {
            levelLoaded += value;
            if (announced) value(LevelData);
        }
        remove => levelLoaded -= value;
    }

    /// <summary>
    /// Stops game time until the level starts, however long loading takes. So the moving parts of a level have the same timing in every
    /// race and replay.
    /// </summary>
    protected override void Awake() => Clock.IsHeld = true;

    protected override void Start() => BuildAndStart().Forget();

    protected override void OnDestroy()
    {
        Clock.IsHeld = false;

        // Undo the call in StartLevel: share the input devices among all players who are selected in the settings.
        InputSettingsManager.ShareAmong(null);
    }

    /// <summary>Builds and starts the level, and hides the loading screen. Returns to the menu if anything fails.</summary>
    private async Task BuildAndStart()
    {
        try
        {
            Settings = LevelLoader.Instance.GetGameplaySettings()
                ?? throw new InvalidOperationException("The level scene was opened without a level.");
            Rng = new SeededRandom(Settings.Level.RngSeed);
            if (CameraManager.Instance is { } cameras) cameras.Background = Settings.Level.BackgroundColor;

            var logger = new ScopeLogger();
            var theme = MakeTheme();
            Logs = logger.Logs;
            await Build(logger, theme);

            // The player may have restarted the level or opened another one while this one was loading.
            if (!IsAlive) return;
            StartLevel();
            if (theme is not null) theme.SceneObject.Active = true;
            this.RunDelayed(LoadingScreenDelay, () => LevelLoader.Instance.EndLoadingTransition(animate: true));
        }
        catch (Exception error)
        {
            AbortLevel(error);
        }
    }

    /// <summary>Shows why the level can't continue, and returns to the menu.</summary>
    public void AbortLevel(Exception error)
    {
        EngineLog.Exception(error, this);
        if (!IsAlive) return;

        // The menu also plays a level in its background. If that one fails, another level replaces it.
        if (SceneObject.Scene.Name == LevelLoader.MenuScene) LevelLoader.Instance.LoadMenuWithNextBackdrop();
        else ExplainAndLeave(error).Forget();
    }

    private async Task ExplainAndLeave(Exception error)
    {
        LevelLoader.Instance.EndLoadingTransition(animate: true);
        await DialogUiManager.Instance.OkAsync(GoogleIcons.error, "level can't start", error.Message);
        if (IsAlive) LevelLoader.Instance.LoadMenu();
    }

    /// <summary>Creates the theme that belongs to a player's skin, if any. It stays inactive until the level starts.</summary>
    private Theme? MakeTheme()
    {
        var skins = Settings.Players.Select(player => Context.Instance.SkinManager.GetSkinForSlot(player.Slot));
        var themeId = skins.Select(skin => skin?.ThemeId).FirstOrDefault(id => !string.IsNullOrEmpty(id));
        if (themeId is null) return null;

        // The ID is only known after a theme has been created from its template.
        foreach (var template in themes)
        {
            // Prevents the theme from waking up before it is deactivated.
            using var hold = Waking.DeferAwake();
            var theme = TemplateRegistry.Create(template).GetComponent<Theme>()!;
            theme.SceneObject.Active = false;
            if (theme.Id.Equals(themeId, StringComparison.OrdinalIgnoreCase)) return theme;
            DestroyNow(theme.SceneObject);
        }

        return null;
    }

    /// <summary>Builds the level's blocks and effects, and starts its music.</summary>
    private async Task Build(ScopeLogger logger, Theme? theme)
    {
        var level = Settings.Level;

        // Frees the memory of the previous level. Throws if this one is too large.
        LevelSizeCheck.FreeMemoryAndCheck(level);
        OnLevelOpened?.Invoke();
        var blocks = new BlockProvider(logger, level);
        var root = blocks.Get(LevelBlockSource.RootId) ?? throw new InvalidDataException($"Level [{level.Name}] has no blocks.");
        LevelRoot = new LevelDeserializer(logger).Deserialize(root.Block!, blocks, new BlockGuidManager(), root.Resource!);

        // Creates a component on this object for each level effect, such as camera settings.
        var effects = Migrate.MigrateAttributes(level.Effects);
        LevelDeserializer.LoadWithDynamic(SceneObject, effects, LevelEffectsEditor.Effectsatt, logger);

        // Merge all static geometry to save draw calls.
        LevelStage.Build();

        // The player may have left the level while the song was loading.
        var song = theme?.ThemeSong ?? await ThemeSongs.Load(Settings.Campaign, level, logger);
        if (IsAlive) SoundManager.Instance?.ChangeTheme(song, useDefault: true);
    }

    /// <summary>Starts the race, arena or replay, and raises <see cref="OnLevelLoadedAutoTrigger"/>.</summary>
    private void StartLevel()
    {
        // Only this level's players need input devices. In the menu, more players may join at any time.
        if (!LevelData.IsMenu) InputSettingsManager.ShareAmong(Settings.Players);
        GameplayManager = MakeGameplayManager();
        GameplayManager.Settings = Settings;
        GameplayManager.Setup();
        startTime = Clock.Time;

        // From now on, new handlers are invoked immediately. Loaded only becomes true after all existing handlers have run.
        announced = true;
        levelLoaded.NotifyAll(LevelData);
        Loaded = true;
        Analytics.Log("level_start_" + LevelData.Name!.ReplaceAllWhiteSpace("").ToLowerInvariant());
    }

    /// <summary>Creates the manager for this type of level.</summary>
    private GameplayManager MakeGameplayManager()
    {
        var level = LevelData;
        switch (level.LevelType)
        {
            case LevelType.Race:
                return Make(Settings.ReplaySettings.Type == ReplaySettingsType.Replay ? raceReplayManager : raceManager);
            case LevelType.Arena:
                return Make(arenaManager);
            case LevelType.Sandbox:
                var freePlay = (RaceManager)Make(raceManager);
                freePlay.Sandbox = true;
                freePlay.Menu = level.IsMenu;
                return freePlay;
            default:
                throw new InvalidDataException($"Level [{level.Name}] must be a race, an arena or a sandbox, not [{level.LevelType}].");
        }
    }

    private GameplayManager Make(string template) =>
        TemplateRegistry.Create(template, LevelRoot!.Transform).GetComponent<GameplayManager>()!;

    /// <summary>Creates a ball with a controller and a skin. The caller has to set its position.</summary>
    public GameEntity CreatePlayer(Player player, TeamType team)
    {
        var ball = TemplateRegistry.Create(ballPrefab);
        ball.Name = player.Name ?? "";
        var entity = ball.GetComponent<GameEntity>()!;
        entity.Owner = player;
        entity.Team = team;
        switch (player.ActorType)
        {
            case ActorType.CPU:
                ball.AddComponent<ComputerController>();
                break;
            case ActorType.Player:
                ball.AddComponent<HumanController>().Input = ball.AddComponent<ActionInputManager>();
                break;
        }

        Context.Instance.SkinManager.SetCurrentSkin(entity);
        return entity;
    }
}
