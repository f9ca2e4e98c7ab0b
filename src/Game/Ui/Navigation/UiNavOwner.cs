using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Ui;

/// <summary>Gives a panel that has the focus to one player, so that the others can steer on without working it.</summary>
public sealed class UiNavOwner : Component
{
    private readonly Dictionary<KeyCode, MoveDirection> steering = [];

    /// <summary>Those of that player alone.</summary>
    public InputPlayer Gamepads { get; } = new("Owner");

    public void GiveTo(PlayerSlot slot)
    {
        var player = PlayerControls.PlayerOf(slot);
        foreach (var pad in player.Controllers.Where(controller => controller.Type == InputDeviceType.Joystick))
            Gamepads.Give(pad, InputLibrary.SystemPlayer.GetMaps(pad));
        foreach (var key in player.GetMaps(InputLibrary.Keyboard).SelectMany(map => map.Bindings))
        {
            if (key.Action == InputActions.Horizontal) steering[key.Key] = key.Negative ? MoveDirection.Left : MoveDirection.Right;
            if (key.Action == InputActions.Vertical) steering[key.Key] = key.Negative ? MoveDirection.Down : MoveDirection.Up;
        }
    }

    /// <summary>The keys with which he steers stand in for the arrows, which may be somebody else's.</summary>
    public MoveDirection DirectionOf(KeyCode key) => steering.GetValueOrDefault(key, MoveDirection.None);
}
