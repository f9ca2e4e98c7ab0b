using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Input;

/// <summary>
/// A player alone steers with the arrows and W A S D alike. Players who share the keyboard have a part of it each: the arrows, W A S D,
/// I J K L and the number pad, in the order of the players. T F G H is spare.
/// </summary>
public sealed class SharedKeyboardTests : PausedLevelTest
{
    /// <summary>Has the actions that work for everybody, such as the pause.</summary>
    private const PlayerSlot All = PlayerSlot.None;

    /// <summary>"P2 UP I" assigns the key I to the second player's action "UP".</summary>
    [Theory]
    [InlineData(4)]
    [InlineData(4, "P2 UP I")]
    [InlineData(4, "P2 UP I", "P3 UP A", "P1 LEFT Numpad4", "P4 DOWN DownArrow")]
    [InlineData(4, "P1 UP D", "P1 DOWN G", "P1 LEFT K", "P1 RIGHT UpArrow", "P1 RESTART_CHECKPOINT Numpad5")]
    [InlineData(2, "P1 UP Q")]
    [InlineData(2, "P1 UP I", "P2 UP I")]
    [InlineData(3, "ALL RESTART_LEVEL I")]
    [InlineData(1, "ALL RESTART_LEVEL R")]
    [InlineData(1, "P1 RIGHT E", "ALL PAUSE W", "ALL NEXT_LEVEL S")]
    [InlineData(1, "P1 UP P", "ALL RESTART_LEVEL P")]
    [InlineData(2, "ALL PAUSE P", "P2 UP P")]
    public void All_actions_of_players_and_the_pause_have_keys_and_no_key_has_two_actions(int players, params string[] changes)
    {
        PlayerSlot[] racing = [.. Player.Defaults.Take(players).Select(player => player.Slot)];
        InputSettingsManager.ShareAmong(Player.Defaults.Take(players));
        foreach (var change in changes) Change(change);

        if (changes.Length > 0) AssertTookEffect(changes[^1]);
        Assert.All(racing, slot => Assert.All(Bindable.Of(slot), action => Assert.NotEmpty(KeysOf(slot, action))));
        Assert.NotEmpty(KeysOf(All, Bindable.Of(All)[0]));
        var keys = racing.Append(All).SelectMany(slot => Bindable.Of(slot).SelectMany(action => KeysOf(slot, action))).ToList();
        Assert.Equal(keys.Distinct(), keys);
    }

    [Fact]
    public void Only_the_player_whose_key_was_taken_gets_others_until_it_is_free_again()
    {
        // P2 takes I from P3, who moves to T F G H.
        InputSettingsManager.ShareAmong(Player.Defaults);
        Change("P2 UP I");
        Assert.Equal(["UpArrow", "I", "T", "Numpad8"], KeysForUp());
        Change("P2 UP W");
        Assert.Equal(["UpArrow", "W", "I", "Numpad8"], KeysForUp());
        Assert.Empty(Saved.ControllerMaps); // These are the default keys again.

        static IEnumerable<string> KeysForUp() => Player.Defaults.Select(player => Read($"{player.Slot} UP"));
    }

    [Fact]
    public void A_player_who_is_alone_again_gets_back_all_keys_that_friends_have_used()
    {
        // P1 only changed UP, and still steers left with A. So P2 doesn't get W A S D, but T F G H.
        Change("P1 UP E");
        InputSettingsManager.ShareAmong(Player.Defaults.Take(3));
        Assert.Equal(("LeftArrow A", "F", "J"), (Read("P1 LEFT"), Read("P2 LEFT"), Read("P3 LEFT")));

        InputSettingsManager.ShareAmong(Player.Defaults.Take(2));
        Change("P2 LEFT A");
        Change("P1 DOWN F");
        Assert.Equal(("LeftArrow", "A"), (Read("P1 LEFT"), Read("P2 LEFT")));

        InputSettingsManager.ShareAmong(Player.Defaults.Take(1));
        Assert.Equal(["E", "F", "LeftArrow A", "RightArrow D"], KeysOf(PlayerSlot.P1));
    }

    /// <summary>P1 and P2 change keys in different races, and then race together.</summary>
    [Theory]
    [InlineData("1", "P1 UP E", "2", "P2 UP T", "12")]
    [InlineData("12", "P1 UP E", "23", "P2 UP T", "12")]
    public void Players_who_changed_keys_in_different_races_have_a_part_of_the_keyboard_each(params string[] steps)
    {
        TakeSteps(steps);
        Assert.Equal(["E", "DownArrow", "LeftArrow", "RightArrow"], KeysOf(PlayerSlot.P1));
        Assert.Equal(["T", "S", "A", "D"], KeysOf(PlayerSlot.P2));
    }

    /// <summary>Alone, P1 has two keys for each direction that wasn't changed. With three friends, there is only room for one.</summary>
    [Theory]
    [InlineData("P1 UP T")]
    [InlineData("P1 RIGHT H")]
    [InlineData("P1 DOWN Numpad5")]
    public void Friends_have_a_whole_part_of_the_keyboard_each_whatever_a_player_changed_alone(string change)
    {
        Change(change);
        InputSettingsManager.ShareAmong(Player.Defaults);
        string[] parts = ["W S A D", "I K J L", "T G F H", "Numpad8 Numpad5 Numpad4 Numpad6"];
        Assert.All(Player.Defaults.Skip(1), friend => Assert.Contains(string.Join(" ", KeysOf(friend.Slot)), parts));
    }

    [Fact]
    public void The_second_player_gets_letters_since_many_keyboards_have_no_number_pad()
    {
        Change("P1 UP T");
        InputSettingsManager.ShareAmong(Player.Defaults.Take(3));
        Assert.Equal(["W", "S", "A", "D"], KeysOf(PlayerSlot.P2));
    }

    [Fact]
    public void Keys_of_a_player_who_changed_to_the_mouse_are_free_for_friends()
    {
        TakeSteps(["P1 LEFT S", "P1 RESTART_CHECKPOINT Backspace"]);
        DeviceChoice.Toggle(PlayerSlot.P1, SteeringDevices.Mouse);
        DeviceChoice.Toggle(PlayerSlot.P1, InputLibrary.Keyboard);

        // Only P2 and P3 share the keyboard, so they have its first two parts.
        InputSettingsManager.ShareAmong(Player.Defaults.Take(3));
        Assert.Equal(["W", "S", "A", "D"], KeysOf(PlayerSlot.P3));
        Assert.Equal("Backspace", Read("ALL RESTART_LEVEL")); // its default, which P1 had taken
    }

    /// <summary>The first text is the change that is tested, the others are steps before it. "12" is a race of P1 and P2.</summary>
    [Theory]
    [InlineData("P1 RESTART_CHECKPOINT R", "P1 RESTART_CHECKPOINT Space", "12")]
    [InlineData("P2 RESTART_CHECKPOINT R", "P1 RESTART_CHECKPOINT Space", "2", "P2 RESTART_CHECKPOINT B", "12", "P1 RESTART_CHECKPOINT R")]
    [InlineData("P2 LEFT A", "12", "P2 LEFT X", "1", "P1 RIGHT E", "12")]
    [InlineData("P2 UP S", "P2 LEFT H", "P1 RESTART_CHECKPOINT S")]
    [InlineData("P2 LEFT A", "P2 DOWN B", "ALL PAUSE A")]
    [InlineData("P2 RIGHT L", "P1 RIGHT O", "P2 DOWN B", "2")]
    [InlineData("P3 RESTART_CHECKPOINT RightControl", "13", "P1 RIGHT Numpad8", "4", "P3 UP I", "1", "P1 RIGHT V")]
    [InlineData("P2 RESTART_CHECKPOINT Q", "13", "P3 UP C", "P3 DOWN V", "P3 LEFT B", "P3 RIGHT N", "123")]
    public void Assigning_a_key_again_works_and_leaves_the_players_other_keys_alone(string change, params string[] before)
    {
        TakeSteps(before);
        var (slot, changedAction) = Parse(change);
        var otherActions = Bindable.Of(slot).Where(action => action != changedAction).ToList();
        var otherKeys = otherActions.SelectMany(action => KeysOf(slot, action)).ToList();

        Change(change);

        AssertTookEffect(change);
        Assert.Equal(otherKeys, otherActions.SelectMany(action => KeysOf(slot, action)));
    }

    [Fact]
    public void A_restart_key_that_gave_way_to_steering_is_back_when_the_steering_is_reset()
    {
        Change("P1 UP Backspace");
        Change("ALL NEXT_LEVEL N");
        Assert.Equal("", Read("ALL RESTART_LEVEL"));
        new Rebinding(PlayerSlot.P1, InputLibrary.Keyboard).Reset();
        Assert.Equal(("Backspace", "N"), (Read("ALL RESTART_LEVEL"), Read("ALL NEXT_LEVEL")));
    }

    [Fact]
    public void An_action_whose_gamepad_button_is_taken_moves_to_another_button()
    {
        Gamepads.Connect("Pad", "pad");
        var pad = InputLibrary.GetController(InputDeviceType.Joystick, 0)!;
        var (own, all) = (new Rebinding(PlayerSlot.P1, pad), new Rebinding(All, pad));
        var (restartCheckpoint, pause) = (own.Actions[^1], all.Actions[0]);

        // By default, the upper button leads back to the checkpoint, and "Start" pauses.
        all.Bind(all.Actions.Single(action => action.Title == "RESTART LEVEL"), new ElementBinding { ElementName = "Upper Button" });
        Assert.Equal("Left Button", own.ElementsOf(restartCheckpoint).Single().ElementName);
        own.Bind(restartCheckpoint, new ElementBinding { ElementName = "Start" });
        Assert.Equal("Back", all.ElementsOf(pause).Single().ElementName);
    }

    [Fact]
    public void Changed_gamepad_buttons_are_saved()
    {
        Gamepads.Connect("Pad", "pad");
        var all = new Rebinding(All, InputLibrary.GetController(InputDeviceType.Joystick, 0)!);
        string[] buttons = ["Back", "Left Button", "Left Shoulder", "Right Shoulder", "Left Trigger"];
        foreach (var (action, button) in all.Actions.Zip(buttons)) all.Bind(action, new ElementBinding { ElementName = button });
        Assert.Equal(buttons, all.Actions.Select(action => Saved.ControllerMaps.Single().Map.Bindings.Single(action.Matches).ElementName));
    }

    [Fact]
    public void Two_players_can_choose_the_same_button_of_their_gamepads()
    {
        Gamepads.Connect("Pad", "pad");
        var pad = InputLibrary.GetController(InputDeviceType.Joystick, 0)!;
        Rebinding[] players = [new(PlayerSlot.P1, pad), new(PlayerSlot.P2, pad)];
        foreach (var player in players) player.Bind(player.Actions[^1], new ElementBinding { ElementName = "Left Button" });
        Assert.All(players, player => Assert.Equal("Left Button", player.ElementsOf(player.Actions[^1]).Single().ElementName));
    }

    /// <summary>A gamepad belongs to one player at a time, and the mouse moves the marbles of all who chose it in one direction.</summary>
    [Fact]
    public void Only_the_keyboard_is_divided_among_players()
    {
        Gamepads.Connect("Pad", "pad");
        foreach (var slot in new[] { PlayerSlot.P1, PlayerSlot.P2 }) DeviceChoice.Toggle(slot, SteeringDevices.Mouse);
        InputSettingsManager.ShareAmong(Player.Defaults.Take(2));
        foreach (var device in new[] { InputLibrary.GetController(InputDeviceType.Joystick, 0)!, SteeringDevices.Mouse })
            Assert.Equal(Elements(PlayerSlot.P1, device), Elements(PlayerSlot.P2, device));

        static IEnumerable<string> Elements(PlayerSlot slot, InputController device) =>
            PlayerControls.MapsOf(slot, device).SelectMany(map => map.Bindings, (_, binding) => binding.ElementName);
    }

    /// <summary>A step such as "P2 UP I" changes a key. After a step such as "12", the first and the second player race.</summary>
    private static void TakeSteps(string[] steps)
    {
        foreach (var step in steps)
            if (step.Contains(' ')) Change(step);
            else InputSettingsManager.ShareAmong(Player.Defaults.Where(player => step.Contains($"{(int)player.Slot}")));
    }

    private static void Change(string change)
    {
        var (slot, action) = Parse(change);
        new Rebinding(slot, InputLibrary.Keyboard).Bind(action, new ElementBinding { Key = Enum.Parse<KeyCode>(change.Split(' ')[2]) });
    }

    private static void AssertTookEffect(string change) => Assert.Equal(change.Split(' ')[2], Read(change));

    /// <summary>The keys for the action in a text such as "P2 UP".</summary>
    private static string Read(string change)
    {
        var (slot, action) = Parse(change);
        return string.Join(" ", KeysOf(slot, action));
    }

    private static (PlayerSlot Slot, Bindable Action) Parse(string change)
    {
        var words = change.Split(' ');
        var slot = words[0] == "ALL" ? All : Enum.Parse<PlayerSlot>(words[0]);
        return (slot, Bindable.Of(slot).Single(action => action.Title == words[1].Replace('_', ' ')));
    }

    /// <summary>The keys for up, down, left and right.</summary>
    private static IEnumerable<string> KeysOf(PlayerSlot slot) =>
        Bindable.Of(slot).Take(4).Select(action => string.Join(" ", KeysOf(slot, action)));

    private static IEnumerable<KeyCode> KeysOf(PlayerSlot slot, Bindable action) =>
        new Rebinding(slot, InputLibrary.Keyboard).ElementsOf(action).Select(element => element.Key);
}
