/*
 * Carries one complete choice of controls to PlayerControls.Apply, which compares its devices with
 * the previous choice before dealing them out.
 */
using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Who races, with which devices and which changed bindings.</summary>
public sealed record PlayerControlSettings
{
    /// <summary>
    /// Any order will do, because PlayerControls.Racing sorts the slots.
    /// </summary>
    public IReadOnlyCollection<PlayerSlot> Racing { get; init; } = [PlayerSlot.P1];

    /// <summary>A player without an entry gets the machine's default device.</summary>
    public IReadOnlyDictionary<PlayerSlot, IReadOnlyList<InputDevice>> Chosen { get; init; } =
        new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>>();

    public IReadOnlyList<StoredControllerMap> ChangedMaps { get; init; } = [];

    /// <summary>
    /// An empty list counts as no entry, so the result holds at least one device.
    /// </summary>
    public IReadOnlyList<InputDevice> Devices(PlayerSlot slot) =>
        Chosen.TryGetValue(slot, out var devices) && devices.Count > 0 ? devices : [DefaultDevice(slot)];

    public static InputDevice DefaultDevice(PlayerSlot slot)
    {
        if (!Application.IsHandheld) return InputDevice.For(InputLibrary.Keyboard);
        // The tilt device is the same for every slot, whereas the joystick is looked up by slot.
        return InputDevice.For(Sensors.HasAccelerometer ? SteeringDevices.Gyro : SteeringDevices.Of(slot).Joystick);
    }
}
