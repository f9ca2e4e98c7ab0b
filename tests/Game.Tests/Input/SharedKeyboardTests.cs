using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Input;

public sealed class SharedKeyboardTests : PausedLevelTest
{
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
    public void No_key_does_two_things_and_everybody_can_do_everything(int players, params string[] changes)
    {
        PlayerSlot[] racing = [.. Player.Defaults.Take(players).Select(player => player.Slot)];
        InputSettingsManager.ShareAmong(Player.Defaults.Take(players));
        foreach (var change in changes) Change(change);

        Assert.Equal(changes.LastOrDefault()?.Split(' ')[2], changes.Length > 0 ? Read(changes[^1]) : null);
        Assert.All(racing, slot => Assert.All(Bindable.Of(slot), action => Assert.NotEmpty(KeysOf(slot, action))));
        Assert.NotEmpty(KeysOf(All, Bindable.Of(All)[0]));
        var keys = racing.Append(All).SelectMany(slot => Bindable.Of(slot).SelectMany(action => KeysOf(slot, action))).ToList();
        Assert.Equal(keys.Distinct(), keys);
    }

    [Fact]
    public void Only_the_player_whose_keys_were_taken_gets_others_and_has_his_own_back_later()
    {
        InputSettingsManager.ShareAmong(Player.Defaults);
        Change("P2 UP I");
        Assert.Equal(["UpArrow", "I", "T", "Numpad8"], Ups());
        Change("P2 UP W");
        Assert.Equal(["UpArrow", "W", "I", "Numpad8"], Ups());
        Assert.Empty(Saved.ControllerMaps);

        static IEnumerable<string> Ups() => Player.Defaults.Select(player => Read($"{player.Slot} UP"));
    }

    /// <summary>A single player has both arrows and letters, and gets all of them back after friends have used some.</summary>
    [Fact]
    public void Keys_chosen_alone_are_all_there_again_when_the_others_are_gone()
    {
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

    /// <summary>They chose their keys alone or with another friend. The first of two players always steers with the arrows.</summary>
    [Theory]
    [InlineData("1", "P1 UP E", "2", "P2 UP T", "12")]
    [InlineData("12", "P1 UP E", "23", "P2 UP T", "12")]
    public void Two_who_chose_keys_without_each_other_have_a_part_of_the_keyboard_each(params string[] steps)
    {
        Play(steps);
        Assert.Equal(["E", "DownArrow", "LeftArrow", "RightArrow"], KeysOf(PlayerSlot.P1));
        Assert.Equal(["T", "S", "A", "D"], KeysOf(PlayerSlot.P2));
    }

    /// <summary>Alone, a player has two keys for each of the other directions. With three friends there's only room for one.</summary>
    [Theory]
    [InlineData("P1 UP T")]
    [InlineData("P1 RIGHT H")]
    [InlineData("P1 DOWN Numpad5")]
    public void Whatever_one_changed_alone_his_friends_have_a_whole_part_of_the_keyboard_each(string change)
    {
        Change(change);
        InputSettingsManager.ShareAmong(Player.Defaults);
        string[] parts = ["W S A D", "I K J L", "T G F H", "Numpad8 Numpad5 Numpad4 Numpad6"];
        Assert.All(Player.Defaults.Skip(1), friend => Assert.Contains(string.Join(" ", KeysOf(friend.Slot)), parts));
    }

    [Fact]
    public void Whoever_makes_way_has_letters_since_many_keyboards_have_no_digits_at_the_side()
    {
        Change("P1 UP T");
        InputSettingsManager.ShareAmong(Player.Defaults.Take(3));
        Assert.Equal(["W", "S", "A", "D"], KeysOf(PlayerSlot.P2));
    }

    [Fact]
    public void Keys_that_somebody_chose_before_he_took_the_mouse_alone_give_way_to_his_friends()
    {
        Play(["P1 LEFT S", "P1 RESTART_CHECKPOINT Backspace"]);
        DeviceChoice.Toggle(PlayerSlot.P1, SteeringDevices.Mouse);
        DeviceChoice.Toggle(PlayerSlot.P1, InputLibrary.Keyboard);
        InputSettingsManager.ShareAmong(Player.Defaults.Take(3));
        Assert.Equal(["W", "S", "A", "D"], KeysOf(PlayerSlot.P3));
        Assert.Equal("Backspace", Read("ALL RESTART_LEVEL"));
    }

    [Theory]
    [InlineData("P1 RESTART_CHECKPOINT R", "P1 RESTART_CHECKPOINT Space", "12")]
    [InlineData("P2 RESTART_CHECKPOINT R", "P1 RESTART_CHECKPOINT Space", "2", "P2 RESTART_CHECKPOINT B", "12", "P1 RESTART_CHECKPOINT R")]
    [InlineData("P2 LEFT A", "12", "P2 LEFT X", "1", "P1 RIGHT E", "12")]
    [InlineData("P2 UP S", "P2 LEFT H", "P1 RESTART_CHECKPOINT S")]
    [InlineData("P2 LEFT A", "P2 DOWN B", "ALL PAUSE A")]
    [InlineData("P2 RIGHT L", "P1 RIGHT O", "P2 DOWN B", "2")]
    [InlineData("P3 RESTART_CHECKPOINT RightControl", "13", "P1 RIGHT Numpad8", "4", "P3 UP I", "1", "P1 RIGHT V")]
    [InlineData("P2 RESTART_CHECKPOINT Q", "13", "P3 UP C", "P3 DOWN V", "P3 LEFT B", "P3 RIGHT N", "123")]
    public void A_key_that_is_put_back_counts_and_moves_no_other(string change, params string[] before)
    {
        Play(before);
        var (slot, pressed) = Parse(change);
        var others = Bindable.Of(slot).Where(action => action != pressed).ToList();
        var keys = others.SelectMany(action => KeysOf(slot, action)).ToList();
        Change(change);
        Assert.Equal(change.Split(' ')[2], Read(change));
        Assert.Equal(keys, others.SelectMany(action => KeysOf(slot, action)));
    }

    [Fact]
    public void A_key_under_all_that_gives_way_to_steering_is_back_when_the_steering_is_reset()
    {
        Change("P1 UP Backspace");
        Change("ALL NEXT_LEVEL N");
        Assert.Equal("", Read("ALL RESTART_LEVEL"));
        new Rebinding(PlayerSlot.P1, InputLibrary.Keyboard).Reset();
        Assert.Equal(("Backspace", "N"), (Read("ALL RESTART_LEVEL"), Read("ALL NEXT_LEVEL")));
    }

    [Fact]
    public void The_buttons_of_a_gamepad_make_way_in_the_same_manner()
    {
        Gamepads.Connect("Pad", "pad");
        var pad = InputLibrary.GetController(InputDeviceType.Joystick, 0)!;
        var (own, all) = (new Rebinding(PlayerSlot.P1, pad), new Rebinding(All, pad));
        all.Bind(all.Actions.Single(action => action.Title == "RESTART LEVEL"), new ElementBinding { ElementName = "Upper Button" });
        Assert.Equal("Left Button", own.ElementsOf(own.Actions[^1]).Single().ElementName);
        own.Bind(own.Actions[^1], new ElementBinding { ElementName = "Start" });
        Assert.Equal("Back", all.ElementsOf(all.Actions[0]).Single().ElementName);
    }

    [Fact]
    public void Whatever_was_put_on_a_button_is_there_at_the_next_start()
    {
        Gamepads.Connect("Pad", "pad");
        var all = new Rebinding(All, InputLibrary.GetController(InputDeviceType.Joystick, 0)!);
        string[] buttons = ["Back", "Left Button", "Left Shoulder", "Right Shoulder", "Left Trigger"];
        foreach (var (action, button) in all.Actions.Zip(buttons)) all.Bind(action, new ElementBinding { ElementName = button });
        Assert.Equal(buttons, all.Actions.Select(action => Saved.ControllerMaps.Single().Map.Bindings.Single(action.Matches).ElementName));
    }

    [Fact]
    public void A_button_that_another_player_chooses_for_himself_stays_as_it_is()
    {
        Gamepads.Connect("Pad", "pad");
        var pad = InputLibrary.GetController(InputDeviceType.Joystick, 0)!;
        Rebinding[] players = [new(PlayerSlot.P1, pad), new(PlayerSlot.P2, pad)];
        foreach (var player in players) player.Bind(player.Actions[^1], new ElementBinding { ElementName = "Left Button" });
        Assert.All(players, player => Assert.Equal("Left Button", player.ElementsOf(player.Actions[^1]).Single().ElementName));
    }

    /// <summary>A gamepad belongs to only one player at a time, and all who steer with the mouse or by tilting roll the same way.</summary>
    [Fact]
    public void Only_the_keyboard_is_shared_out()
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
    private static void Play(string[] steps)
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

    private static IEnumerable<string> KeysOf(PlayerSlot slot) =>
        Bindable.Of(slot).Take(4).Select(action => string.Join(" ", KeysOf(slot, action)));

    private static IEnumerable<KeyCode> KeysOf(PlayerSlot slot, Bindable action) =>
        new Rebinding(slot, InputLibrary.Keyboard).ElementsOf(action).Select(element => element.Key);
}
