using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>The first scene: nothing but the loading screen, behind which all others come.</summary>
public static class StartScene
{
    public const string Name = "Start";

    /// <summary>Above everything else that is ever drawn.</summary>
    private const int LoadingScreenOrder = 10000;

    public static void Build()
    {
        AddLevelLoader();
        new SceneObject("Bootstrap").AddComponent<BootstrapGame>();
    }

    public static void AddLevelLoader()
    {
        using var hold = Waking.HoldBack();
        var loader = Canvas.Create("Level Loader", LoadingScreenOrder).SceneObject;
        loader.AddComponent<OverlayCanvasScaler>().Resolution = Style.ReferenceResolution;
        loader.AddComponent<LoadingAnimation>();
        loader.AddComponent<LevelLoader>().startAnimating = true;
    }
}
