using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Shows on the loading screen how the data is loaded, and prepares what needs it.</summary>
public sealed class GameSetup : Component
{
    [Stored] private Context data = null!;

    /// <summary>Everything is there; the first scene can open.</summary>
    public event Action? OnGameSetup;

    public Context Data
    {
        set => data = value;
    }

    /// <summary>Calls once, when the scene with the game's managers is there and nothing in it has started.</summary>
    public static void WhenLoaded(Action<GameSetup> call)
    {
        SceneManager.SceneLoaded += Await;

        void Await(LoadedScene scene)
        {
            if (scene.Name != DependenciesScene.Name) return;
            SceneManager.SceneLoaded -= Await;
            call(SceneManager.Find<GameSetup>()!);
        }
    }

    private static LoadingAnimation Screen => LevelLoader.Instance.Animation;

    protected override void Start()
    {
        LevelLoader.Instance.StartLoadingTransition(true);
        Screen.UpdateInfo("Preparing Game");
        data.OnProgress += Screen.UpdateInfo;
        data.OnFailed += Fail;
        if (data.Logs == null) data.OnCompelte += Complete;
        else Complete();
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

    /// <summary>Nobody waits for it. Who refused or failed once is not asked at the next start.</summary>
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

    private void Complete()
    {
        if (Social.Services is { } services) SignIn(services);
        Screen.UpdateInfo("Applying Game Settings");
        new SceneObject("Settings Manager").AddComponent<SettingsManager>();

        // The loading screen is older than the settings.
        DestroyNow(LevelLoader.Instance.GetComponent<CanvasScaleSettings>());
        LevelLoader.Instance.SceneObject.AddComponent<CanvasScaleSettings>();
        LoadDependencies.Loaded = true;
        OnGameSetup?.Invoke();
    }
}
