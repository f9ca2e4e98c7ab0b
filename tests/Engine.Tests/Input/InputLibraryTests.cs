/*
 * Checks how players read actions such as "x" and "jump" from the controllers they were given. A
 * test hands a player a controller together with a map that binds keys or gamepad elements to
 * actions, then simulates input on the device and asks the player for the result. The last tests
 * cover the ids of gamepads, which have to stay stable when devices come and go.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Engine.Tests.Input;

public sealed class InputLibraryTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly InputPlayer player = InputLibrary.Players[0];

    public void Dispose() => host.Dispose();

    private static ControllerMap Map(params ElementBinding[] bindings)
    {
        var map = new ControllerMap();
        map.Bindings.AddRange(bindings);
        return map;
    }

    /// <summary>
    /// Two keys share the positive direction of "x" and one has the negative, which lets a test
    /// tell adding from combining.
    /// </summary>
    private static ControllerMap Keys() => Map(
        new ElementBinding { Action = "x", Key = KeyCode.D },
        new ElementBinding { Action = "x", Key = KeyCode.RightArrow },
        new ElementBinding { Action = "x", Key = KeyCode.A, Negative = true },
        new ElementBinding { Action = "jump", Key = KeyCode.Space });

    /// <summary>
    /// The left half of the stick is a separate element with values from 0 to 1, so it needs
    /// Negative to count as -1 to 0.
    /// </summary>
    private static ControllerMap Stick() => Map(
        new ElementBinding { Action = "x", ElementName = "Left Stick Right" },
        new ElementBinding { Action = "x", ElementName = "Left Stick Left", Negative = true },
        new ElementBinding { Action = "jump", ElementName = "Lower Button" });

    [Fact]
    public void Opposite_keys_cancel_out_and_two_for_one_direction_count_once()
    {
        player.Give(InputLibrary.Keyboard, Keys());
        Keyboard.Press(KeyCode.D);
        Keyboard.Press(KeyCode.RightArrow);
        Assert.Equal(1, player.GetAxis("x"));
        Keyboard.Press(KeyCode.A);
        // Right counts as 1 although two keys are down, and left as -1, which gives 0. Adding up
        // all three keys would give 1.
        Assert.Equal(0, player.GetAxis("x"));
    }

    [Fact]
    public void The_device_with_the_strongest_input_counts()
    {
        player.Give(InputLibrary.Keyboard, Keys());
        var pad = Gamepads.Connect("Pad", "guid");
        player.Give(InputLibrary.GetController(InputDeviceType.Joystick, 0)!, Stick());

        // Halfway from the dead zone, 0.15, to the rim.
        pad.MoveLeftStick(new Vector2(-0.575f, 0));
        Assert.Equal(-0.5f, player.GetAxis("x"), 1e-3f);
        Keyboard.Press(KeyCode.D);
        // The keyboard's 1 beats the stick's -0.5 because its absolute value is larger. The two
        // aren't added, which would give 0.5.
        Assert.Equal(1, player.GetAxis("x"));
    }

    [Fact]
    public void While_typing_keys_trigger_no_actions_not_even_the_last_one()
    {
        player.Give(InputLibrary.Keyboard, Keys());
        Keyboard.TextFieldActive = true;
        Keyboard.Press(KeyCode.Space);
        Keyboard.Press(KeyCode.D);
        Assert.False(player.GetButtonDown("jump"));
        Assert.Equal(0, player.GetAxis("x"));
        host.Step();

        // This time, the space key ends the typing.
        Keyboard.Release(KeyCode.Space);
        // The key goes down while the text field is still active, and the typing ends within the
        // same frame. The press must not show up as a jump, neither now nor after the next step.
        Keyboard.Press(KeyCode.Space);
        Keyboard.TextFieldActive = false;
        Assert.False(player.GetButtonDown("jump"));
        host.Step();
        Assert.False(player.GetButtonDown("jump"));

        // D is still held.
        Assert.Equal(1, player.GetAxis("x"));
    }

    [Fact]
    public void A_reconnected_gamepad_keeps_its_player_and_its_id()
    {
        var first = Gamepads.Connect("Pad", "one");
        Gamepads.Connect("Other", "two");
        var controller = InputLibrary.GetController(InputDeviceType.Joystick, 0)!;
        player.Give(controller, Stick());

        // The controller outlives its gamepad: it leaves the list and reads as not pressed, but
        // the player keeps it and its map.
        Gamepads.Disconnect(first);
        Assert.False(controller.Connected);
        Assert.False(player.GetButtonDown("jump"));
        Assert.DoesNotContain(controller, InputLibrary.Controllers);

        Gamepads.Connect("Third", "three");
        // The same name and hardware id lead back to the first controller, so the jump works
        // without another call of Give. "Third" came before it and still didn't get the id 0, as
        // that stays taken.
        Gamepads.Connect("Pad", "one").Set(GamepadElement.LowerButton, 1);
        Assert.True(player.GetButtonDown("jump"));

        // The first two keep the ids 0 and 1.
        Assert.Equal("Third", InputLibrary.GetController(InputDeviceType.Joystick, 2)!.Name);
    }

    [Fact]
    public void A_gamepad_gets_the_id_that_was_stored_for_it()
    {
        // The id is reserved before any gamepad is there. "Stranger" connects first but has to
        // take 1.
        InputLibrary.FindOrReserveGamepad("Pad", "mine", 0);
        Gamepads.Connect("Stranger", "other");
        Gamepads.Connect("Pad", "mine");
        Assert.Equal(("mine", "other"),
            (InputLibrary.GetController(InputDeviceType.Joystick, 0)!.HardwareId,
                InputLibrary.GetController(InputDeviceType.Joystick, 1)!.HardwareId));
    }
}
