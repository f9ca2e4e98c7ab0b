namespace Rollendra.Engine.Input;

/// <summary>Represents a <see cref="Gamepad"/> for its players. Keeps its id and players while the gamepad is unplugged.</summary>
public sealed class GamepadController(string name, string hardwareId, int id)
    : InputController(name, hardwareId, InputDeviceType.Joystick, id)
{
    /// <summary>Null while the gamepad is unplugged.</summary>
    public Gamepad? Pad { get; internal set; }

    /// <summary>True if stored settings refer to the controller by its id, so that the id must not change.</summary>
    internal bool HasReservedId { get; set; }

    public override bool Connected => Pad != null;

    public override float Value(ElementBinding binding) =>
        Pad != null && Gamepad.TryFind(binding.ElementName, out var element) ? Pad.Value(element) : 0;

    public override bool WentDown(ElementBinding binding) =>
        Pad != null && Gamepad.TryFind(binding.ElementName, out var element) && Pad.WentDown(element);
}
