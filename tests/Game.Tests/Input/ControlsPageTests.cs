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
        Assert.Equal(2, Saved.ControllerMaps.Count);

        User.Press(KeyCode.Escape);
        Assert.Equal(Vector2.Right, Steering(KeyCode.Backspace));
        Assert.Equal(Vector2.Zero, Steering(KeyCode.D));
        Host.Step(2);
        Assert.Same(game, GameManager.Instance);

        User.Press(KeyCode.Escape);
        User.Click("CONTROLS");
        User.Click("RESET TO DEFAULTS");
        Assert.Equal(["→ D", "R"], [Caps("RIGHT"), Caps("RESTART CHECKPOINT")]);
        Assert.Empty(Saved.ControllerMaps);
    }

    [Fact]
    public void Waiting_for_a_key_ends_by_escape_or_by_itself_and_hears_no_other_device()
    {
        User.PressGamepad();
        User.Beside<BindingRow>("RIGHT").Select();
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
    public void A_gamepad_binds_its_own_buttons_without_pressing_the_page()
    {
        User.PressGamepad(GamepadElement.PadDown, GamepadElement.PadDown, GamepadElement.LowerButton);
        User.Beside<BindingRow>("RESTART CHECKPOINT").Select();
        foreach (var element in new[] { GamepadElement.RightButton, GamepadElement.LowerButton })
        {
            User.PressGamepad(GamepadElement.LowerButton, element);
            Assert.Equal(Gamepad.NameOf(element).ToUpperInvariant(), Caps("RESTART CHECKPOINT"));
        }
    }

    [Fact]
    public void An_arrow_that_is_held_on_after_it_was_bound_moves_no_focus()
    {
        User.Beside<BindingRow>("UP").Select();
        User.Press(KeyCode.DownArrow);
        var row = EventSystem.Selected;
        User.Press(KeyCode.Enter);
        User.Press(KeyCode.DownArrow, KeyCode.DownArrow, KeyCode.DownArrow);
        Assert.False(User.Sees(Prompt));
        Assert.Same(row, EventSystem.Selected);
    }

    [Fact]
    public void Nobody_can_bind_himself_out_of_the_pause_or_the_menus()
    {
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
    public void Who_joins_later_keeps_clear_of_the_keys_that_another_has_made_his_own()
    {
        Bind("RIGHT", KeyCode.E);
        User.Click("P2");
        Assert.Equal("I", Caps("UP"));
    }

    [Fact]
    public void Who_has_the_mouse_alone_is_asked_on_until_he_presses_a_key_that_no_friend_has()
    {
        InputSettingsManager.ShareAmong(Player.Defaults.Take(2));
        User.Click("P2");
        Tick("MOUSE");
        Tick("KEYBOARD");
        User.Click("KEYBOARD");
        Bind("RESTART CHECKPOINT", KeyCode.R);
        User.Press(KeyCode.Space);
        Assert.Equal("SPACE", Caps("RESTART CHECKPOINT"));
    }

    [Fact]
    public void A_gamepad_belongs_to_one_player_also_after_it_was_away()
    {
        var pad = Gamepads.Connect("Pad", "pad");
        User.Find("AUTOMATIC");
        Tick("GAMEPAD 1");
        Tick("KEYBOARD");
        Tick("GAMEPAD 1");
        Assert.Equal(["Pad"], DevicesOf(PlayerSlot.P1));

        User.Click("P2");
        Tick("GAMEPAD 1");
        Gamepads.Disconnect(pad);
        User.Find("NOT CONNECTED");
        Gamepads.Connect("Pad", "pad").MoveLeftStick(Vector2.Up);
        Host.Step();

        Assert.Equal(["Keyboard"], DevicesOf(PlayerSlot.P1));
        Assert.Equal(Vector2.Zero, ActionInputManager.GetPlayerInput(PlayerSlot.P1));
        Assert.Equal(Vector2.Up, SceneManager.Find<InputPreview>()!.DirectionUi.Direction);
    }

    [Fact]
    public void The_joystick_shows_in_the_chosen_corner_when_the_race_goes_on()
    {
        Tick("JOYSTICK");
        User.Click(SceneManager.FindAll<ListViewItem>().Single(row => row.Value is ScreenPosition.TopRight));
        Assert.Null(SceneManager.Find<OnScreenControl>());

        User.Press(KeyCode.Escape);
        Assert.True(User.CenterOf(SceneManager.Find<OnScreenControl>()!) is { x: > 1000, y: > 500 });
        Assert.Equal(ScreenPosition.TopRight, Saved.Input[PlayerSlot.P1].JoystickPosition);
    }

    [Fact]
    public void Tilt_is_offered_with_a_sensor_and_calibrated_when_it_is_first_ticked()
    {
        Assert.False(User.Sees("TILT"));
        Sensors.Hold(Vector3.Down);
        User.Click("P2");
        User.Click("P1");
        Tick("TILT");

        // The side on which the device was last held decides how the screen is turned. Laying it flat changes nothing.
        Sensors.Hold(Vector3.Left);
        Host.Step(0.1f);
        Sensors.Hold(new Vector3(0, 0.2f, 1));
        User.Click("CALIBRATE");
        Assert.Equal(0, TiltSteering.Read().Length, 0.001f);
        User.Click("SAVE");

        Assert.Equal(0, Clock.Scale);
        Assert.Equal((ScreenOrientation.LandscapeRight, false), (Saved.VideoSettings.Orientation, Saved.GyroSettings.TriggerCalibration));
        Assert.Equal(11.3f, Saved.GyroSettings.DeviceTilt, 0.1f);

        User.Press(KeyCode.Escape);
        Sensors.Hold(new Vector3(0.3f, 1, 1));
        Assert.NotEqual(Vector2.Zero, TiltSteering.Read());
        User.Click(GoogleIcons.screen_rotation);
        Assert.Equal(0, TiltSteering.Read().Length, 0.001f);
    }

    private IEnumerable<string> DevicesOf(PlayerSlot slot) => Saved.Input[slot].InputDevices.Select(device => device.name);

    private void Tick(string device) => User.Click(SceneManager.FindAll<DeviceRow>()
        .Single(row => row.GetComponentsInChildren<Label>().Any(label => label.Text == device)).Tick!);

    private void Bind(string action, KeyCode key)
    {
        User.Click(action);
        User.Find(Prompt);
        User.Press(key);
    }

    private string Caps(string action) =>
        string.Join(" ", User.Beside<BindingRow>(action).GetComponentsInChildren<Label>().Skip(1).Select(label => label.Text));

    private Vector2 Steering(KeyCode key)
    {
        Keyboard.Press(key);
        Host.Step();
        var direction = ActionInputManager.GetPlayerInput(PlayerSlot.P1);
        Keyboard.Release(key);
        return direction;
    }
}
