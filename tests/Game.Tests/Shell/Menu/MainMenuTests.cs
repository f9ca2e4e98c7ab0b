/*
 * Checks the main menu together with the level that runs behind it: its players, camera, colours,
 * pausing and way into a race. Tests start with StartInMenu or Start, act through User, and read
 * the outcome from the screen or from the scene's GameManager. FinishRace lets a simulated player
 * win a level where a real race is needed; elsewhere Win records results directly. Calling
 * StartInMenu a second time shows what outlasts a start of the game.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class MainMenuTests : MenuTest
{
    /// <summary>
    /// Read anew at each use, because another scene brings another GameManager and other balls.
    /// </summary>
    private static List<Rollendra.Game.Objects.GameEntity> Balls => GameManager.Instance!.GameplayManager!.Players;

    /// <summary>
    /// Waits for the level, checks that it is the expected one, and drives it to the results. The
    /// fixed seed keeps the simulated player's choices the same in each run.
    /// </summary>
    private void FinishRace(string level)
    {
        Await(LevelScene.Name);
        Assert.Equal(level, GameManager.Instance!.LevelData.Name);
        // Steering makes sense only once the single ball takes input, which must happen within 10
        // s.
        Assert.True(Host.StepUntil(() => Balls is [{ Controllable: true }], 10));
        SimulatedPlayer.Take(Balls[0], SimulatedPlayer.Skill.Good, Lines.Read(level), seed: 1);
        User.Find("RESULTS", maxSeconds: 120);
    }

    [Fact]
    public void The_menus_buttons_are_hidden_while_the_skin_shop_is_open()
    {
        StartInMenu();
        SceneManager.Find<Rollendra.Game.Objects.SkinShop>()!.Open(Balls[0]);
        Host.Step(0.1f);
        Assert.False(User.Sees("PLAY"));

        User.Press(KeyCode.Escape);
        // The click fails unless closing the shop has brought the buttons back.
        Click("PLAY", "COLORS");
    }

    [Fact]
    public void The_skin_shop_keeps_its_customer_in_view_when_the_window_is_resized()
    {
        StartInMenu();
        var camera = Balls[0].Camera!.GetComponent<SeeAllCamera>()!;
        var offset = camera.Offset; // keeps the balls visible beside the menu's buttons
        SceneManager.Find<Rollendra.Game.Objects.SkinShop>()!.Open(Balls[0]);
        Host.Step(2);
        Screen.Resize(640, 720);
        Host.Step(0.1f);
        // In the shop the customer belongs in the middle, and resizing must not bring back the
        // menu's offset.
        Assert.Equal(Vector3.Zero, camera.Offset);

        User.Press(KeyCode.Escape);
        Host.Step(1);
        // The offset follows the width of the window, so half the width gives half the offset,
        // even though the resize happened while the shop was open.
        Assert.Equal(offset / 2, camera.Offset); // The window was twice as wide.
    }

    [Fact]
    public void From_the_first_start_through_the_menu_to_a_chosen_level_and_back()
    {
        // Without any progress the game begins in the first level instead of the menu.
        Start(LevelScene.Name);
        FinishRace("Blue A");
        Click(RaceUiResultsNavigation.MenuIcon);
        Await(MenuScene.Name);
        User.Find($"v{Application.Version}");

        // "BLUE C" is still locked, and doesn't open.
        Click("PLAY", "COLORS", "SINGLE PLAYER", "BLUE", "BLUE C");
        Assert.Equal("PLAY / COLORS / RACE / BLUE", Breadcrumbs);
        Assert.Equal(["BLUE A", "BLUE B"], Unlocked);
        // The card shows the bonus as whole seconds, with the fraction cut off.
        User.Find($"{(int)Colors.GetLevelResult("Blue B")!.Bonus!}");

        Click("BLUE B");
        User.Find("N/A");
        User.Click(User.Find(GoogleIcons.play_arrow));
        FinishRace("Blue B");
        Click(RaceUiResultsNavigation.MenuIcon);
        Await(MenuScene.Name);
        Assert.Equal("PLAY / COLORS / RACE / BLUE / BLUE B", Breadcrumbs);
        // The invariant culture keeps the decimal point on any machine; 13.25 would read "13.250
        // s".
        User.Find(FormattableString.Invariant($"{Colors.GetLevelResult("Blue B")!.PersonalBest:N3} s"));

        // The new level flashes into colour, once.
        User.Press(KeyCode.Escape);
        // The card begins grey, and a second later it must be in full colour and back at its
        // normal size.
        Assert.Equal(1, Card("BLUE C").BackgroundImage.Current.Greyscale);
        Host.Step(1);
        Assert.Equal((0, Vector3.One), (Card("BLUE C").BackgroundImage.Current.Greyscale, Card("BLUE C").Transform.LocalScale));
        Click("BLUE C");
        User.Press(KeyCode.Escape);
        // On the second visit the card is coloured from the start, so the flash isn't repeated.
        Assert.Equal(0, Card("BLUE C").BackgroundImage.Current.Greyscale);

        // Four steps back lead from the chapter to the main menu.
        Click(GoogleIcons.arrow_back, GoogleIcons.arrow_back, GoogleIcons.arrow_back, GoogleIcons.arrow_back, "CONTINUE");
        Await(LevelScene.Name);
        Assert.Equal("Blue C", GameManager.Instance!.LevelData.Name);
    }

    [Fact]
    public void An_open_page_pauses_the_level_and_muffles_the_music()
    {
        // Gathers the clock, the cover over the world, the sound and the remembered path, so that
        // one comparison shows whether they change together.
        static (float, bool, bool, string?) State() => (Clock.Scale, WorldCover.IsUp, SoundManager.Instance.Muted, LevelSession.MenuPath);
        StartInMenu();
        Click("PLAY", "COLORS");
        Assert.Equal((0, true, true, "Play/Colors"), State());
        Assert.False(User.Sees("EXIT"));

        NavigationManager.Instance.GoWayBack();
        // Closing the pages must undo all four, or the level behind the menu would stay frozen or
        // silent.
        Assert.Equal((1, false, false, null), State());
        Click("EXIT");
        Assert.True(Application.IsQuitting);
    }

    [Fact]
    public void The_closed_console_leaves_the_keys_to_the_menu()
    {
        Start(MenuScene.Name, "--scene", MenuScene.Name, "--console");
        Click("PLAY");
        User.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.D);
        Click("TELEPORT NONE"); // gives the console the focus
        User.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.D);
        User.Press(KeyCode.Escape);
        // Escape has closed the page, so the hidden console no longer takes the keys although it
        // had the focus.
        Assert.Equal("", Breadcrumbs);

        User.PressGamepad([.. Enumerable.Repeat(GamepadElement.PadUp, 5)]);
        Assert.Contains("CONTINUE", User.Focused); // the uppermost button
    }

    [Fact]
    public void A_ticked_player_gets_a_ball_and_keys_of_his_own_and_the_last_tick_stays()
    {
        StartInMenu();
        Click("P2");
        Assert.Equal([PlayerSlot.P1, PlayerSlot.P2], Balls.Select(ball => ball.Owner.Slot));
        // The key stays down until Release, so the input can be read while it is held. W belongs
        // to P2, and P1 must not react to it.
        Keyboard.Press(KeyCode.W);
        Host.Step(0.3f);
        Assert.Equal(
            [false, true],
            Balls.Select(ball => Rollendra.Game.Input.ActionInputManager.GetPlayerInput(ball.Owner.Slot) != Vector2.Zero));
        Keyboard.Release(KeyCode.W);

        Click("P1", "P2", "P4"); // P2 keeps his tick, because it is the only one at that moment.
        // A new start shows that the ticks are saved.
        StartInMenu();
        Assert.Equal([PlayerSlot.P2, PlayerSlot.P4], Balls.Select(ball => ball.Owner.Slot));
    }

    /// <summary>A wall covers one side of the start, but nobody begins on top of it.</summary>
    [Fact]
    public void The_first_player_begins_in_the_middle_of_the_start_and_the_others_beside_him()
    {
        // A ball that rests on the floor has its centre this high, so a greater height would mean
        // that it lies on the wall.
        const float radius = 0.41f;
        Data.WithYardOf("Sandbox", Yard.Start, new("Block", "0.8,1,2", "1,1,4"));
        Write("Campaigns/Mine/Yard/level.json", "{'Version':'1.5.0','LevelType':'Sandbox','IsMenu':true}");
        StartInMenu();
        // The order matters: P1 can leave only because P3 has already joined.
        Click("P3", "P1"); // P3 joins, and P1 leaves.
        StartInMenu();
        // P3 is now the first player, so the middle goes to whoever comes first and not to a fixed
        // slot.
        Assert.Equal(new Vector3(0, radius, 0), Balls.Single().Transform.Position, (a, b) => Vector3.Distance(a, b) < 0.02f);

        // With four balls the places beside the middle are needed, including the side where the
        // wall stands.
        Click("P4", "P1", "P2");
        Host.Step(1);
        Assert.Equal([radius, radius, radius, radius], Balls.Select(ball => ball.Transform.Position.y), (a, b) => MathF.Abs(a - b) < 0.02f);
    }

    /// <summary>
    /// The first case has no file of blocks at all; the second has one without a start. Each must
    /// be logged with its own reason.
    /// </summary>
    [Theory]
    [InlineData(false, "block.json")]
    [InlineData(true, "no start")]
    public void A_menu_level_that_cannot_start_is_replaced_by_the_next(bool hasBlocks, string reason)
    {
        LoggedErrors.Expect(reason);
        Write("Campaigns/Misc/Broken/level.json", "{'Version':'1.5.0','IsMenu':true}");
        if (hasBlocks) Write("Campaigns/Misc/Broken/block.json", "{'Version':'1.5.0','Item':{}}");
        StartInMenu();
        // The game's own menu level steps in, and the pages still open.
        Assert.Equal("Menu Blue", GameManager.Instance!.LevelData.Name);
        Click("PLAY", "COLORS");
    }

    [Fact]
    public void The_menu_works_without_a_level_behind_it()
    {
        StartInMenu();
        // Takes away the mark of the menu level, so that none is left to load on the next visit.
        Colors.GetLevel("Menu Blue")!.Level!.IsMenu = false;
        ComeBackTo("Play");
        Assert.Null(GameManager.Instance);
        User.Press(KeyCode.Escape);
        // P2 can join although no ball is there to show it, and the race must then have both.
        Click("P2", "CONTINUE");
        Await(LevelScene.Name);
        Assert.Equal(2, Balls.Count);
    }

    [Fact]
    public void The_menu_level_has_the_colours_of_the_next_level_while_the_menu_is_open()
    {
        StartInMenu();
        // Returns the level's own material, so setting a colour on it changes what that level
        // shows.
        Material Floor(string level) => Colors.GetLevel(level)!.Level!.ResourceManager!.MaterialProvider.GetMaterial("Floor")!;
        Win("Blue A");
        // Magenta marks the colours of "Blue B", the next level after the win, so they can be
        // recognised in the menu.
        Colors.GetLevel("Blue B")!.Level!.BackgroundColor = Color.Magenta;
        Floor("Blue B").Color = Color.Magenta;
        ComeBackTo(null);
        Assert.Equal((Color.Magenta, Color.Magenta), (CameraManager.Instance!.Background, Floor("Menu Blue").Color));

        Click("CONTINUE");
        Await(LevelScene.Name);
        // The menu level merely borrows the colour; once a race begins, its material must not keep
        // it.
        Assert.NotEqual(Color.Magenta, Floor("Menu Blue").Color);
    }

    [Fact]
    public void After_a_race_the_floor_of_the_menu_level_has_the_colour_of_the_races_floor()
    {
        StartInMenu();
        var blue = Floor();
        // Finishes the whole chapter, so that the next level comes from another one with a floor
        // of another colour.
        Win("Blue A", "Blue B", "Blue C", "Blue D", "Blue E", "Blue F");
        ComeBackTo(null);
        Click("CONTINUE");
        Await(LevelScene.Name);
        var next = GameManager.Instance!.LevelData.Name;
        var green = Floor();

        ComeBackTo(null);
        Assert.Equal(("Green A", green), (next, Floor()));
        // Without this difference, the comparison above would also hold if the floor never
        // changed.
        Assert.NotEqual(blue, green);

        // Reads the colour from the renderers of the running level, and so from what is shown.
        // First throws if no material is named "Floor".
        static Color Floor() => GameManager.Instance!.LevelRoot!.GetComponentsInChildren<Renderer>()
            .SelectMany(renderer => renderer.SharedMaterials).First(material => material?.Name == "Floor")!.Color;
    }

    [Theory]
    [InlineData("", 0)]
    [InlineData("https://community.example", 3)]
    public void The_community_invites_three_times_if_there_is_one(string address, int invitations)
    {
        Write("Settings/Services.json", $"{{'CommunityInvite':'{address}'}}");
        StartInMenu();
        var shownTimes = 0;
        // Four visits are one more than the three invitations, so a fourth would be noticed.
        for (var visit = 0; visit < 4; visit++)
        {
            // Gives the invitation up to 4 s to appear before the visit counts as one without it.
            if (Host.StepUntil(() => User.Sees("COMMUNITY"), 4)) shownTimes++;
            ComeBackTo(null);
        }

        Assert.Equal(invitations, shownTimes);
    }

    [Fact]
    public void What_could_not_be_loaded_is_listed_behind_a_flag()
    {
        LoggedErrors.Expect("Could not decode version");
        LoggedErrors.Expect("Odd");
        // Not valid JSON, so the level can't be read and has to show up among the errors.
        Write("Campaigns/Misc/Odd/level.json", "{ no level");
        StartInMenu();
        // The flag is shown only if the player has asked for errors.
        Rollendra.Game.Input.SettingsManager.Instance.GameplaySettingsManager.ShowErrors.Value = true;
        Click(GoogleIcons.error);
        Assert.Contains(User.Texts, text => text.Contains("ODD"));
    }

    [Fact]
    public void A_gamepad_reaches_a_level_its_options_and_the_way_back()
    {
        const GamepadElement press = GamepadElement.LowerButton;
        StartInMenu();
        // Unlocks "Blue B", the second level that is chosen below, and gives the chapter its
        // button for taking back.
        Win("Blue A");

        // PLAY, and the options below the campaign's card.
        User.PressGamepad(GamepadElement.PadDown, press, GamepadElement.PadDown, press);
        User.Find("RESET PROGRESS");

        // Back to the card; then the first card of each page, and the second level.
        User.PressGamepad(GamepadElement.RightButton, GamepadElement.PadUp, press, press, press, GamepadElement.PadRight, press);
        Assert.Equal("PLAY / COLORS / RACE / BLUE / BLUE B", Breadcrumbs);

        // Back to the chapter, and down to the button below its levels.
        User.PressGamepad(GamepadElement.RightButton, GamepadElement.PadDown, GamepadElement.PadDown);
        Assert.Contains("TAKE BACK", User.Focused);

        // Back to the chapters; then the first chapter, its first level, and the start button.
        User.PressGamepad(GamepadElement.RightButton, press, press, press);
        Await(LevelScene.Name);
        Assert.Equal("Blue A", GameManager.Instance!.LevelData.Name);
    }
}
