/*
 * Checks which keys, gamepads and mice steer which player once settings are passed to
 * PlayerControls.Apply. Most tests follow one path: apply settings, press keys or hold sticks, and
 * read each player's direction. Where there are several gamepads, they are held in different
 * directions, so the vector that a player gets tells whose gamepad it is. The assignment depends
 * on earlier calls and connections as well as on the latest settings, so the order of Apply,
 * Connect and Disconnect within a test is part of what it tests.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Xunit;

namespace Rollendra.Game.Tests.Input;

public sealed class PlayerControlsTests : IDisposable
{
    /// <summary>
    /// The input devices are static, while xUnit creates an instance of this class for each test.
    /// So each test begins with a host of its own.
    /// </summary>
    private readonly HeadlessHost host = new();

    /// <summary>
    /// Runs after the field above is set, so the host exists when the default settings are applied.
    /// Gamepads that a test connects before its own Apply are therefore handed out under these
    /// defaults.
    /// </summary>
    public PlayerControlsTests() => PlayerControls.Apply(new PlayerControlSettings());

    public void Dispose() => host.Dispose();

    /// <summary>A player's changed keys for movement, of which there is only one.</summary>
    private static StoredControllerMap Changed(PlayerSlot slot, ElementBinding movement) => new()
    {
        Slot = slot,
        Device = InputDevice.For(InputLibrary.Keyboard),
        Map = new ControllerMap { Category = DefaultMaps.Movement, Bindings = { movement } },
    };

    /// <summary>A gamepad as the settings store it.</summary>
    private static InputDevice Stored(string hardwareId, int id) =>
        new() { name = "Pad", type = InputDeviceType.Joystick, id = id, hardwareId = hardwareId };

    /// <summary>
    /// Where a test names no player, P1 is meant.
    /// </summary>
    private static Vector2 Direction(PlayerSlot slot = PlayerSlot.P1) => ActionInputManager.GetPlayerInput(slot);

    [Fact]
    public void Arrows_and_letters_steer_and_a_diagonal_is_no_faster()
    {
        Keyboard.Press(KeyCode.UpArrow);
        Assert.Equal(new Vector2(0, 1), Direction());
        Keyboard.Press(KeyCode.D);
        // Up and right together would be (1, 1) with a length of 1.414. Scaled to length 1, each
        // part is 1/√2 ≈ 0.70711. The number is rounded, hence the comparison with the operator.
        Assert.True(Direction() == new Vector2(0.70711f, 0.70711f));
        Assert.Equal(Vector2.Zero, Direction(PlayerSlot.None));
        // A slot that isn't defined must give no direction rather than an exception.
        Assert.Equal(Vector2.Zero, Direction((PlayerSlot)9));
    }

    [Fact]
    public void Players_who_share_the_keyboard_get_keys_of_their_own()
    {
        // P3 comes first in the list, yet P1 gets the arrows: the parts of the keyboard go by
        // slot, not by the order of the list. P1 also loses W, or the result below would be a
        // diagonal.
        PlayerControls.Apply(new PlayerControlSettings { Racing = [PlayerSlot.P3, PlayerSlot.P1] });
        Keyboard.Press(KeyCode.LeftArrow);
        Keyboard.Press(KeyCode.W);
        Assert.Equal(new Vector2(-1, 0), Direction());
        Assert.Equal(new Vector2(0, 1), Direction(PlayerSlot.P3));
    }

    /// <summary>The mouse can only steer, and only in races. A gamepad that isn't connected is of no use at all.</summary>
    [Theory]
    [InlineData("W A S D R", PlayerSlot.P2)] // after the arrows; R is for the checkpoint
    [InlineData("I J K L U", PlayerSlot.P1, PlayerSlot.P2)] // P1 has the arrows, W A S D and R already.
    public void A_mouse_player_also_gets_keys_but_none_that_a_friend_uses(string keys, params PlayerSlot[] racing)
    {
        // P1's keys under the default settings. They must be the same afterwards, whether P1 races
        // or not.
        var before = KeysOf(PlayerSlot.P1);
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = racing,
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>>
            {
                [PlayerSlot.P2] = [InputDevice.For(SteeringDevices.Mouse), Stored("away", 0)],
            },
        });
        // Compares the end only, because P2 also has the arrows when racing alone. The keyboard
        // isn't among the chosen devices, so these keys are given in addition.
        Assert.EndsWith(keys, KeysOf(PlayerSlot.P2));
        Assert.Equal(before, KeysOf(PlayerSlot.P1));

        static string KeysOf(PlayerSlot slot) => string.Join(" ",
            PlayerControls.PlayerOf(slot).GetMaps(InputLibrary.Keyboard).SelectMany(map => map.Bindings).Select(DeviceNames.NameOf));
    }

    [Fact]
    public void On_a_foreign_keyboard_default_keys_keep_their_places_and_chosen_keys_their_letters()
    {
        // A French keyboard: the letters in the places of American ones.
        Keyboard.KeyAtPositionOf = static letter => letter switch
        {
            KeyCode.Q => KeyCode.A,
            KeyCode.W => KeyCode.Z,
            KeyCode.A => KeyCode.Q,
            _ => letter,
        };
        PlayerControls.Apply(new PlayerControlSettings { Racing = [PlayerSlot.P1, PlayerSlot.P2] });
        // The defaults W A S D and Q go through the mapping above: W becomes Z, A becomes Q, S and
        // D stay, and Q, for the checkpoint, becomes A.
        Assert.Equal(["Z", "Q", "S", "D", "A"], KeysOf(PlayerSlot.P2));

        // The last key leads back to the checkpoint. It is A by default, or Q if the player steers with A.
        Choose(new ElementBinding { Action = InputActions.Vertical, Key = KeyCode.W });
        // One changed movement key replaces all four default ones, so two keys are left. W is
        // shown as chosen; if it went through the mapping, it would be Z.
        Assert.Equal(["W", "A"], KeysOf(PlayerSlot.P2));
        Choose(new ElementBinding { Action = InputActions.Horizontal, Negative = true, Key = KeyCode.A });
        Assert.Equal(["A", "Q"], KeysOf(PlayerSlot.P2));

        static void Choose(ElementBinding movement) => PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = [PlayerSlot.P1, PlayerSlot.P2],
            ChangedMaps = [Changed(PlayerSlot.P2, movement)],
        });

        static IEnumerable<string> KeysOf(PlayerSlot slot) =>
            PlayerControls.MapsOf(slot, InputLibrary.Keyboard).SelectMany(map => map.Bindings).Select(DeviceNames.NameOf);
    }

    [Fact]
    public void Gamepads_that_nobody_chose_go_to_the_players_in_turn_and_stay_with_them()
    {
        // The settings are applied before any gamepad exists, so connecting one must be enough to
        // assign it.
        PlayerControls.Apply(new PlayerControlSettings { Racing = [PlayerSlot.P1, PlayerSlot.P2] });
        var first = Gamepads.Connect("Pad", "one");
        var second = Gamepads.Connect("Pad", "two");
        first.MoveLeftStick(new Vector2(1, 0));
        // Uses the directional pad instead of the stick, so both are shown to steer.
        second.Set(GamepadElement.PadUp, 1);
        Assert.Equal(new Vector2(1, 0), Direction());
        Assert.Equal(new Vector2(0, 1), Direction(PlayerSlot.P2));

        Gamepads.Disconnect(first);
        // P1 is left without a gamepad and must not take the one that P2 is using.
        Assert.Equal((Vector2.Zero, Vector2.Up), (Direction(), Direction(PlayerSlot.P2)));

        // P1 doesn't keep the gamepad of P2 after a race alone.
        StartRace(PlayerSlot.P1);
        // In the race alone, P2's gamepad was free for P1 to use. It has to go back to P2 now, and
        // the gamepad "one" must find P1 again when it returns.
        StartRace(PlayerSlot.P1, PlayerSlot.P2);
        Gamepads.Connect("Pad", "one").MoveLeftStick(Vector2.Right);
        Assert.Equal((Vector2.Right, Vector2.Up), (Direction(), Direction(PlayerSlot.P2)));

        static void StartRace(params PlayerSlot[] racing) => PlayerControls.Apply(new PlayerControlSettings { Racing = racing });
    }

    [Fact]
    public void A_new_gamepad_replaces_an_unplugged_one_which_is_then_free_for_others()
    {
        // P1 gets this gamepad and loses it at once, but it is remembered as P1's until another
        // takes its place.
        Gamepads.Disconnect(Gamepads.Connect("Pad", "one"));
        Gamepads.Connect("Pad", "two").MoveLeftStick(Vector2.Up);
        Gamepads.Connect("Pad", "one").MoveLeftStick(Vector2.Right);
        // Exactly up: if the returning gamepad also steered P1, its push to the right would show.
        Assert.Equal(Vector2.Up, Direction());

        // When P2 joins, the gamepad "one" is free and goes to P2, while P1 keeps the replacement.
        PlayerControls.Apply(new PlayerControlSettings { Racing = [PlayerSlot.P1, PlayerSlot.P2] });
        Assert.Equal((Vector2.Up, Vector2.Right), (Direction(), Direction(PlayerSlot.P2)));
    }

    /// <summary>"12" stands for a race of the first two.</summary>
    [Theory]
    [InlineData(PlayerSlot.P1, "12", "2", "12")]
    [InlineData(PlayerSlot.P3, "12", "3", "23")]
    [InlineData(PlayerSlot.P1, "12", "3", "23", "123")]
    public void A_player_who_sat_out_gets_his_gamepad_back_but_nobody_else_takes_it_from_a_friend(PlayerSlot owner, params string[] races)
    {
        Gamepads.Connect("Pad", "one").MoveLeftStick(Vector2.Up);
        // Each digit is the number of a slot, so '2' - '0' = 2 gives P2. In the last case, the
        // gamepad goes from P1 to P3 in race "3", stays with P3 in "23" although P2 joins, and
        // returns to P1 in "123".
        foreach (var race in races)
            PlayerControls.Apply(new PlayerControlSettings { Racing = [.. race.Select(digit => (PlayerSlot)(digit - '0'))] });
        // Expects one owner among those who race now, so a gamepad that steers two players also
        // fails.
        Assert.Equal([owner], PlayerControls.Racing.Where(slot => Direction(slot) == Vector2.Up));
    }

    /// <summary>Until the first player's own gamepad is connected, that player steers with the friend's.</summary>
    [Theory]
    [InlineData(PlayerSlot.P2, PlayerSlot.P1, PlayerSlot.P2)]
    [InlineData(PlayerSlot.P1, PlayerSlot.P1)] // Without a friend in the race, P1 steers with both.
    public void A_player_who_connects_his_own_gamepad_leaves_the_lent_one_to_a_friend(PlayerSlot userOfLentPad, params PlayerSlot[] racing)
    {
        var settings = new PlayerControlSettings
        {
            Racing = racing,
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>> { [PlayerSlot.P1] = [Stored("own", 0)] },
        };
        // P1's chosen gamepad isn't connected yet, which is why the friend's is lent to P1 below.
        PlayerControls.Apply(settings);
        Gamepads.Connect("Pad", "friend").MoveLeftStick(Vector2.Up);
        Assert.Equal(Vector2.Up, Direction());

        // It stays like this in the next level, when the player also chooses another device, and when the own gamepad is disconnected
        // again.
        var own = Gamepads.Connect("Pad", "own");
        // No settings were applied since the connection, so plugging in the gamepad must itself
        // move the lent one. The own gamepad's stick is never moved, so an upward direction can
        // only come from the lent one.
        AssertWhoUsesLentPad();
        PlayerControls.Apply(settings);
        AssertWhoUsesLentPad();
        PlayerControls.Apply(settings with
        {
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>>
            {
                [PlayerSlot.P1] = [Stored("own", 0), InputDevice.For(SteeringDevices.Mouse)],
            },
        });
        AssertWhoUsesLentPad();
        // Losing the own gamepad must not take the lent one back from P2.
        Gamepads.Disconnect(own);
        AssertWhoUsesLentPad();

        void AssertWhoUsesLentPad() => Assert.Equal([userOfLentPad], racing.Where(slot => Direction(slot) == Vector2.Up));
    }

    [Fact]
    public void A_player_who_chooses_a_gamepad_gives_the_lent_one_back()
    {
        var lent = Gamepads.Connect("Pad", "lent");
        Gamepads.Connect("Pad", "own").MoveLeftStick(Vector2.Right);
        // The gamepad connected first went to P1. The second is already held to the right, so zero
        // shows that it steers nobody's marble for P1.
        Assert.Equal(Vector2.Zero, Direction());
        PlayerControls.Apply(new PlayerControlSettings
        {
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>> { [PlayerSlot.P1] = [Stored("own", 1)] },
        });
        // Moved only now, so that a gamepad still lent to P1 would turn the expected right into a
        // diagonal.
        lent.MoveLeftStick(Vector2.Up);
        Assert.Equal(Vector2.Right, Direction());
    }

    [Fact]
    public void A_gamepad_goes_to_the_player_who_changed_its_buttons()
    {
        // With nobody racing, neither gamepad gets an owner on connection. Otherwise an earlier
        // assignment could decide the result instead of the changed buttons.
        PlayerControls.Apply(new PlayerControlSettings { Racing = [] });
        Gamepads.Connect("Pad", "one").MoveLeftStick(Vector2.Right);
        Gamepads.Connect("Pad", "two").MoveLeftStick(Vector2.Up);
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = [PlayerSlot.P1, PlayerSlot.P2],
            ChangedMaps = [new StoredControllerMap { Slot = PlayerSlot.P1, Device = Stored("two", 0) }],
        });
        Assert.Equal((Vector2.Up, Vector2.Right), (Direction(), Direction(PlayerSlot.P2)));
    }

    [Theory]
    [InlineData("one", "two")]
    [InlineData("two", "one")]
    public void Gamepads_that_are_connected_at_the_start_go_to_the_same_players_every_time(params string[] order)
    {
        // Ends the host from the constructor, where settings were already applied, to connect
        // gamepads before the first Apply of a new one. Dispose runs again after the test, so the
        // host must allow a second call.
        host.Dispose();
        using var start = new HeadlessHost();
        // The direction follows the gamepad's hardware id, not its place in the order. So both
        // cases expect the same result: "one" steers P1.
        foreach (var make in order) Gamepads.Connect("Pad", make).MoveLeftStick(make == "one" ? Vector2.Right : Vector2.Up);
        PlayerControls.Apply(new PlayerControlSettings { Racing = [PlayerSlot.P1, PlayerSlot.P2] });
        Assert.Equal((Vector2.Right, Vector2.Up), (Direction(), Direction(PlayerSlot.P2)));
    }

    /// <summary>P1 chose the gamepad "first", and P2 "second". Earlier versions could store both under the same id.</summary>
    [Theory]
    [InlineData(0, 1, "first", "second")]
    [InlineData(0, 1, "second", "first")]
    [InlineData(1, 0, "first", "second")]
    [InlineData(1, 2, "second", "first")]
    [InlineData(0, 0, "second", "first")]
    [InlineData(0, 1, "second")]
    [InlineData(0, 0, "second")]
    [InlineData(0, 0, "first")]
    public void Chosen_gamepads_belong_to_their_players_whichever_is_connected_first(int firstId, int secondId, params string[] connected)
    {
        // The default settings are still in force here, so a gamepad may first go to the wrong
        // player. The Apply below has to correct that.
        foreach (var pad in connected) Gamepads.Connect("Pad", pad).MoveLeftStick(pad == "first" ? Vector2.Right : Vector2.Up);
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = [PlayerSlot.P1, PlayerSlot.P2],
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>>
            {
                [PlayerSlot.P1] = [Stored("first", firstId)],
                [PlayerSlot.P2] = [Stored("second", secondId)],
            },
        });

        // A player whose gamepad is missing must get zero and not borrow the friend's. With both
        // stored under id 0 and just "second" connected, the hardware id has to decide: P1 gets
        // zero and P2 goes up.
        Assert.Equal(connected.Contains("first") ? Vector2.Right : Vector2.Zero, Direction());
        Assert.Equal(connected.Contains("second") ? Vector2.Up : Vector2.Zero, Direction(PlayerSlot.P2));
    }

    [Fact]
    public void A_chosen_gamepad_belongs_to_its_player_even_if_it_is_connected_later()
    {
        var chosen = new InputDevice { name = "Pad", type = InputDeviceType.Joystick, id = 3, hardwareId = "mine" };
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = [PlayerSlot.P1, PlayerSlot.P2],
            Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>> { [PlayerSlot.P2] = [chosen] },

            // P1 once changed the buttons of such a gamepad. This would only count if nobody had chosen it.
            ChangedMaps = [new StoredControllerMap { Slot = PlayerSlot.P1, Device = chosen with { id = 0 } }],
        });
        Gamepads.Connect("Pad", "mine").MoveLeftStick(new Vector2(0, -1));
        Assert.Equal(new Vector2(0, -1), Direction(PlayerSlot.P2));
        // The gamepad takes the stored id 3, although it is the only one connected. Single also
        // fails if P2 has another controller in this list.
        Assert.Equal(3, InputLibrary.GetPlayer("P2")!.Controllers.Single().Id);
        Assert.Equal(Vector2.Zero, Direction());
    }

    [Fact]
    public void Changed_keys_for_movement_replace_only_the_default_ones_for_movement()
    {
        var space = new ElementBinding { Action = InputActions.Vertical, Key = KeyCode.Space };
        PlayerControls.Apply(new PlayerControlSettings { ChangedMaps = [Changed(PlayerSlot.P1, space)] });
        Keyboard.Press(KeyCode.Space);
        // The right arrow is a default movement key and must have no effect now, or the direction
        // would be a diagonal. R belongs to another action and must still work.
        Keyboard.Press(KeyCode.RightArrow);
        Keyboard.Press(KeyCode.R);
        Assert.Equal(new Vector2(0, 1), Direction());
        Assert.True(InputLibrary.GetPlayer("P1")!.GetButtonDown(InputActions.RestartCheckpoint));
    }

    [Fact]
    public void The_keyboard_and_gamepads_can_pause_the_game()
    {
        Keyboard.Press(KeyCode.Escape);
        Assert.True(InputLibrary.SystemPlayer.GetButtonDown(InputActions.Pause));
        Assert.False(InputLibrary.SystemPlayer.GetButtonDown(InputActions.UiBack));
        // Ends the frame in which Escape went down. Without this step, the last check could pass
        // because of Escape and not because of the gamepad.
        host.Step();
        Gamepads.Connect("Pad", "one").Set(GamepadElement.Start, 1);
        Assert.True(InputLibrary.SystemPlayer.GetButtonDown(InputActions.Pause));
    }

    /// <summary>The hint on how to steer names all keys, or the stick, in the first list of a device's bindings.</summary>
    [Fact]
    public void The_first_bindings_of_a_device_are_only_for_movement()
    {
        var pad = Gamepads.Connect("Pad", "one");
        var player = InputLibrary.GetPlayer("P1")!;
        // The first map must hold just the movement keys. A key for another action in it would
        // raise the count above 8 and would appear in the hint.
        var keys = player.GetMaps(InputLibrary.Keyboard)[0].Bindings;
        Assert.Equal(8, keys.Count); // the arrows, and W A S D

        var controller = player.GetController(InputDeviceType.Joystick, 0)!;
        var names = player.GetMaps(controller)[0].Bindings.ConvertAll(binding => binding.ElementName);
        Assert.All(names, name => Assert.True(Gamepad.TryFind(name, out _)));
        // The stick must come before other elements with "right" in their names, since the first
        // match is the one that counts.
        Assert.Equal("Left Stick Right", names.First(name => name.Contains("right", StringComparison.OrdinalIgnoreCase)));
        Assert.True(pad.Connected);
    }
}
