/*
 * Keeps one player's steering devices and the corners of the on-screen joystick and D-pad. A new
 * player gets defaults that depend on the slot, while stored data is loaded first and then
 * corrected by KeepKnownDevices, which restores a valid corner and at least one device.
 */
using Newtonsoft.Json;
using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>The devices that a player steers with, and the corners in which the on-screen controls lie.</summary>
public sealed class InputSettings
{
    /// <summary>
    /// Json.NET by default adds stored items to an existing list, so deserializing has to start
    /// without the default device.
    /// </summary>
    [JsonConstructor]
    private InputSettings() { }

    public InputSettings(PlayerSlot slot)
    {
        InputDevices = [PlayerControlSettings.DefaultDevice(slot)];
        JoystickPosition = DPadPosition = CornerOf(slot);
    }

    /// <summary>The first one is the device that hints explain.</summary>
    public List<InputDevice> InputDevices = [];
    public ScreenPosition JoystickPosition = ScreenPosition.BottomLeft;
    public ScreenPosition DPadPosition = ScreenPosition.BottomLeft;

    /// <summary><see cref="ScreenPosition.None"/> for a device that isn't drawn on the screen.</summary>
    public ScreenPosition PositionOf(InputController device) => device switch
    {
        CustomController { Name: SteeringDevices.JoystickName } => JoystickPosition,
        CustomController { Name: SteeringDevices.DPadName } => DPadPosition,
        _ => ScreenPosition.None,
    };

    /// <summary>
    /// Anything but the joystick counts as the D-pad, so pass only one of these two.
    /// </summary>
    public void Place(InputController device, ScreenPosition corner)
    {
        if (device.Name == SteeringDevices.JoystickName) JoystickPosition = corner;
        else DPadPosition = corner;
    }

    internal void KeepKnownDevices(PlayerSlot slot)
    {
        if (!IsCorner(JoystickPosition)) JoystickPosition = CornerOf(slot);
        if (!IsCorner(DPadPosition)) DPadPosition = CornerOf(slot);
        // Null entries and devices for which KnownTo returns null are dropped by OfType.
        InputDevices = [.. InputDevices.Select(device => device?.KnownTo(slot)).OfType<InputDevice>().Distinct()];
        // Must come last, since the filtering may have emptied the list.
        if (InputDevices.Count == 0) InputDevices.Add(PlayerControlSettings.DefaultDevice(slot));
    }

    /// <summary>
    /// None is a defined value too, so it needs its own test.
    /// </summary>
    private static bool IsCorner(ScreenPosition position) => position != ScreenPosition.None && Enum.IsDefined(position);

    private static ScreenPosition CornerOf(PlayerSlot slot) => slot switch
    {
        PlayerSlot.P2 => ScreenPosition.BottomRight,
        PlayerSlot.P3 => ScreenPosition.TopLeft,
        PlayerSlot.P4 => ScreenPosition.TopRight,
        _ => ScreenPosition.BottomLeft,
    };
}
