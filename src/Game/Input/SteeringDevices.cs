using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>The controllers that the game implements itself. Hints and dialogs identify them by their names.</summary>
public static class SteeringDevices
{
    public const string JoystickName = "Joystick";
    public const string SwipeName = "Swipe";
    public const string DPadName = "D-Pad";

    /// <summary>The id of an on-screen control is this number plus the player's number. Settings contain these ids.</summary>
    private const int JoystickIds = 10;
    private const int SwipeIds = 20;
    private const int DPadIds = 30;

    /// <summary>Every player has on-screen controls of their own.</summary>
    public sealed record OnScreen(CustomController Joystick, CustomController Swipe, CustomController DPad);

    private static readonly OnScreen[] onScreen = [.. Enumerable.Range(1, 4).Select(Make)];

    public static CustomController Gyro { get; } = new("Gyro", 0) { Source = TiltSteering.Read };

    public static CustomController Mouse { get; } = new("Mouse", 0, InputDeviceType.Mouse) { Source = new MouseSteering().Read };

    public static OnScreen Of(PlayerSlot slot) => onScreen[Math.Max((int)slot - 1, 0)];

    /// <summary>Returns all devices that the player can choose on this machine.</summary>
    public static IEnumerable<InputController> ChoicesFor(PlayerSlot slot)
    {
        var own = Of(slot);
        IEnumerable<InputController> touch = [own.Joystick, own.DPad, own.Swipe];
        return InputLibrary.Controllers.Where(controller => controller.Type != InputDeviceType.Custom)
            .Concat(touch)
            .Concat(Sensors.HasAccelerometer ? [Gyro] : []);
    }

    /// <summary>Finds the keyboard or one of the controllers that the game makes, even if this machine can't use it.</summary>
    internal static InputController? Find(PlayerSlot slot, InputDeviceType type, int id)
    {
        var (joystick, swipe, dPad) = Of(slot);
        InputController[] own = [InputLibrary.Keyboard, Mouse, Gyro, joystick, swipe, dPad];
        return Array.Find(own, controller => (controller.Type, controller.Id) == (type, id));
    }

    /// <summary>Makes the controllers known to the input library. Only the first call does anything.</summary>
    internal static void Register()
    {
        if (InputLibrary.GetController(Gyro.Type, Gyro.Id) != null) return;
        InputLibrary.Add(Gyro);
        InputLibrary.Add(Mouse);
        foreach (var (joystick, swipe, dPad) in onScreen)
        {
            InputLibrary.Add(joystick);
            InputLibrary.Add(swipe);
            InputLibrary.Add(dPad);
        }
    }

    private static OnScreen Make(int player) => new(
        new CustomController(JoystickName, JoystickIds + player),
        new CustomController(SwipeName, SwipeIds + player) { Source = SwipeSteering.For((PlayerSlot)player).Read },
        new CustomController(DPadName, DPadIds + player));
}
