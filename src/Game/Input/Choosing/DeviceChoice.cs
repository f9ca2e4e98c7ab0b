using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Which devices a player has chosen. Changes take effect and are saved at once.</summary>
public static class DeviceChoice
{
    /// <summary>Includes chosen devices that are unplugged. For the slot None, returns all devices with keys or buttons.</summary>
    public static List<InputController> OfferedTo(PlayerSlot slot)
    {
        var offered = slot == PlayerSlot.None
            ? InputLibrary.Controllers.Where(HasKeysOrButtons)
            : SteeringDevices.ChoicesFor(slot).Union(Chosen(slot).Select(device => device.FindOrReserve()).OfType<InputController>());

        return [.. offered.OrderByDescending(HasKeysOrButtons)];
    }

    /// <summary>True for keyboards and gamepads. The game's own controllers only steer.</summary>
    private static bool HasKeysOrButtons(InputController controller) => controller is not CustomController;

    public static bool Has(PlayerSlot slot, InputController controller) =>
        slot != PlayerSlot.None && Chosen(slot).Contains(InputDevice.For(controller));

    /// <summary>Adds a device or removes it, unless it is the player's last. Other players lose a gamepad that is added.</summary>
    public static void Toggle(PlayerSlot slot, InputController controller)
    {
        var device = InputDevice.For(controller);
        var own = Chosen(slot);
        if (own.Contains(device))
        {
            if (own.Count > 1) own.Remove(device);
        }
        else
        {
            if (controller is GamepadController) TakeFromAll(device);

            // Hints explain the first device of the list. There are none for the mouse and the D-pad, so these are added at the end.
            var isWithoutHints = controller == SteeringDevices.Mouse || controller == SteeringDevices.Of(slot).DPad;
            own.Insert(isWithoutHints ? own.Count : 0, device);
        }

        InputSettingsManager.ApplyAndSave();
    }

    private static List<InputDevice> Chosen(PlayerSlot slot) => Context.Settings.Input[slot].InputDevices;

    private static void TakeFromAll(InputDevice device)
    {
        foreach (var (slot, settings) in Context.Settings.Input)
            if (settings.InputDevices.Remove(device)) settings.KeepKnownDevices(slot);
    }
}
