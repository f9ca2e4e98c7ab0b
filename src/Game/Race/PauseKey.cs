using Rollendra.Engine.Input;

namespace Rollendra.Game.Race;

/// <summary>Ends the game by the pause key. There is no page to pause on yet, and nobody may be locked in a full screen.</summary>
public sealed class PauseKey : Component
{
    protected override void Update()
    {
        if (InputLibrary.SystemPlayer.GetButtonDown("Pause")) Application.RequestQuit();
    }
}
