using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Registers the start scene, the scene with the managers, the debug console and the menu.</summary>
public static class ShellSubsystem
{
    public static void Register()
    {
        SceneManager.Register(StartScene.Name, StartScene.Build);
        SceneManager.Register(DependenciesScene.Name, DependenciesScene.Build);
        if (StartOptions.Current.Console) SceneManager.Register(DebugConsole.SceneName, DebugConsole.BuildScene);
        else SceneManager.Unregister(DebugConsole.SceneName);
        SceneManager.Register(MenuScene.Name, MenuScene.Build);
    }
}
