using Rollendra.Engine.Input;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>Restarts the level when the player presses the key for it.</summary>
public sealed class RestartLevel : Component
{
    protected override void Update()
    {
        if (InputLibrary.SystemPlayer.GetButtonDown("Restart Level")) LevelLoader.Instance.ReloadScene();
    }
}
