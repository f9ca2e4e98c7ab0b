using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Registers the scenes around the game: start, managers and menus.</summary>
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
