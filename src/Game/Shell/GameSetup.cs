using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Shows on the loading screen which data is being loaded, and then sets up what needs that data.</summary>
public sealed class GameSetup : Component
{
    [Stored] private Context data = null!;

    /// <summary>Raised when everything is loaded and the first scene can open.</summary>
    public event Action? OnGameSetup;

    public Context Data
    {
        set => data = value;
    }

    /// <summary>Calls back once, when the scene with the game's managers is loaded and none of them has started yet.</summary>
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

    /// <summary>Shows what is being loaded, until everything is there.</summary>
    protected override void Start()
    {
        LevelLoader.Instance.StartLoadingTransition(animate: true);
        Screen.UpdateInfo("Preparing Game");
        data.OnProgress += Screen.UpdateInfo;
        data.OnFailed += Fail;
        var isLoaded = data.Logs != null;
        if (isLoaded) Complete();
        else data.OnCompelte += Complete;
    }

    /// <summary>Says what went wrong. Unless another try succeeds, the program will end with an error.</summary>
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

    /// <summary>Nothing waits for the sign-in. If the player refuses or it fails, the next start doesn't try it again.</summary>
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

    /// <summary>Applies the settings, and lets the first scene open.</summary>
    private void Complete()
    {
        if (Social.Services is { } services) SignIn(services);
        Screen.UpdateInfo("Applying Game Settings");
        new SceneObject("Settings Manager").AddComponent<SettingsManager>();

        // Made anew, because the loading screen was there before the settings were loaded.
        DestroyNow(LevelLoader.Instance.GetComponent<CanvasScaleSettings>());
        LevelLoader.Instance.SceneObject.AddComponent<CanvasScaleSettings>();
        LoadDependencies.Loaded = true;
        OnGameSetup?.Invoke();
    }
}
