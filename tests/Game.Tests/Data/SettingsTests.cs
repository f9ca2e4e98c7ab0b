/*
 * Checks how settings are read from App.json, corrected and saved, and how a ball's skin follows
 * from them. A test puts a JSON text into a temporary folder, or starts without one, and compares
 * the values that Load returns. After a save it calls Load again, which builds a new manager and
 * so sees only what reached the disk. The constructor and Dispose run around each test and
 * redirect the data folder. The skin templates and the log of LoggedSkin are static, and therefore
 * outlive a single test.
 */
using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class SettingsTests : IDisposable
{
    private const string Folder = "Entities/Actor/Skins/";

    /// <summary>A skin that records when it's attached to a ball and detached from it.</summary>
    private sealed class LoggedSkin : Skin
    {
        /// <summary>
        /// Static because the template's factory creates the skins, so a test has no instance to
        /// ask. Entries of an earlier test would remain, so the list has to be cleared before its
        /// content is compared.
        /// </summary>
        [NotStored] public static readonly List<string> Calls = [];
        protected override void OnAttached() => Calls.Add($"{SceneObject.Name} on");
        /// <summary>
        /// Looks at IsAlive during the call, because the order of detaching and destroying can't be
        /// seen afterwards.
        /// </summary>
        protected override void OnDetached() => Calls.Add($"{SceneObject.Name} off, {(SceneObject.IsAlive ? "alive" : "gone")}");
        protected override void OnBallBreaks(Vector3 force) { }
        protected override void OnBallFalls() { }
        protected override void OnBallHit(Vector3 normal, float power) { }
        protected override void OnEntityRevived() { }
    }

    private readonly TemporaryFolder temp = new();
    /// <summary>
    /// Field initializers run before the constructor's body, so this still holds the folder from
    /// before the redirection.
    /// </summary>
    private readonly string dataBefore = Application.DataFolder;

    /// <summary>
    /// Runs once, before the first instance is made, and skips names that are already registered.
    /// The templates have capital letters while the test chooses "red coat", so a skin must be
    /// found regardless of case.
    /// </summary>
    static SettingsTests()
    {
        foreach (var name in new[] { "Red Coat", "Blue Coat" })
            if (!TemplateRegistry.Exists(Folder + name))
                TemplateRegistry.Register(Folder + name, () => new SceneObject(name).AddComponent<LoggedSkin>().SceneObject);
    }

    /// <summary>
    /// Load gives App.json a full path, but the preferences that a save writes to prefs.json follow
    /// the data folder.
    /// </summary>
    public SettingsTests() => Application.UseDataFolder(temp.Path);

    public void Dispose()
    {
        // Goes first, so that the application doesn't point to the temporary folder once that is
        // disposed.
        Application.UseDataFolder(dataBefore);
        temp.Dispose();
    }

    /// <summary>
    /// The last argument turns off saving in the background. The file is thus complete when Save
    /// returns, and the next Load can read it.
    /// </summary>
    private SettingsDataManager Load()
    {
        var manager = new SettingsDataManager(new Data<AppSetttings>(new FileJsonLayer { Path = temp["App.json"] }, () => new(), false));
        manager.Load();
        return manager;
    }

    [Fact]
    public void Missing_and_unknown_settings_get_their_defaults()
    {
        temp.WithFiles("""
            App.json={ "ArenaTime": 90, "raceSettings": [], "Skins": { "P2": "mace" },
                "Input": { "P1": { "InputDevices": [{ "type": 7 }] } } }
            """);
        var settings = Load().Value;

        // All values but the time and the mace are defaults. There is no device of type 7.
        Assert.Equal((90, true, 3), (settings.ArenaTime, settings.HintsEnabled, settings.CommunityPromptTries));
        // An empty list of players isn't accepted: the first player takes part.
        Assert.Equal([PlayerSlot.P1], settings.RacePlayers.Select(player => player.Slot));
        Assert.Equal(["default", "mace", "default", "default"], settings.Skins.OrderBy(entry => entry.Key).Select(entry => entry.Value));
        // Covers two cases: P1 loses its only device because the type is unknown, and the other
        // three slots aren't in the file. Each of the four ends up with exactly one device.
        Assert.Equal(4, settings.Input.Count(entry => entry.Value.InputDevices.Count == 1));
        Assert.Equal("Main", settings.BuilderSettings.LayoutSettings.Layout.Left!.Item.Id);
    }

    [Fact]
    public void Settings_without_players_or_with_an_unusable_scale_are_corrected()
    {
        // Neither 'None' nor 9 is a player, so both lists have no usable entry and fall back to
        // one racer and two arena players. The scale of 50 isn't limited to the nearest valid
        // value but replaced by 0.5, just like the unreadable "wide" in the next test.
        temp.WithFiles("App.json={ 'raceSettings': ['None', 9], 'ArenaSettings': [9], 'CanvasScale': 50 }");
        var settings = Load().Value;
        Assert.Equal((1, 2, 0.5f), (settings.RacePlayers.Length, settings.ArenaPlayers.Length, settings.CanvasScale));
    }

    [Fact]
    public void An_invalid_value_does_not_affect_the_others()
    {
        LoggedErrors.Expect("Exception");
        const string odd = """
            { "ArenaTime": 90, "CameraMode": "Drone", "Skins": { "P1": null, "P2": "mace" }, "SoundSettings": null, "CanvasScale": "wide" }
            """;
        temp.WithFiles("App.json=" + odd);
        var manager = Load();
        Assert.Equal((90, CameraManager.Mode.Splitscreen, 0.5f),
            (manager.Value.ArenaTime, manager.Value.CameraMode, manager.Value.CanvasScale));
        // A null counts as missing, both for a single entry such as P1's skin and for a whole
        // group such as the sound settings.
        Assert.Equal(("default", "mace", 1f),
            (manager.Value.Skins[PlayerSlot.P1], manager.Value.Skins[PlayerSlot.P2], manager.Value.SoundSettings.MasterVolume));

        // Loading alone leaves the file as it is. Only the save replaces it, and first keeps the
        // odd text under another name, so that nothing the player wrote is lost.
        Assert.Contains("App.json=" + odd, temp.Files());
        manager.Save();
        Assert.Contains("App.json.unreadable=" + odd, temp.Files());
    }

    /// <summary>
    /// Every list contains all kinds of invalid entries, which are removed. A player without a device gets the keyboard, a gamepad belongs
    /// to the first player who lists it, and equal ids of different gamepads are changed.
    /// </summary>
    [Fact]
    public void Invalid_controls_are_removed_or_replaced_by_defaults()
    {
        LoggedErrors.Expect("Exception");
        // One of the controller maps survives, the first for P1's keyboard, and in it one binding:
        // "Vertical" on I. The key 999, "Nowhere" and the action "Fly" are dropped, and each
        // direction left without a key gets its default keys, which makes seven bindings in all.
        temp.WithFiles("""
            App.json={
                "ArenaTime": 90, "raceSettings": ["P2", null, "P2", 7, "P9", {}], "GyroSettings": { "DeviceTilt": 999 },
                "Input": {
                    "P1": { "InputDevices": [
                        null, 5, { "type": 7 }, { "type": "Keyboard", "id": 999 }, { "type": "Keyboard" }, { "type": 0 },
                        { "type": "Joystick", "id": 0, "hardwareId": "a" }, { "type": "Joystick", "id": 0, "hardwareId": "a" },
                        { "type": "Joystick", "id": -1, "hardwareId": "b" }, { "type": "Custom", "id": 12 }] },
                    "P2": { "InputDevices": [
                        { "type": "Joystick", "id": 0, "hardwareId": "b" }, { "type": "Joystick", "hardwareId": "a" },
                        { "type": "Joystick", "id": 1, "hardwareId": "b" }] },
                    "P3": { "InputDevices": 5 }, "P4": null, "P9": {}, "None": {}, "8": {} },
                "ControllerMaps": [
                    null, 5, {}, { "Map": null }, { "Slot": 9, "Map": { "Category": "Movement" } },
                    { "Slot": "P1", "Device": { "type": "Keyboard" }, "Map": { "Category": "Movement", "Bindings": [
                        null, 5, { "Action": "Vertical", "Key": "I" }, { "Action": "Vertical", "Key": 999, "Negative": true },
                        { "Action": "Horizontal", "Key": "Nowhere" }, { "Action": "Fly", "Key": "F" }, { "Key": {} } ] } },
                    { "Slot": "P1", "Device": { "type": "Keyboard" }, "Map": { "Category": "Movement" } },
                    { "Slot": "P2", "Device": { "type": "Keyboard" }, "Map": { "Category": "Movement", "Bindings": 5 } }],
                "BuilderSettings": {
                    "Bindings": [null, { "action": "focusCamera", "code": "P" }, { "action": "deleteBlock", "code": 999 }] } }
            """);
        // Saves the corrected settings and reads them again, so the checks below also show that
        // the corrections survive being stored.
        var manager = Load();
        manager.Save();
        var settings = Load().Value;

        // The tilt of 999 becomes the default, 40. P1 has the gamepad 0, so those of P2 get other ids.
        Assert.Equal((90, 40f), (settings.ArenaTime, settings.GyroSettings.DeviceTilt));
        // Of the six entries only "P2" names a player, and its repetition is removed as well.
        Assert.Equal([PlayerSlot.P2], settings.RaceSettings);
        // P1's keyboard entries merge into one with id 0, and the repeated gamepad "a" counts
        // once. Its "b" has the invalid id -1, so that entry is dropped and doesn't claim the
        // gamepad for P1. P2 loses "a" to P1, and its ids 0 and 1 come out as 1 and 2. P3 and P4
        // have no usable list and get the keyboard.
        Assert.Equal(["Keyboard 0 keyboard, Joystick 0 a", "Joystick 1 b, Joystick 2 b", "Keyboard 0 keyboard", "Keyboard 0 keyboard"],
            settings.Input.OrderBy(entry => entry.Key).Select(entry =>
                string.Join(", ", entry.Value.InputDevices.Select(device => $"{device.type} {device.id} {device.hardwareId}"))));

        // All keys but the first are defaults.
        Assert.Equal([KeyCode.I, KeyCode.DownArrow, KeyCode.S, KeyCode.LeftArrow, KeyCode.A, KeyCode.RightArrow, KeyCode.D],
            Assert.Single(settings.ControllerMaps).Map.Bindings.OrderByDescending(binding => binding.Action)
                .ThenBy(binding => binding.Action == InputActions.Vertical ? binding.Negative : !binding.Negative)
                .Select(binding => binding.Key));

        // The editor has 13 commands.
        Assert.Equal((13, KeyCode.P, KeyCode.Delete), (settings.BuilderSettings.Bindings.Count,
            CodeOf("focusCamera"), CodeOf("deleteBlock")));

        // Single also fails if an action is missing or bound twice, so a default must replace the
        // invalid code 999 and not stand beside it.
        KeyCode CodeOf(string action) => settings.BuilderSettings.Bindings.Single(binding => binding.action == action).code;
    }

    [Fact]
    public void Settings_are_saved_and_the_scale_also_as_a_preference()
    {
        var manager = Load();
        manager.Value.CanvasScale = 0.75f;
        manager.Value.CameraMode = CameraManager.Mode.Shared;
        // Stored in this order on purpose: the players are read back sorted by slot, as P1 and P3.
        manager.Value.RaceSettings = [PlayerSlot.P3, PlayerSlot.P1];
        manager.Value.ArenaSettings = [ActorType.CPU];
        // Changes the nested object in place. If the settings shared it with DefaultLayout, the
        // default would change too, which is checked below.
        manager.Value.BuilderSettings.LayoutSettings.Layout.Item.Ratio = 0.6f;
        manager.Save();

        var read = Load().Value;
        Assert.Equal((0.75f, CameraManager.Mode.Shared, 0.6f),
            (read.CanvasScale, read.CameraMode, read.BuilderSettings.LayoutSettings.Layout.Item.Ratio));
        Assert.Equal([PlayerSlot.P1, PlayerSlot.P3], read.RacePlayers.Select(player => player.Slot));
        Assert.Equal([ActorType.CPU], read.ArenaSettings);
        Assert.Equal(0.7f, LayoutSettings.DefaultLayout.Item.Ratio); // The default hasn't changed.
        // The fallback of 0 differs from the saved scale, so a missing preference would be
        // noticed.
        Assert.Equal(0.75f, new FilePreferences(temp["prefs.json"]).GetFloat("CanvasScale", 0));

        // The players are described for people who read the file. The game only reads "raceSettings", with a small r.
        var stored = JObject.Parse(File.ReadAllText(temp["App.json"]));
        Assert.Equal("0x5cb725", Player.Defaults[3].Color);
        Assert.Equal("""{"Slot":"P1","ActorType":"Player","Name":"P1","Color":"0xff3333"}""",
            stored["RacePlayers"]![0]!.ToString(Newtonsoft.Json.Formatting.None));
        // JObject distinguishes upper and lower case here, so this finds only a list stored with a
        // capital R.
        Assert.Null(stored["RaceSettings"]);
    }

    [Fact]
    public void A_ball_gets_the_chosen_skin_only_once_it_is_unlocked()
    {
        using var host = new HeadlessHost();
        var settings = Load();
        // Both skin managers use this file, so the second one knows what the first has unlocked.
        var file = new FileJsonLayer { Path = temp["skins.json.enc"] };
        var skins = new SkinManager(file, settings.Settings);
        var ball = new SceneObject("Ball").AddComponent<GameEntity>();
        // Makes the ball belong to P1, the slot whose choice is checked below.
        ball.Owner = Player.Defaults[0];
        LoggedSkin.Calls.Clear();

        // Attaches the skin although it is locked, and doesn't store it as the choice: the setting
        // is still "default" afterwards.
        skins.SetSkinUnchecked(ball, "blue coat");
        skins.SetAndSaveSkin(ball, "red coat"); // still locked
        Assert.Equal("default", settings.Value.Skins[PlayerSlot.P1]);

        skins.UnlockSkin("Red Coat");
        skins.SetAndSaveSkin(ball, "red coat");
        Assert.Same(ball.Skin, skins.GetSkin(ball));

        // The old skin is detached before it is destroyed.
        Assert.Equal(["Blue Coat on", "Blue Coat off, alive", "Red Coat on"], LoggedSkin.Calls);

        // Reads the settings from the disk again, which shows that SetAndSaveSkin has saved them
        // without a call of Save here.
        var later = new SkinManager(file, Load().Settings);
        Assert.Equal("red coat", later.GetCurrentSkinName(PlayerSlot.P1));
        Assert.Equal("Red Coat", later.GetSkinForSlot(PlayerSlot.P1)!.SceneObject.Name);
        Assert.Equal(3, LoggedSkin.Calls.Count); // No further skin was attached.

        // A skin of another version of the game.
        settings.Value.Skins[PlayerSlot.P2] = "lost";
        // Unlocked, so that only the missing template can be the reason for the default.
        skins.UnlockSkin("lost");
        Assert.Equal("default", skins.GetCurrentSkinName(PlayerSlot.P2));
    }
}
