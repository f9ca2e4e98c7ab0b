/*
 * Checks how raw input turns into the state that games read from the keyboard, touches, mouse and
 * gamepads. Input comes in either through methods such as Keyboard.Press or as SDL events through
 * Devices.Handle, and it can be read right away. A step of the headless host then ends the frame,
 * which clears what holds for one frame only, such as a movement or an ended touch. The order of
 * input, checks and steps is therefore part of what each test says.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using SDL;
using Xunit;

namespace Rollendra.Engine.Tests.Input;

public sealed class DevicesTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_key_press_is_new_for_one_frame_even_if_it_is_that_short()
    {
        var seen = new List<(bool WentDown, bool IsDown, bool WentUp)>();
        // The host calls this once per step, so the five steps below give the five rows expected
        // at the end.
        host.ReadInput = () => seen.Add((Keyboard.WentDown(KeyCode.W), Keyboard.IsDown(KeyCode.W), Keyboard.WentUp(KeyCode.W)));

        Keyboard.Press(KeyCode.W);
        host.Step();
        host.Step();
        Keyboard.Release(KeyCode.W);
        host.Step();
        // Both happen between two steps, so the key is never seen as held. The frame still has to
        // report both changes, or a quick tap would be lost.
        Keyboard.Press(KeyCode.W);
        Keyboard.Release(KeyCode.W);
        host.Step();
        host.Step();

        Assert.Equal(
        [
            (true, true, false), // pressed
            (false, true, false), // held
            (false, false, true), // released
            (true, false, true), // pressed and released
            (false, false, false),
        ], seen);
    }

    [Fact]
    public void A_key_is_released_even_if_the_keyboard_layout_changed_meanwhile()
    {
        // Both events carry the same scancode, which stands for the place of the key, but
        // different key codes, as after a switch of layout. The release has to be matched by
        // scancode; by key code it would release Y and leave Z stuck.
        Key(SDL_Keycode.SDLK_Z, down: true);
        Assert.True(Keyboard.IsDown(KeyCode.Z));
        Key(SDL_Keycode.SDLK_Y, down: false);
        Assert.False(Keyboard.IsDown(KeyCode.Z));

        static void Key(SDL_Keycode key, bool down) => Devices.Handle(new SDL_Event
        {
            key = new SDL_KeyboardEvent
            {
                type = down ? SDL_EventType.SDL_EVENT_KEY_DOWN : SDL_EventType.SDL_EVENT_KEY_UP,
                scancode = SDL_Scancode.SDL_SCANCODE_Y,
                key = key,
                down = down,
            },
        });
    }

    /// <summary>
    /// Most rows leave the scancode unknown, so the key code alone has to be enough. In the last
    /// row, the character ı leads to R, so there the scancode decides.
    /// </summary>
    [Theory]
    [InlineData(SDL_Keycode.SDLK_A, KeyCode.A)]
    [InlineData(SDL_Keycode.SDLK_Z, KeyCode.Z)]
    [InlineData(SDL_Keycode.SDLK_9, KeyCode.Digit9)]
    [InlineData(SDL_Keycode.SDLK_F12, KeyCode.F12)]
    [InlineData(SDL_Keycode.SDLK_KP_9, KeyCode.Numpad9)]
    [InlineData(SDL_Keycode.SDLK_KP_0, KeyCode.Numpad0)]
    [InlineData(SDL_Keycode.SDLK_LEFT, KeyCode.LeftArrow)]
    [InlineData((SDL_Keycode)'é', KeyCode.É)]
    [InlineData((SDL_Keycode)'ı', KeyCode.R, SDL_Scancode.SDL_SCANCODE_R)]
    public void Keys_of_the_window_system_are_recognised(
        SDL_Keycode systemKey, KeyCode expected, SDL_Scancode scancode = SDL_Scancode.SDL_SCANCODE_UNKNOWN) =>
        Assert.Equal(expected, KeyTable.Find(systemKey, scancode));

    [Fact]
    public void Fingers_keep_their_ids_and_new_ones_get_the_lowest_free_id()
    {
        // Finger 700 gets the id 0 and finger 800 the id 1. The ended touch stays in the list
        // until the step, which frees the id 0 for finger 900.
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 700, 0.25f, 0.25f);
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 800, 0.5f, 0.5f);
        Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 700, 0.25f, 0.25f);
        Assert.Equal([TouchPhase.Ended, TouchPhase.Began], Touches.All.Select(touch => touch.Phase));
        host.Step();

        // Finger 800 moves from x = 0.5 * 1280 = 640 to 0.75 * 1280 = 960, hence the delta of 320.
        Finger(SDL_EventType.SDL_EVENT_FINGER_MOTION, 800, 0.75f, 0.5f);
        Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 900, 0, 1);

        // The window is 1280 by 720. Fingers count y from its top.
        Assert.Equal(new Touch(1, new Vector2(960, 360), new Vector2(320, 0), TouchPhase.Moved), Touches.All[0]);
        // The list isn't sorted by id: the new touch has the id 0 but comes second. Its y of 1 is
        // the bottom edge of the window, which is 0 for the engine.
        Assert.Equal(new Touch(0, Vector2.Zero, Vector2.Zero, TouchPhase.Began), Touches.All[1]);

        static void Finger(SDL_EventType type, ulong id, float x, float y) =>
            Devices.Handle(new SDL_Event { tfinger = new SDL_TouchFingerEvent { type = type, fingerID = (SDL_FingerID)id, x = x, y = y } });
    }

    [Fact]
    public void A_locked_mouse_stays_in_the_middle_and_reports_its_movement()
    {
        Cursor.Locked = true;
        Mouse.MoveBy(new Vector2(30, -5));
        // The position is the centre of the window, 1280 / 2 by 720 / 2, whatever the movement.
        Assert.Equal((new Vector2(640, 360), new Vector2(30, -5)), (Mouse.Position, Mouse.Delta));
        host.Step();
        Assert.Equal(Vector2.Zero, Mouse.Delta);
    }

    /// <summary>
    /// The length of the stick's vector counts, not each axis: (1, 1) is about 1.414 long and gets
    /// cut to 1, which leaves 0.7071 per axis. (0.1, 0.1) is about 0.141 long, still inside the
    /// dead zone. For 0.575, the result is (0.575 - 0.15) / (1 - 0.15) = 0.5.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 0.1f, 0, 0)]
    [InlineData(1, 0, 1, 0)]
    [InlineData(0.575f, 0, 0.5f, 0)] // halfway from the dead zone, 0.15, to the rim
    [InlineData(1, 1, 0.7071f, 0.7071f)]
    public void A_stick_counts_from_its_dead_zone_to_its_rim(float x, float y, float right, float up)
    {
        var pad = Gamepads.Connect("Pad", "guid");
        pad.MoveLeftStick(new Vector2(x, y));
        Assert.Equal(right, pad.Value(GamepadElement.LeftStickRight), 1e-3f);
        Assert.Equal(up, pad.Value(GamepadElement.LeftStickUp), 1e-3f);
        // Each direction is an element of its own, so the opposite one reads 0 and not a negative
        // value.
        Assert.Equal(0, pad.Value(GamepadElement.LeftStickLeft));
    }

    /// <summary>Uses real events of the window system, from a virtual gamepad.</summary>
    [Fact]
    public unsafe void A_connected_gamepad_reports_input_until_it_is_disconnected()
    {
        Assert.True(SDL3.SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD), SDL3.SDL_GetError());
        // SDL tells the version of this struct by its size, so the field has to hold exactly that.
        var make = new SDL_VirtualJoystickDesc
        {
            version = (uint)sizeof(SDL_VirtualJoystickDesc),
            type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
            naxes = 6,
            nbuttons = 15,
        };
        var id = SDL3.SDL_AttachVirtualJoystick(&make);
        ReadEvents();
        var pad = Assert.Single(Gamepads.Connected);

        // SDL finds only joysticks that are open by their id. This therefore has to come after the
        // events above, whose handling opens the new gamepad.
        var device = SDL3.SDL_GetJoystickFromID(id);
        SDL3.SDL_SetJoystickVirtualAxis(device, 0, short.MaxValue);
        SDL3.SDL_SetJoystickVirtualButton(device, 0, true);
        ReadEvents();
        Assert.Equal(1, pad.Value(GamepadElement.LeftStickRight), 1e-3f);
        Assert.True(pad.IsDown(GamepadElement.LowerButton));

        SDL3.SDL_DetachVirtualJoystick(id);
        ReadEvents();
        Assert.Empty(Gamepads.Connected);
        // The button was never released, so disconnecting has to clear it. Otherwise, whoever
        // still holds the pad would see it pressed forever.
        Assert.False(pad.IsDown(GamepadElement.LowerButton));

        static void ReadEvents()
        {
            // Changes of a virtual device become events only when the joysticks are updated, so
            // this comes before the queue is emptied.
            SDL3.SDL_UpdateJoysticks();
            SDL_Event systemEvent;
            while (SDL3.SDL_PollEvent(&systemEvent)) Devices.Handle(in systemEvent);
        }
    }

    [Fact]
    public void Gamepad_elements_have_readable_names()
    {
        GamepadElement[] elements = [GamepadElement.LeftStickUp, GamepadElement.PadLeft, GamepadElement.UpperButton, GamepadElement.Start];
        Assert.Equal(["Left Stick Up", "D-Pad Left", "Upper Button", "Start"], elements.Select(Gamepad.NameOf));
    }
}
