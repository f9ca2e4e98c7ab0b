/*
 * Turns SDL's joystick and gamepad events into changes on Gamepad objects. Handle takes the
 * events: an added device is opened and registered through Gamepads.Connect, its input events then
 * set elements on the pad, and a removed device is closed and passed to Gamepads.Disconnect. The
 * ports dictionary links these steps by SDL's device id, so input for an id without an entry
 * changes nothing. Close takes the same path as unplugging for the devices that are still open.
 */
using System.Text;
using SDL;
using static SDL.SDL_GamepadButton;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>
/// Opens gamepads when they are plugged in, and passes on their input. Joysticks without a gamepad mapping work too. SDL only numbers their
/// buttons and axes, so this class assumes the usual order.
/// </summary>
internal static unsafe class GamepadPorts
{
    /// <summary>Maximum value of an axis.</summary>
    private const float FullPush = 32767;

    /// <summary>
    /// An entry exists from a successful Plug until Unplug. It owns the open SDL handle, so
    /// removing an entry in any other way would leave the device open.
    /// </summary>
    private static readonly Dictionary<SDL_JoystickID, Port> ports = [];

    /// <summary>
    /// Buttons without an entry here are ignored, because the lookup in Handle fails for them.
    /// </summary>
    private static readonly Dictionary<SDL_GamepadButton, GamepadElement> buttons = new()
    {
        [SDL_GAMEPAD_BUTTON_SOUTH] = GamepadElement.LowerButton,
        [SDL_GAMEPAD_BUTTON_EAST] = GamepadElement.RightButton,
        [SDL_GAMEPAD_BUTTON_WEST] = GamepadElement.LeftButton,
        [SDL_GAMEPAD_BUTTON_NORTH] = GamepadElement.UpperButton,
        [SDL_GAMEPAD_BUTTON_START] = GamepadElement.Start,
        [SDL_GAMEPAD_BUTTON_BACK] = GamepadElement.Back,
        [SDL_GAMEPAD_BUTTON_GUIDE] = GamepadElement.Guide,
        [SDL_GAMEPAD_BUTTON_LEFT_SHOULDER] = GamepadElement.LeftShoulder,
        [SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER] = GamepadElement.RightShoulder,
        [SDL_GAMEPAD_BUTTON_LEFT_STICK] = GamepadElement.LeftStickButton,
        [SDL_GAMEPAD_BUTTON_RIGHT_STICK] = GamepadElement.RightStickButton,
        [SDL_GAMEPAD_BUTTON_DPAD_UP] = GamepadElement.PadUp,
        [SDL_GAMEPAD_BUTTON_DPAD_DOWN] = GamepadElement.PadDown,
        [SDL_GAMEPAD_BUTTON_DPAD_LEFT] = GamepadElement.PadLeft,
        [SDL_GAMEPAD_BUTTON_DPAD_RIGHT] = GamepadElement.PadRight,
    };

    /// <summary>The order in which most joysticks number their buttons.</summary>
    private static readonly GamepadElement[] unmappedButtons =
    [
        GamepadElement.LowerButton, GamepadElement.RightButton, GamepadElement.LeftButton, GamepadElement.UpperButton,
        GamepadElement.LeftShoulder, GamepadElement.RightShoulder, GamepadElement.Back, GamepadElement.Start,
    ];

    /// <param name="Device">An SDL_Joystick* if the device is unmapped, otherwise an SDL_Gamepad*.</param>
    /// <param name="Unmapped">True for joysticks without a gamepad mapping.</param>
    private sealed record Port(Gamepad Pad, nint Device, bool Unmapped);

    public static void Handle(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_JOYSTICK_ADDED:
                Plug(e.jdevice.which);
                break;
            case SDL_EventType.SDL_EVENT_JOYSTICK_REMOVED:
                Unplug(e.jdevice.which);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION when Find(e.gaxis.which, unmapped: false) is { } pad:
                // The raw value is a signed 16-bit number: 32767 becomes 1, 16384 about 0.5, and
                // -32768 slightly less than -1.
                Move(pad, e.gaxis.Axis, e.gaxis.value / FullPush);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_DOWN or SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP
                when Find(e.gbutton.which, unmapped: false) is { } pad && buttons.TryGetValue(e.gbutton.Button, out var element):
                pad.Set(element, e.gbutton.down ? 1 : 0);
                break;

            // On most joysticks, axes 0 and 1 are the main stick. They have the same numbers as the left stick of a gamepad.
            case SDL_EventType.SDL_EVENT_JOYSTICK_AXIS_MOTION when e.jaxis.axis < 2 && Find(e.jaxis.which, unmapped: true) is { } pad:
                Move(pad, (SDL_GamepadAxis)e.jaxis.axis, e.jaxis.value / FullPush);
                break;
            case SDL_EventType.SDL_EVENT_JOYSTICK_HAT_MOTION when Find(e.jhat.which, unmapped: true) is { } pad:
                MoveHat(pad, e.jhat.value);
                break;
            case SDL_EventType.SDL_EVENT_JOYSTICK_BUTTON_DOWN or SDL_EventType.SDL_EVENT_JOYSTICK_BUTTON_UP
                when e.jbutton.button < unmappedButtons.Length && Find(e.jbutton.which, unmapped: true) is { } pad:
                pad.Set(unmappedButtons[e.jbutton.button], e.jbutton.down ? 1 : 0);
                break;
        }
    }

    public static void Close()
    {
        // Unplug removes entries from the dictionary, so the loop runs over a copy of the ids.
        foreach (var id in ports.Keys.ToArray()) Unplug(id);
    }

    /// <summary>
    /// SDL reports a mapped gamepad's input as joystick events too. Comparing the kind lets through
    /// just one of the two, so that the raw button numbers don't set elements a second time.
    /// </summary>
    private static Gamepad? Find(SDL_JoystickID id, bool unmapped) =>
        ports.TryGetValue(id, out var port) && port.Unmapped == unmapped ? port.Pad : null;

    private static void Plug(SDL_JoystickID id)
    {
        // A repeated event for an open device must not open a second handle or connect a second
        // pad.
        if (ports.ContainsKey(id)) return;
        // The answer is kept in the port, because Unplug needs it to choose the pointer type and
        // the matching close function.
        var unmapped = !SDL_IsGamepad(id);
        var device = unmapped ? (nint)SDL_OpenJoystick(id) : (nint)SDL_OpenGamepad(id);
        if (device == 0) return;
        var name = (unmapped ? SDL_GetJoystickNameForID(id) : SDL_GetGamepadNameForID(id)) ?? "Gamepad";
        // Connect runs the OnConnected handlers before the entry is stored, so Find doesn't know
        // the id during them.
        ports[id] = new Port(Gamepads.Connect(name, ReadGuid(id)), device, unmapped);
    }

    private static void Unplug(SDL_JoystickID id)
    {
        // Removing the entry first makes a second call for the same id do nothing, so a handle is
        // closed only once.
        if (!ports.Remove(id, out var port)) return;
        if (port.Unmapped) SDL_CloseJoystick((SDL_Joystick*)port.Device);
        else SDL_CloseGamepad((SDL_Gamepad*)port.Device);
        Gamepads.Disconnect(port.Pad);
    }

    private static string ReadGuid(SDL_JoystickID id)
    {
        // SDL adds a terminating zero.
        const int length = 32;
        var text = stackalloc byte[length + 1];
        SDL_GUIDToString(SDL_GetJoystickGUIDForID(id), text, length + 1);
        // The 16 bytes of the GUID are written as two hex digits each, which gives 32 characters.
        // Reading exactly that many keeps the terminating zero out of the string that Gamepads
        // compares.
        return Encoding.ASCII.GetString(text, length);
    }

    private static void Move(Gamepad pad, SDL_GamepadAxis axis, float value)
    {
        switch (axis)
        {
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTX: pad.MoveAxis(right: false, 0, value); break;
            // SDL counts down as positive, so the sign is flipped to make up positive: a stick
            // pushed fully up arrives as about -1 and is passed on as about 1.
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY: pad.MoveAxis(right: false, 1, -value); break;
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTX: pad.MoveAxis(right: true, 0, value); break;
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTY: pad.MoveAxis(right: true, 1, -value); break;
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER: pad.Set(GamepadElement.LeftTrigger, value); break;
            case SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHT_TRIGGER: pad.Set(GamepadElement.RightTrigger, value); break;
        }
    }

    /// <summary>
    /// The hat value has one bit per direction, and a diagonal sets two: up (1) and right (2) give
    /// 3. All four elements are written each time, so directions that are no longer held go back to
    /// 0, and a centred hat releases them all.
    /// </summary>
    private static void MoveHat(Gamepad pad, uint hat)
    {
        pad.Set(GamepadElement.PadUp, (hat & SDL_HAT_UP) != 0 ? 1 : 0);
        pad.Set(GamepadElement.PadDown, (hat & SDL_HAT_DOWN) != 0 ? 1 : 0);
        pad.Set(GamepadElement.PadLeft, (hat & SDL_HAT_LEFT) != 0 ? 1 : 0);
        pad.Set(GamepadElement.PadRight, (hat & SDL_HAT_RIGHT) != 0 ? 1 : 0);
    }
}
