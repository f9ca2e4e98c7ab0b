using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>The root of a level scene: builds the level from its blocks and starts what is played in it.</summary>
public sealed class GameManager : Component
{
    private const float CurtainDelay = 0.1f;

    /// <summary>Templates, given by the scene.</summary>
    public string ballPrefab = "";
    public string raceManager = "";
    public string arenaManager = "";
    public string raceReplayManager = "";
    public string[] themes = [];

    private Action<Level>? levelLoaded;
    private double startTime;
    private bool announced;

    public static GameManager? Instance => SceneManager.FindByTag(Tags.GameManager)?.GetComponent<GameManager>();

    /// <summary>Whether the level is built and its game has begun.</summary>
    public bool Loaded { get; private set; }
    public SceneObject? LevelRoot { get; private set; }
    public GameplayManager? GameplayManager { get; private set; }

    /// <summary>All random numbers in the level come from here, so that a level plays the same each time.</summary>
    public SeededRandom Rng { get; private set; } = new(0);

    /// <summary>What went wrong in the level, while it was built and since.</summary>
    public List<Log> Logs { get; private set; } = [];
    public GameplaySettings Settings { get; private set; } = null!;

    /// <summary>The game time at which the level began.</summary>
    public float StartTime => (float)startTime;

    public float Time => (float)(Clock.Time - startTime);

    public Level LevelData => LevelSession.Settings.Level!;

    /// <summary>Raised when the level has its materials, but none of its blocks is built yet.</summary>
    public event Action? OnLevelOpened;

    /// <summary>Raised once the level is loaded. A handler that is added later is called at once.</summary>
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
    /// Stops the level's clock until play begins, however long music is loaded or players are asked something. So the level's machines are
    /// at the same point in every race and replay.
    /// </summary>
    protected override void Awake() => Clock.IsHeld = true;

    protected override void Start() => BuildAndStart().Forget();

    protected override void OnDestroy()
    {
        Clock.IsHeld = false;

        // From now on, the input devices are shared among those who are chosen for races.
        InputSettingsManager.ShareAmong(null);
    }

    /// <summary>Builds the level, starts what is played in it and ends the loading screen. If anything fails, gives the level up.</summary>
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

            // Somebody may have begun the level anew, or chosen another, while this one was still loading.
            if (this == null) return;
            StartLevel();
            if (theme is not null) theme.SceneObject.Active = true;
            this.RunDelayed(CurtainDelay, () => LevelLoader.Instance.EndLoadingTransition(animate: true));
        }
        catch (Exception error)
        {
            GiveUp(error);
        }
    }

    /// <summary>Tells the player why the level can't go on, and opens the menu. Behind the menu, just starts another level.</summary>
    public void GiveUp(Exception error)
    {
        EngineLog.Exception(error, this);
        if (!IsAlive) return;
        if (SceneObject.Scene.Name == LevelLoader.MenuScene) LevelLoader.Instance.LoadMenuWithNextBackdrop();
        else ExplainAndLeave(error).Forget();
    }

    private async Task ExplainAndLeave(Exception error)
    {
        LevelLoader.Instance.EndLoadingTransition(animate: true);
        await DialogUiManager.Instance.OkAsync(GoogleIcons.error, "level can't start", error.Message);
        if (IsAlive) LevelLoader.Instance.LoadMenu();
    }

    /// <summary>Makes the theme of the first player whose skin has one, if any. It stays inactive until the level has begun.</summary>
    private Theme? MakeTheme()
    {
        var skins = Settings.Players.Select(player => Context.Instance.SkinManager.GetSkinForSlot(player.Slot));
        var themeId = skins.Select(skin => skin?.ThemeId).FirstOrDefault(id => !string.IsNullOrEmpty(id));
        if (themeId is null) return null;

        // A template doesn't tell the id of its theme, so each theme is made in turn, and destroyed if it is the wrong one.
        foreach (var template in themes)
        {
            // Otherwise the theme would wake before it is made inactive.
            using var hold = Waking.HoldBack();
            var theme = TemplateRegistry.Create(template).GetComponent<Theme>()!;
            theme.SceneObject.Active = false;
            if (theme.Id.Equals(themeId, StringComparison.OrdinalIgnoreCase)) return theme;
            DestroyNow(theme.SceneObject);
        }

        return null;
    }

    /// <summary>Makes the level's blocks, and starts its music.</summary>
    private async Task Build(ScopeLogger logger, Theme? theme)
    {
        var level = Settings.Level;

        // Clears what the last level left in memory, and throws if this one is too large.
        LevelSizeCheck.MakeRoomAndCheck(level);
        OnLevelOpened?.Invoke();
        var blocks = new BlockProvider(logger, level);
        var root = blocks.Get(LevelBlockSource.RootId) ?? throw new InvalidDataException($"Level [{level.Name}] has no blocks.");
        LevelRoot = new LevelDeserializer(logger).Deserialize(root.Block!, blocks, new BlockGuidManager(), root.Resource!);
        LevelDeserializer.LoadWithDynamic(SceneObject, Migrate.MigrateAttributes(level.Effects), LevelEffectsEditor.Effectsatt, logger);

        // Merges everything that stands still, which saves draw calls.
        StillWorld.Gather();

        var song = theme?.ThemeSong ?? await ThemeSongs.Load(Settings.Campaign, level, logger);
        if (this != null) SoundManager.Instance?.ChangeTheme(song, useDefault: true);
    }

    /// <summary>Starts the race, arena or replay, and raises <see cref="OnLevelLoadedAutoTrigger"/>.</summary>
    private void StartLevel()
    {
        // Behind the menu players come and go, so there the input devices are shared among those whom the settings name.
        if (!LevelData.IsMenu) InputSettingsManager.ShareAmong(Settings.Players);
        GameplayManager = MakeGameplayManager();
        GameplayManager.Settings = Settings;
        GameplayManager.Setup();
        startTime = Clock.Time;
        announced = true;
        levelLoaded.NotifyAll(LevelData);
        Loaded = true;
        Analytics.Log("level_start_" + LevelData.Name!.ReplaceAllWhiteSpace("").ToLowerInvariant());
    }

    /// <summary>Makes the manager that plays by the rules of this kind of level.</summary>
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

    /// <summary>Makes a ball with its controller and skin. The caller has to set its position.</summary>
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
