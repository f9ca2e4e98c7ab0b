using Rollendra.Game.Blocks;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Workshop;

namespace Rollendra.Game.Data;

/// <summary>The loading steps that run at startup, before the first scene opens.</summary>
public sealed partial class Context
{
    private ScopeLogger.Scope? loadingScope;

    private int stepsDone;

    private (string Text, Action Run)[] Steps =>
    [
        ("Migrating Data", MigrateData),
        ("Loading Blocks", LoadBlocks),
        ("Loading Levels", LoadLevels),
        ("Loading Game Progress", LoadProgress),
        ("Loading Game Settings", LoadSettings),
        ("Loading Skins", LoadSkins),

        // There is nothing to load here, since the engine detects the devices. Only the text is shown.
        ("Loading Input Devices", static () => { }),
    ];

    private SaveKeeper Saves => SceneObject.GetOrAddComponent<SaveKeeper>();

    protected override void OnSingletonAwake() => Load();

    /// <summary>Loads everything. If a step has failed, calling this again continues with that step.</summary>
    public void Load()
    {
        if (loadAsync)
        {
            StartRoutine(LoadAll());
            return;
        }

        // Run the coroutine to its end at once, ignoring its waits.
        var routine = LoadAll();
        while (routine.MoveNext())
        {
        }
    }

    /// <summary>Runs the remaining steps in order. Stops at the first one that fails.</summary>
    private IEnumerator<Wait> LoadAll()
    {
        // Wait until the loading screen has started and subscribed to the events.
        yield return Wait.NextFrame;
        loadingScope ??= Logger.BeginScope();
        for (; stepsDone < Steps.Length; stepsDone++)
        {
            var (text, run) = Steps[stepsDone];
            if (!TryRun(text, () => OnProgress?.Invoke(text))) yield break;

            // Let the loading screen draw the text first: the step blocks the main thread.
            yield return Wait.NextFrame;
            if (!TryRun(text, run)) yield break;
            yield return Wait.NextFrame;
        }

        Logs = loadingScope.Finish();
        OnCompelte?.Invoke();
    }

    /// <summary>Runs an action. If it throws, logs the error, raises <see cref="OnFailed"/> and returns false.</summary>
    /// <param name="text">Text of the loading step to which the action belongs.</param>
    private bool TryRun(string text, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
            OnFailed?.Invoke(text, error);
            return false;
        }
    }

    private void MigrateData()
    {
        InstalledFolder.Recover();
        Migrate.Run();
    }

    private void LoadBlocks() =>
        GlobalBlockSource = new GlobalBlockSource(Logger, [("internal", GetInternalStorage("Blocks")), ("user", GetUserStorage("Blocks"))]);

    private void LoadLevels()
    {
        LevelManager = new LevelManager(Logger, GetInternalStorage("Campaigns"), GetUserStorage("Campaigns"));
        LevelManager.OnLoad += RefreshSession;
    }

    private void LoadProgress()
    {
        // If this step has failed before, keep the existing manager, since it has subscribed to the LevelManager's events.
        GameProgressManager ??= CreateProgressManager();
        GameProgressManager.Load();
        Saves.Watch("progress", GameProgressManager.GameProgress);
    }

    private GameProgressManager CreateProgressManager()
    {
        var file = new EncryptJsonIoLayer(new FileJsonLayer { Path = ProgressFile }, Application.DeviceId);
        return new GameProgressManager(LevelManager, new Data<GameProgress>(file, static () => new(), asyncSave: true));
    }

    private void LoadSettings()
    {
        services = new Data<Services>(SettingsFile("Services.json"), static () => new(), asyncSave: false);
        services.Load();
        SettingsDataManager =
            new SettingsDataManager(new Data<AppSetttings>(SettingsFile("App.json"), static () => new(), asyncSave: false));
        SettingsDataManager.Load();
        Saves.Watch("settings", SettingsDataManager.Settings);
        StartOptions.Current.ApplyTo(SettingsDataManager.Value);
    }

    private void LoadSkins()
    {
        SkinManager = new SkinManager(SettingsFile("skins.json.enc"), SettingsDataManager.Settings);
        Saves.Watch("skins", SkinManager.Store);
        if (StartOptions.Current.Skin is not { } skin) return;
        SkinManager.UnlockSkin(skin);
        if (!SkinManager.Exists(skin)) EngineLog.Warning($"There is no skin [{skin}].");
    }

    private static JsonIoLayer SettingsFile(string name)
    {
        var file = new FileJsonLayer { Path = Path.Combine(SettingsFolder, name) };
        return StartOptions.Current.ChangesSettings ? new UnwrittenJsonLayer(file) : file;
    }

    /// <summary>Updates the session's campaign and level after each load, which may have created new objects for them.</summary>
    private void RefreshSession()
    {
        var session = LevelSession.Settings;
        session.Campaign = LevelManager.Campaings.FirstOrDefault(campaign => campaign.Name == session.Campaign?.Name);
        session.Level = session.Campaign?.AllLevels.Find(entry => entry.Name == session.Level?.Name)?.Level;
    }
}
