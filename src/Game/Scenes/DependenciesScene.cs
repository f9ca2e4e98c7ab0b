using Rollendra.Game.Data;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Scenes;

/// <summary>The managers that live for the whole run.</summary>
public static class DependenciesScene
{
    public const string Name = "Dependencies";

    public static void Build()
    {
        new SceneObject("Sound Manager").AddComponent<SoundManager>();
        new SceneObject("Cursor Manager").AddComponent<CursorManager>();
        var context = new SceneObject("Context").AddComponent<Context>();
        new SceneObject("Game Setup").AddComponent<GameSetup>().Data = context;
    }
}
