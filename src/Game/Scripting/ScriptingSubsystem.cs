using Rollendra.Game.Scenes;

namespace Rollendra.Game.Scripting;

/// <summary>The scene of the script editor.</summary>
public static class ScriptingSubsystem
{
    public static void Register() => SceneManager.Register(ScriptingScene.Name, ScriptingScene.Build);
}
