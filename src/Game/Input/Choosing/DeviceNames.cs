/*
 * Maps controllers and bound elements to display texts and icons by pattern matching, without
 * keeping any state.
 */
using System.Text.RegularExpressions;
using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>The names and icons of devices, and the names of their keys, as shown on the screen.</summary>
public static partial class DeviceNames
{
    /// <summary>
    /// Ids count from 0 but titles from 1, so Id 0 gives "GAMEPAD 1".
    /// </summary>
    public static string TitleOf(InputController controller) => controller switch
    {
        GamepadController => $"GAMEPAD {controller.Id + 1}",
        _ when controller == SteeringDevices.Gyro => "TILT",
        _ => controller.Name.ToUpperInvariant(),
    };

    public static string IconOf(InputController controller) => controller switch
    {
        KeyboardController => GoogleIcons.keyboard,
        GamepadController => GoogleIcons.videogame_asset,
        { Type: InputDeviceType.Mouse } => GoogleIcons.mouse,
        { Name: SteeringDevices.JoystickName } => GoogleIcons.my_location,
        { Name: SteeringDevices.DPadName } => GoogleIcons.gamepad,
        { Name: SteeringDevices.SwipeName } => GoogleIcons.touch_app,
        _ => GoogleIcons.screen_rotation,
    };

    /// <summary>
    /// An element without a key code, such as a gamepad button, goes by its own name.
    /// </summary>
    public static string NameOf(ElementBinding element) => element.Key == KeyCode.None ? element.ElementName : NameOf(element.Key);

    public static string NameOf(KeyCode key) => key switch
    {
        KeyCode.UpArrow => "↑",
        KeyCode.DownArrow => "↓",
        KeyCode.RightArrow => "→",
        KeyCode.LeftArrow => "←",
        >= KeyCode.Digit0 and <= KeyCode.Digit9 => $"{key - KeyCode.Digit0}",
        _ => NextWord().Replace(key.ToString(), " "),
    };

    /// <summary>
    /// Matches the empty gap between a lower-case letter and a capital or digit, so Replace inserts
    /// a space and drops nothing: "NumpadEnter" becomes "Numpad Enter".
    /// </summary>
    [GeneratedRegex("(?<=[a-z])(?=[A-Z0-9])")]
    private static partial Regex NextWord();
}
