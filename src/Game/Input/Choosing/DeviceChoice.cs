using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Which devices a player has chosen. Changes take effect and are saved at once.</summary>
public static class DeviceChoice
{
    /// <summary>Includes chosen devices that are unplugged now. For the slot None, these are all devices with keys or buttons.</summary>
    public static List<InputController> OfferedTo(PlayerSlot slot)
    {
        var offered = slot == PlayerSlot.None
            ? InputLibrary.Controllers.Where(controller => controller is not CustomController)
            : SteeringDevices.ChoicesFor(slot).Union(Chosen(slot).Select(device => device.Find()).OfType<InputController>());

        // Keyboard and gamepads come first, because false is sorted before true.
        return [.. offered.OrderBy(controller => controller is CustomController)];
    }

    public static bool Has(PlayerSlot slot, InputController controller) =>
        slot != PlayerSlot.None && Chosen(slot).Contains(InputDevice.For(controller));

    /// <summary>Chooses a device, or gives it up unless it is the player's last. A gamepad is taken from all other players.</summary>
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

            // Hints explain the first device. They have nothing to say about the mouse and the D-pad, so these come last.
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
