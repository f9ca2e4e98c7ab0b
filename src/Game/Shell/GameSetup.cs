using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Shows the loading progress of the game's data. When it is complete, applies the settings and raises an event.</summary>
public sealed class GameSetup : Component
{
    [Stored] private Context data = null!;

    /// <summary>Raised when everything is loaded and the first scene can open.</summary>
    public event Action? OnGameSetup;

    public Context Data
    {
        set => data = value;
    }

    /// <summary>Invokes the callback once the scene with the game's managers is loaded, before any of them has started.</summary>
    public static void WhenLoaded(Action<GameSetup> callback)
    {
        SceneManager.SceneLoaded += OnSceneLoaded;

        void OnSceneLoaded(LoadedScene scene)
        {
            if (scene.Name != DependenciesScene.Name) return;
            SceneManager.SceneLoaded -= OnSceneLoaded;
            callback(SceneManager.Find<GameSetup>()!);
        }
    }

    private static LoadingAnimation Screen => LevelLoader.Instance.Animation;

    /// <summary>Shows the loading progress, and completes the setup as soon as the data is loaded.</summary>
    protected override void Start()
    {
        LevelLoader.Instance.StartLoadingTransition(animate: true);
        Screen.UpdateInfo("Preparing Game");
        data.OnProgress += Screen.UpdateInfo;
        data.OnFailed += Fail;

        // The logs are set when loading ends.
        var isLoaded = data.Logs != null;
        if (isLoaded) Complete();
        else data.OnCompelte += Complete;
    }

    /// <summary>Shows an error dialog. The exit code of the program is 1 unless the player retries successfully.</summary>
    public void Fail(string step, Exception error)
    {
        var sentence = "Game setup failed while: " + step;
        EngineLog.Error(sentence);
        Application.ExitCode = 1;
        Screen.Halt();
        SetupFailurePrompt.Show(sentence, error, data, TryAgain);
    }

    private void TryAgain()
    {
        Application.ExitCode = 0;
        Screen.GoOn();
        data.Load();
    }

    /// <summary>Signs in the player, but doesn't wait for it. If this fails or is refused, the next start doesn't try again.</summary>
    private static void SignIn(IGameServices services)
    {
        services.UserLoginSucceeded += static () => Remember(true);
        services.UserLoginFailed += static () => Remember(false);
        if (!Context.Settings.AutoSignInSocial) return;

        Screen.UpdateInfo("Signing in into Social");
        services.Init();

        static void Remember(bool signedIn)
        {
            Context.Settings.AutoSignInSocial = signedIn;
            Context.Instance.SettingsDataManager.Save();
        }
    }

    /// <summary>Applies the settings and raises <see cref="OnGameSetup"/>.</summary>
    private void Complete()
    {
        if (Social.Services is { } services) SignIn(services);
        Screen.UpdateInfo("Applying Game Settings");
        new SceneObject("Settings Manager").AddComponent<SettingsManager>();

        // The loading screen was created before the settings were loaded, so its scale settings have to be recreated.
        DestroyNow(LevelLoader.Instance.GetComponent<CanvasScaleSettings>());
        LevelLoader.Instance.SceneObject.AddComponent<CanvasScaleSettings>();
        LoadDependencies.Loaded = true;
        OnGameSetup?.Invoke();
    }
}
