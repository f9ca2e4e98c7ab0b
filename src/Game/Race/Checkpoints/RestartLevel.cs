using Rollendra.Engine.Input;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>Begins the level again when the key for it is pressed.</summary>
public sealed class RestartLevel : Component
{
    protected override void Update()
    {
        if (InputLibrary.SystemPlayer.GetButtonDown("Restart Level")) LevelLoader.Instance.ReloadScene();
    }
}
