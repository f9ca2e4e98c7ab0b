using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Lets a scene be opened directly: loads what all scenes rely on, and then the scene again.</summary>
public sealed class LoadDependencies : Component
{
    static LoadDependencies() => Application.Ended += static () => Loaded = false;

    /// <summary>Whether the game is set up.</summary>
    public static bool Loaded { get; set; }

    /// <summary>Loads the managers if they aren't there yet, and then this scene again.</summary>
    protected override void Awake()
    {
        if (Loaded) return;

        // There can be only one manager of each kind, so those of this scene have to make way for the proper ones.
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

    /// <summary>Whether the component is a singleton other than the level loader, which shows the loading screen meanwhile.</summary>
    private static bool IsManager(Component component)
    {
        if (component is LevelLoader) return false;
        for (var type = component.GetType(); type != null; type = type.BaseType)
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Singleton<>)) return true;
        return false;
    }
}
