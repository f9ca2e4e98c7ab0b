namespace Rollendra.Engine.Input;

/// <summary>A gamepad as a controller. <see cref="Pad"/> is null while the gamepad is unplugged.</summary>
public sealed class GamepadController(string name, string hardwareId, int id)
    : InputController(name, hardwareId, InputDeviceType.Joystick, id)
{
    public Gamepad? Pad { get; internal set; }

    /// <summary>Whether stored settings refer to the controller by its id, which must not change then.</summary>
    internal bool Expected { get; set; }

    public override bool Connected => Pad != null;

    public override float Value(ElementBinding binding) =>
        Pad != null && Gamepad.TryFind(binding.ElementName, out var element) ? Pad.Value(element) : 0;

    public override bool WentDown(ElementBinding binding) =>
        Pad != null && Gamepad.TryFind(binding.ElementName, out var element) && Pad.WentDown(element);
}
