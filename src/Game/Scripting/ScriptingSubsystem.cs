/*
 * Registers the scripting scene by name, passing its build method uncalled.
 */
using Rollendra.Game.Scenes;

namespace Rollendra.Game.Scripting;

public static class ScriptingSubsystem
{
    public static void Register() => SceneManager.Register(ScriptingScene.Name, ScriptingScene.Build);
}
