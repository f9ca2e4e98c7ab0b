using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Allows a scene to be opened directly, without the start scene. Loads the game's managers, and then reloads the scene.</summary>
public sealed class LoadDependencies : Component
{
    static LoadDependencies() => Application.Ended += static () => Loaded = false;

    /// <summary>Whether the managers are loaded and the game is set up.</summary>
    public static bool Loaded { get; set; }

    protected override void Awake()
    {
        if (Loaded) return;

        // There can be only one manager of each kind, so destroy this scene's own ones before the real ones are loaded. After the reload,
        // the scene's managers destroy themselves, because there are others already.
        var ownManagers = SceneManager.FindAll<Component>(includeInactive: true).Where(IsManager).ToList();
        foreach (var manager in ownManagers) DestroyNow(manager.SceneObject);
        if (SceneManager.Find<LevelLoader>() == null) StartScene.AddLevelLoader();

        var thisScene = SceneObject.Scene.Name;
        GameSetup.WhenLoaded(setup => setup.OnGameSetup += () =>
        {
            LevelLoader.Instance.EndLoadingTransition(animate: true);
            SceneManager.Load(thisScene);
        });
        SceneManager.Load(DependenciesScene.Name);
    }

    /// <summary>Whether the component is a manager that has to be replaced: any singleton except the level loader.</summary>
    private static bool IsManager(Component component)
    {
        // The level loader shows the loading screen while the managers are loaded.
        if (component is LevelLoader) return false;
        for (var type = component.GetType(); type != null; type = type.BaseType)
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Singleton<>)) return true;
        return false;
    }
}
