using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Ui;

/// <summary>Added to a panel that only one player may control. The other players can keep steering their marbles meanwhile.</summary>
public sealed class UiNavOwner : Component
{
    private readonly Dictionary<KeyCode, MoveDirection> steeringKeys = [];

    /// <summary>The gamepads of the player who controls the panel.</summary>
    public InputPlayer Gamepads { get; } = new("Owner");

    /// <summary>Lets a player control the panel, with the same keys and gamepads that steer the player's marble.</summary>
    public void SetPlayer(PlayerSlot slot)
    {
        var player = PlayerControls.PlayerOf(slot);

        // The player's own button mappings only contain the actions of a race. Those for the interface belong to the system player.
        foreach (var pad in player.Controllers.Where(controller => controller.Type == InputDeviceType.Joystick))
            Gamepads.Give(pad, maps: InputLibrary.SystemPlayer.GetMaps(pad));

        foreach (var binding in player.GetMaps(InputLibrary.Keyboard).SelectMany(map => map.Bindings))
        {
            var (key, isNegative) = (binding.Key, binding.Negative);
            if (binding.Action == InputActions.Horizontal) steeringKeys[key] = isNegative ? MoveDirection.Left : MoveDirection.Right;
            if (binding.Action == InputActions.Vertical) steeringKeys[key] = isNegative ? MoveDirection.Down : MoveDirection.Up;
        }
    }

    /// <summary>Returns the direction in which the player steers with this key. The arrow keys may belong to another player.</summary>
    public MoveDirection DirectionOf(KeyCode key) => steeringKeys.GetValueOrDefault(key, MoveDirection.None);
}
