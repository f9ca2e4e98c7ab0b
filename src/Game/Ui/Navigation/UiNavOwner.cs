using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Ui;

/// <summary>Gives a panel that has the focus to one player, so that the others can steer on without working it.</summary>
public sealed class UiNavOwner : Component
{
    /// <summary>The gamepads of that player, and his part of the keyboard.</summary>
    public InputPlayer Input { get; } = new("Owner");

    public void GiveTo(PlayerSlot slot)
    {
        var player = PlayerControls.PlayerOf(slot);
        foreach (var controller in player.Controllers)
        {
            if (controller.Type == InputDeviceType.Joystick) Input.Give(controller, InputLibrary.SystemPlayer.GetMaps(controller));
            if (controller.Type == InputDeviceType.Keyboard) Input.Give(controller, AsArrows(player.GetMaps(controller)));
        }
    }

    private static ControllerMap AsArrows(IEnumerable<ControllerMap> maps)
    {
        var arrows = new ControllerMap();
        foreach (var key in maps.Where(map => map.Category == DefaultMaps.Movement).SelectMany(map => map.Bindings))
        {
            var action = key.Action == InputActions.Horizontal ? InputActions.UiHorizontal : InputActions.UiVertical;
            arrows.Bindings.Add(new ElementBinding { Action = action, Key = key.Key, Negative = key.Negative });
        }

        return arrows;
    }
}
