using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Steers by what the player's devices are bound to.</summary>
public sealed class ActionInputManager : InputManager
{
    private static readonly string[] names = Enum.GetNames<PlayerSlot>();

    /// <summary>Half a stick is half the push; a diagonal is no faster than a straight line.</summary>
    public static Vector2 GetPlayerInput(PlayerSlot slot)
    {
        if (slot <= PlayerSlot.None || (int)slot >= names.Length || InputLibrary.GetPlayer(names[(int)slot]) is not { } player)
            return Vector2.Zero;
        var direction = new Vector2(player.GetAxis(InputActions.Horizontal), player.GetAxis(InputActions.Vertical));
        return direction.Length > 1 ? direction.Normalized : direction;
    }

    public override Vector2 GetInput(PlayerSlot slot) => GetPlayerInput(slot);
}
