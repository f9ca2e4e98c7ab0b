using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Lets a scene be opened directly: loads what all scenes rely on, and then the scene again.</summary>
public sealed class LoadDependencies : Component
{
    static LoadDependencies() => Application.Ended += static () => Loaded = false;

    /// <summary>Whether the game is set up.</summary>
    public static bool Loaded { get; set; }

    protected override void Awake()
    {
        if (Loaded) return;

        // There can be only one manager of each kind, so those of this scene have to make way for the proper ones.
        foreach (var manager in SceneManager.FindAll<Component>(includeInactive: true).Where(IsManager).ToList())
            DestroyNow(manager.SceneObject);
        if (SceneManager.Find<LevelLoader>() == null) StartScene.AddLevelLoader();

        var thisScene = SceneObject.Scene.Name;
        GameSetup.WhenLoaded(setup => setup.OnGameSetup += () =>
        {
            LevelLoader.Instance.EndLoadingTransition(true);
            SceneManager.Load(thisScene);
        });
        SceneManager.Load(DependenciesScene.Name);
    }

    private static bool IsManager(Component component)
    {
        for (var type = component.GetType(); type != null; type = type.BaseType)
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Singleton<>)) return component is not LevelLoader;
        return false;
    }
}
