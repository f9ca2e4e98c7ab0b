using Rollendra.Game.Scenes;

namespace Rollendra.Game.Editor;

/// <summary>The scene of the level editor.</summary>
public static class EditorSubsystem
{
    public static void Register()
    {
        SceneManager.Register(BuilderScene.Name, BuilderScene.Build);
    }
}
