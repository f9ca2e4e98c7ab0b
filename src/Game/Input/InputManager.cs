using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Tells in which direction a player steers.</summary>
public abstract class InputManager : Component
{
    /// <summary>x points to the right and y forwards. The length is at most 1.</summary>
    public abstract Vector2 GetInput(PlayerSlot slot);
}
