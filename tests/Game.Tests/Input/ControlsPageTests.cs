using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Shell;
using Rollendra.Game.Ui;
using SDL;
using Xunit;

namespace Rollendra.Game.Tests.Input;

public sealed class ControlsPageTests : PausedLevelTest
{
    private const string Prompt = "PRESS A KEY OR BUTTON";

    public ControlsPageTests() => User.Click("CONTROLS");

    [Fact]
    public void A_bound_key_steers_and_does_nothing_else_until_the_defaults_are_back()
    {
        var game = GameManager.Instance;
        Bind("RIGHT", KeyCode.Backspace);
        Bind("UP", KeyCode.R);
        Assert.Equal(["BACKSPACE", "R", ""], [Caps("RIGHT"), Caps("UP"), Caps("RESTART CHECKPOINT")]);
        Assert.Equal(2, Saved.ControllerMaps.Count); // the keys for steering, and for the checkpoint

        User.Press(KeyCode.Escape);
        Assert.Equal(Vector2.Right, SteerWith(KeyCode.Backspace));
        Assert.Equal(Vector2.Zero, SteerWith(KeyCode.D));
        Host.Step(2);
        Assert.Same(game, GameManager.Instance);

        User.Press(KeyCode.Escape);
        User.Click("CONTROLS");
        User.Click("RESET TO DEFAULTS");
        Assert.Equal(["→ D", "R"], [Caps("RIGHT"), Caps("RESTART CHECKPOINT")]);
        Assert.Empty(Saved.ControllerMaps);
    }

    [Fact]
    public void Waiting_for_a_key_ends_with_escape_or_after_a_while_and_ignores_other_devices()
    {
        User.PressGamepad(); // only connects it
        User.FindBeside<BindingRow>("RIGHT").Select();
        User.Press(KeyCode.Enter);
        User.PressGamepad(GamepadElement.Start, GamepadElement.RightButton);
        Assert.True(User.Sees(Prompt));
        User.Press(KeyCode.Escape);
        Assert.False(User.Sees(Prompt));

        // A new gamepad or another keyboard layout doesn't count as a pressed key either.
        User.Click("RIGHT");
        Devices.Handle(new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_KEYMAP_CHANGED });
        Gamepads.Connect("Pad", "other");
        Host.Step(1);
        Assert.True(User.Sees(Prompt));
        Host.Step(4);
        Assert.False(User.Sees(Prompt));
        Assert.Equal("→ D", Caps("RIGHT"));
        Assert.Equal(["Options", "Controls"], NavigationManager.Instance.Chunks.Value);
    }

    [Fact]
    public void Binding_a_gamepads_button_presses_nothing_on_the_page()
    {
        // Chooses the gamepad in the list of devices, so that the page shows its buttons.
        User.PressGamepad(GamepadElement.PadDown, GamepadElement.PadDown, GamepadElement.LowerButton);
        User.FindBeside<BindingRow>("RESTART CHECKPOINT").Select();
        foreach (var element in new[] { GamepadElement.RightButton, GamepadElement.LowerButton })
        {
            User.PressGamepad(GamepadElement.LowerButton, element);
            Assert.Equal(Gamepad.NameOf(element).ToUpperInvariant(), Caps("RESTART CHECKPOINT"));
        }
    }

    [Fact]
    public void Holding_an_arrow_key_while_it_is_bound_does_not_move_the_focus()
    {
        User.FindBeside<BindingRow>("UP").Select();
        User.Press(KeyCode.DownArrow);
        var row = EventSystem.Selected;
        User.Press(KeyCode.Enter);

        // A held key is pressed again and again, without being released in between.
        User.Press(KeyCode.DownArrow, KeyCode.DownArrow, KeyCode.DownArrow);
        Assert.False(User.Sees(Prompt));
        Assert.Same(row, EventSystem.Selected);
    }

    [Fact]
    public void The_pause_always_has_a_key_which_cannot_be_enter()
    {
        // Enter is refused, so the page goes on waiting for a key.
        User.Click("ALL");
        Bind("PAUSE", KeyCode.Enter);
        User.Press(KeyCode.P);
        Assert.Equal("P", Caps("PAUSE"));

        Bind("NEXT LEVEL", KeyCode.P);
        Assert.Equal(["ESCAPE", "P"], [Caps("PAUSE"), Caps("NEXT LEVEL")]);
    }

    [Fact]
    public void Escape_leads_one_page_back_when_another_key_pauses()
    {
        User.Click("ALL");
        Bind("PAUSE", KeyCode.P);
        User.Press(KeyCode.Escape);
        Assert.Equal(["Options"], NavigationManager.Instance.Chunks.Value);
        User.Press(KeyCode.Escape);
        Assert.False(NavigationManager.Instance.HasPages);
    }

    [Fact]
    public void A_second_player_avoids_the_keys_of_one_who_changed_his()
    {
        Bind("RIGHT", KeyCode.E);
        User.Click("P2");
        Assert.Equal("I", Caps("UP"));
    }

    [Fact]
    public void A_player_who_steers_with_the_mouse_can_only_bind_keys_that_no_friend_uses()
    {
        InputSettingsManager.ShareAmong(Player.Defaults.Take(2));
        User.Click("P2");
        Toggle("MOUSE");
        Toggle("KEYBOARD");
        User.Click("KEYBOARD"); // shows its bindings

        // R is P1's key, so the page goes on waiting.
        Bind("RESTART CHECKPOINT", KeyCode.R);
        User.Press(KeyCode.Space);
        Assert.Equal("SPACE", Caps("RESTART CHECKPOINT"));
    }

    [Fact]
    public void A_gamepad_belongs_to_one_player_even_after_it_was_unplugged()
    {
        var pad = Gamepads.Connect("Pad", "pad");
        User.Find("AUTOMATIC");
        Toggle("GAMEPAD 1");
        Toggle("KEYBOARD");
        Toggle("GAMEPAD 1"); // has no effect: a player keeps the last device
        Assert.Equal(["Pad"], DevicesOf(PlayerSlot.P1));

        // This takes the gamepad from P1.
        User.Click("P2");
        Toggle("GAMEPAD 1");
        Gamepads.Disconnect(pad);
        User.Find("NOT CONNECTED");
        Gamepads.Connect("Pad", "pad").MoveLeftStick(Vector2.Up);
        Host.Step();

        Assert.Equal(["Keyboard"], DevicesOf(PlayerSlot.P1));
        Assert.Equal(Vector2.Zero, ActionInputManager.GetPlayerInput(PlayerSlot.P1));
        Assert.Equal(Vector2.Up, SceneManager.Find<InputPreview>()!.DirectionUi.Direction);
    }

    [Fact]
    public void The_joystick_appears_in_the_chosen_corner_when_the_race_goes_on()
    {
        Toggle("JOYSTICK");
        User.Click(SceneManager.FindAll<ListViewItem>().Single(row => row.Value is ScreenPosition.TopRight));
        Assert.Null(SceneManager.Find<OnScreenControl>());

        User.Press(KeyCode.Escape);
        Assert.True(User.CenterOf(SceneManager.Find<OnScreenControl>()!) is { x: > 1000, y: > 500 });
        Assert.Equal(ScreenPosition.TopRight, Saved.Input[PlayerSlot.P1].JoystickPosition);
    }

    [Fact]
    public void Steering_by_tilt_needs_a_sensor_and_is_calibrated_when_it_is_first_chosen()
    {
        Assert.False(User.Sees("TILT"));
        Sensors.Hold(Vector3.Down);
        User.Click("P2");
        User.Click("P1"); // lists the devices again
        Toggle("TILT");

        // The side on which the device was last held decides how the screen is turned. Laying it flat changes nothing.
        Sensors.Hold(Vector3.Left);
        Host.Step(0.1f);
        Sensors.Hold(new Vector3(0, 0.2f, 1));
        User.Click("CALIBRATE");
        Assert.Equal(0, TiltSteering.Read().Length, 0.001f);
        User.Click("SAVE");

        Assert.Equal(0, Clock.Scale); // The calibration hasn't ended the pause.
        Assert.Equal((ScreenOrientation.LandscapeRight, false), (Saved.VideoSettings.Orientation, Saved.GyroSettings.TriggerCalibration));
        Assert.Equal(11.3f, Saved.GyroSettings.DeviceTilt, 0.1f); // degrees, for a slope of 0.2

        // During the race, a button calibrates again.
        User.Press(KeyCode.Escape);
        Sensors.Hold(new Vector3(0.3f, 1, 1));
        Assert.NotEqual(Vector2.Zero, TiltSteering.Read());
        User.Click(GoogleIcons.screen_rotation);
        Assert.Equal(0, TiltSteering.Read().Length, 0.001f);
    }

    private IEnumerable<string> DevicesOf(PlayerSlot slot) => Saved.Input[slot].InputDevices.Select(device => device.name);

    /// <summary>Clicks the device's tick box.</summary>
    private void Toggle(string device) => User.Click(SceneManager.FindAll<DeviceRow>()
        .Single(row => row.GetComponentsInChildren<Label>().Any(label => label.Text == device)).CheckBox!);

    /// <summary>Asks for a new key for the action, and presses this one.</summary>
    private void Bind(string action, KeyCode key)
    {
        User.Click(action);
        User.Find(Prompt);
        User.Press(key);
    }

    /// <summary>The keys or buttons that the page shows for an action.</summary>
    private string Caps(string action) =>
        string.Join(" ", User.FindBeside<BindingRow>(action).GetComponentsInChildren<Label>().Skip(1).Select(label => label.Text));

    private Vector2 SteerWith(KeyCode key)
    {
        Keyboard.Press(key);
        Host.Step();
        var direction = ActionInputManager.GetPlayerInput(PlayerSlot.P1);
        Keyboard.Release(key);
        return direction;
    }
}
