using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Identifies a device in the stored settings. The device need not be plugged in.</summary>
public sealed record InputDevice
{
    public string name = "";
    public InputDeviceType type;
    public int id;
    public string hardwareId = "";

    public static InputDevice For(InputController controller) =>
        new() { name = controller.Name, type = controller.Type, id = controller.Id, hardwareId = controller.HardwareId };

    /// <summary>The device with its present name. Null if it can't exist, or if it is another player's on-screen control.</summary>
    internal InputDevice? KnownTo(PlayerSlot slot)
    {
        if (type == InputDeviceType.Joystick) return id >= 0 && hardwareId.Length > 0 ? this : null;
        return SteeringDevices.Find(slot, type, id) is { } controller ? For(controller) : null;
    }

    /// <summary>
    /// Returns the controller, or null if the program doesn't know this device. Also registers gamepads that aren't plugged in, so that
    /// they get their stored id back when they are connected.
    /// </summary>
    public InputController? FindOrReserve() => type == InputDeviceType.Joystick
        ? InputLibrary.FindOrReserveGamepad(name, hardwareId, id)
        : InputLibrary.GetController(type, id);

    /// <summary>Ignores the name, which is only shown.</summary>
    public bool Equals(InputDevice? other) => other is not null && (hardwareId, type, id) == (other.hardwareId, other.type, other.id);

    public override int GetHashCode() => HashCode.Combine(hardwareId, type, id);
}
