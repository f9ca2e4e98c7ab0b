using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>The first scene. Contains only the loading screen, which stays visible while the other scenes are loaded.</summary>
public static class StartScene
{
    public const string Name = "Start";

    public static void Build()
    {
        AddLevelLoader();
        new SceneObject("Bootstrap").AddComponent<BootstrapGame>();
    }

    public static void AddLevelLoader()
    {
        using var hold = Waking.DeferAwake();
        var loader = Widgets.View<LoadingAnimation>().Named("Level Loader").OnLayer(UiLayer.Loading).SceneObject;
        loader.AddComponent<LevelLoader>().startAnimating = true;
    }
}
