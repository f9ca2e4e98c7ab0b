using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Ui;

/// <summary>Lets only one player use a panel that has the focus, so that the others can steer on without pressing its buttons.</summary>
public sealed class UiNavOwner : Component
{
    private readonly Dictionary<KeyCode, MoveDirection> steering = [];

    /// <summary>The gamepads of that player.</summary>
    public InputPlayer Gamepads { get; } = new("Owner");

    /// <summary>Lets the keys and gamepads that steer this player's marble move the focus.</summary>
    public void GiveTo(PlayerSlot slot)
    {
        var player = PlayerControls.PlayerOf(slot);
        foreach (var pad in player.Controllers.Where(controller => controller.Type == InputDeviceType.Joystick))
            Gamepads.Give(pad, InputLibrary.SystemPlayer.GetMaps(pad));
        foreach (var binding in player.GetMaps(InputLibrary.Keyboard).SelectMany(map => map.Bindings))
        {
            var (key, isNegative) = (binding.Key, binding.Negative);
            if (binding.Action == InputActions.Horizontal) steering[key] = isNegative ? MoveDirection.Left : MoveDirection.Right;
            if (binding.Action == InputActions.Vertical) steering[key] = isNegative ? MoveDirection.Down : MoveDirection.Up;
        }
    }

    /// <summary>The player's steering keys work like the arrow keys, because those may belong to another player.</summary>
    public MoveDirection DirectionOf(KeyCode key) => steering.GetValueOrDefault(key, MoveDirection.None);
}
