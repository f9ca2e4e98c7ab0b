using Rollendra.Game.Blocks;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Workshop;

namespace Rollendra.Game.Data;

/// <summary>What happens between the start of the program and its first scene.</summary>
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

        // Nothing to load: the engine finds the devices by itself. The loading screen only shows the text.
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

        // Runs the routine to its end without any of its waits.
        var routine = LoadAll();
        while (routine.MoveNext())
        {
        }
    }

    /// <summary>Runs the steps that aren't done yet, one after the other, and ends at the first that fails.</summary>
    private IEnumerator<Wait> LoadAll()
    {
        // Waits a frame, because the loading screen only subscribes when the scene starts.
        yield return Wait.NextFrame;
        loadingScope ??= Logger.BeginScope();
        for (; stepsDone < Steps.Length; stepsDone++)
        {
            var (text, run) = Steps[stepsDone];
            if (!TryRun(text, () => OnProgress?.Invoke(text))) yield break;

            // The text must be drawn before the step runs, because nothing is drawn meanwhile.
            yield return Wait.NextFrame;
            if (!TryRun(text, run)) yield break;
            yield return Wait.NextFrame;
        }

        Logs = loadingScope.Finish();
        OnCompelte?.Invoke();
    }

    /// <summary>Returns false if the action throws. The error is logged and shown then.</summary>
    /// <param name="text">The text of the step that the action belongs to.</param>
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
        var file = new FileJsonLayer { Path = ProgressFile };
        var progress = new Data<GameProgress>(new EncryptJsonIoLayer(file, Application.DeviceId), static () => new(), asyncSave: true);

        // If a failed step is repeated, the manager that it made is reused; otherwise both would be subscribed to the catalogue.
        GameProgressManager ??= new GameProgressManager(LevelManager, progress);
        GameProgressManager.Load();
        Saves.Watch("progress", GameProgressManager.GameProgress);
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

    /// <summary>Replaces the session's campaign and level by the records of the new catalogue.</summary>
    private void RefreshSession()
    {
        var session = LevelSession.Settings;
        session.Campaign = LevelManager.Campaings.FirstOrDefault(campaign => campaign.Name == session.Campaign?.Name);
        session.Level = session.Campaign?.AllLevels.Find(entry => entry.Name == session.Level?.Name)?.Level;
    }
}
