using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Says where a player steers.</summary>
public abstract class InputManager : Component
{
    /// <summary>To the right and forwards, at most 1 long.</summary>
    public abstract Vector2 GetInput(PlayerSlot slot);
}
