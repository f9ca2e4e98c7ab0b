using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Steers with the keys, buttons and sticks that are bound to the player's movement.</summary>
public sealed class ActionInputManager : InputManager
{
    private static readonly string[] playerNames = Enum.GetNames<PlayerSlot>();

    /// <summary>A stick that is pushed halfway gives a vector half as long. Diagonals aren't longer than straight directions.</summary>
    public static Vector2 GetPlayerInput(PlayerSlot slot)
    {
        var isPlayer = slot > PlayerSlot.None && (int)slot < playerNames.Length;
        if (!isPlayer || InputLibrary.GetPlayer(playerNames[(int)slot]) is not { } player) return Vector2.Zero;
        var direction = new Vector2(player.GetAxis(InputActions.Horizontal), player.GetAxis(InputActions.Vertical));
        return direction.Length > 1 ? direction.Normalized : direction;
    }

    public override Vector2 GetInput(PlayerSlot slot) => GetPlayerInput(slot);
}
