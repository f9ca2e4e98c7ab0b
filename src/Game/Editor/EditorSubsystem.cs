using Rollendra.Game.Scenes;

namespace Rollendra.Game.Editor;

/// <summary>Registers the level editor's scene, so that it can be loaded by its name.</summary>
public static class EditorSubsystem
{
    public static void Register()
    {
        SceneManager.Register(BuilderScene.Name, BuilderScene.Build);
    }
}
