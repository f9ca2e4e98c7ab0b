using Rollendra.Game.Blocks;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Data;

/// <summary>Loads all data at startup and provides access to it until the program ends.</summary>
public sealed partial class Context : Singleton<Context>
{
    /// <summary>If false, <c>Awake</c> blocks until everything is loaded.</summary>
    public bool loadAsync = true;

    private Data<Services>? services;

    /// <summary>Raised before each loading step, with its text for the loading screen.</summary>
    public event Action<string>? OnProgress;

    /// <summary>Raised when all loading steps are done.</summary>
    public event Action? OnCompelte;

    /// <summary>Raised when a loading step fails, with its text and the error. Call <see cref="Load"/> to retry that step.</summary>
    public event Action<string, Exception>? OnFailed;

    /// <summary>The program's version. Saved records contain it.</summary>
    public static Version Version => Application.Version;

    public static AppSetttings Settings => Instance?.SettingsDataManager?.Value!;

    /// <summary>Addresses of the workshop and other online services. Empty until the settings are loaded.</summary>
    public static Services Services => Instance?.services?.Value ?? new Services();

    public GlobalBlockSource GlobalBlockSource { get; private set; } = null!;
    public LevelManager LevelManager { get; private set; } = null!;
    public GameProgressManager GameProgressManager { get; private set; } = null!;
    public SettingsDataManager SettingsDataManager { get; private set; } = null!;
    public SkinManager SkinManager { get; private set; } = null!;

    /// <summary>Collects the errors that occur while blocks, levels and resources are loaded.</summary>
    public ScopeLogger Logger { get; } = new();

    /// <summary>Converts data of older versions to the current format.</summary>
    public Migrate Migrate => field ??= new Migrate(logger: Logger);

    /// <summary>Errors logged during startup. Null until everything is loaded.</summary>
    public List<Log>? Logs { get; private set; }

    /// <summary>Deletes the user's campaigns, levels, settings and skins, but not the progress.</summary>
    public void Clear()
    {
        PlatformStore.DeleteAll();
        PlatformStore.Save();
        LevelManager.DeleteAll();

        // The folder also contains the skins and the addresses of the online services. Load creates new files with the defaults.
        if (Directory.Exists(SettingsFolder)) Directory.Delete(SettingsFolder, recursive: true);
        GameProgressManager.Load();
        SettingsDataManager.Load();
        services!.Load();
        SkinManager.Load();
    }
}
