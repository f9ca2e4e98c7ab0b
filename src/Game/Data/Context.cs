using Rollendra.Game.Blocks;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Data;

/// <summary>The root of all data: loads it when the program starts, and hands it out for the whole run.</summary>
public sealed partial class Context : Singleton<Context>
{
    /// <summary>If false, everything is loaded at once when the component wakes.</summary>
    public bool loadAsync = true;

    private Data<Services>? services;

    /// <summary>Raised with the text of each step before it runs.</summary>
    public event Action<string>? OnProgress;

    /// <summary>Raised when all steps are done.</summary>
    public event Action? OnCompelte;

    /// <summary>Raised with the text of the step that failed, and why. The steps after it only run if another try succeeds.</summary>
    public event Action<string, Exception>? OnFailed;

    /// <summary>The version of the program, as it is written into records.</summary>
    public static Version Version => Application.Version;

    public static AppSetttings Settings => Instance?.SettingsDataManager?.Value!;

    /// <summary>All addresses are empty until the settings are loaded.</summary>
    public static Services Services => Instance?.services?.Value ?? new Services();

    public GlobalBlockSource GlobalBlockSource { get; private set; } = null!;
    public LevelManager LevelManager { get; private set; } = null!;
    public GameProgressManager GameProgressManager { get; private set; } = null!;
    public SettingsDataManager SettingsDataManager { get; private set; } = null!;
    public SkinManager SkinManager { get; private set; } = null!;

    /// <summary>Where the loading of blocks, levels and resources reports its problems.</summary>
    public ScopeLogger Logger { get; } = new();

    /// <summary>Brings data of older versions into the present form.</summary>
    public Migrate Migrate => field ??= new Migrate(logger: Logger);

    /// <summary>The problems met while loading; null until everything is loaded.</summary>
    public List<Log>? Logs { get; private set; }

    /// <summary>Deletes the user's campaigns, levels, settings and skins. The progress stays.</summary>
    public void Clear()
    {
        PlatformStore.DeleteAll();
        PlatformStore.Save();
        LevelManager.DeleteAll();
        if (Directory.Exists(SettingsFolder)) Directory.Delete(SettingsFolder, recursive: true);
        GameProgressManager.Load();
        SettingsDataManager.Load();
        services!.Load();
        SkinManager.Load();
    }
}
