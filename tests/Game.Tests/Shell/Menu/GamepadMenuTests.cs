/*
 * Drives the menus with gamepad buttons alone, to prove that no page needs a pointer. Wander
 * explores a page by moving the focus in all directions, and the other helpers build on it: Choose
 * stops it at the wanted control and presses that, while Faults lets it run to the end and notes
 * what is cut off or was never reached. Wander yields lazily, so its callers see each control
 * while it has the focus.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

/// <summary>The menus with nothing but a gamepad.</summary>
public sealed class GamepadMenuTests : MenuTest
{
    private const GamepadElement Back = GamepadElement.RightButton;

    /// <summary>
    /// Up and down must come first, because Wander takes the first two for sliders.
    /// </summary>
    private static readonly GamepadElement[] directions =
        [GamepadElement.PadUp, GamepadElement.PadDown, GamepadElement.PadLeft, GamepadElement.PadRight];

    private static List<Rollendra.Game.Objects.GameEntity> Balls => GameManager.Instance!.GameplayManager!.Players;

    /// <summary>
    /// Needs a selected control; Wander sees to that before its first use.
    /// </summary>
    private static Selectable Focus => EventSystem.Selected!.GetComponent<Selectable>()!;

    private static float InterfaceSize
    {
        set => SettingsManager.Instance.GameplaySettingsManager.UiScale.Value = CanvasScaleSettings.OptionOf(value);
    }

    [Fact]
    public void A_gamepad_alone_chooses_players_wins_a_level_takes_it_back_and_quits()
    {
        StartInMenu();
        InterfaceSize = 1;
        Win("Blue A");
        ComeBackTo(null);
        Choose("CONTINUE");
        Await(LevelScene.Name);
        Assert.Equal("Blue B", GameManager.Instance!.LevelData.Name);
        User.PressGamepad(GamepadElement.Start);
        Choose("MENU");
        Await(MenuScene.Name);

        Choose("P2");
        Assert.Equal(2, Balls.Count);
        // The first press removes P2 again. P1 is then the last player, so pressing his button
        // changes nothing.
        Choose("P2", "P1");
        Assert.Single(Balls);

        // "BLUE C" is locked, and doesn't open.
        Choose("PLAY", "COLORS", "SINGLE PLAYER", "BLUE", "BLUE C", "BLUE A");
        User.Find("13.250 s"); // from Win
        User.PressGamepad(Back);
        Choose("BLUE B", GoogleIcons.play_arrow);
        Await(LevelScene.Name);
        // The ball can't be steered at once, so the simulated player waits for it.
        Assert.True(Host.StepUntil(() => Balls is [{ Controllable: true }], 10));
        SimulatedPlayer.Take(Balls[0], SimulatedPlayer.Skill.Good, Lines.Read("Blue B"), seed: 1);
        User.Find("RESULTS", maxSeconds: 120);
        Host.Step(3);
        Choose(RaceUiResultsNavigation.MenuIcon);
        Await(MenuScene.Name);
        Assert.Equal("PLAY / COLORS / RACE / BLUE / BLUE B", Breadcrumbs);

        User.PressGamepad(Back);
        Host.Step(1);
        Assert.Contains("BLUE C", Unlocked);
        Choose("TAKE BACK LAST LEVEL", GoogleIcons.refresh);
        Host.Step(1);
        Assert.Equal(["BLUE A", "BLUE B"], Unlocked);

        // From the chapter, four steps lead over the kinds of play, the campaign and the list of
        // campaigns to the main menu.
        User.PressGamepad(Back, Back, Back, Back);
        Choose("EXIT");
        Assert.True(Application.IsQuitting);
    }

    [Fact]
    public void A_gamepad_can_use_and_leave_text_dialogs_and_dropdowns()
    {
        StartInMenu();
        Choose("SETTINGS", "UNLOCK");
        // Leaves the dialog without an answer; it must then open a second time and accept one.
        User.PressGamepad(Back);

        // "AUTOMATIC" opens the list of resolutions, and is its first entry.
        Choose("UNLOCK", GoogleIcons.check, "AUTOMATIC");
        // The open list keeps the controls behind it out of sight.
        Assert.False(User.Sees("CONTROLS"));
        User.PressGamepad(Back);
        // Opens the list again and picks its first entry, after which the page must be usable as
        // before.
        Choose("AUTOMATIC", "AUTOMATIC", "CONTROLS");
        Assert.Equal("OPTIONS / CONTROLS", Breadcrumbs);
    }

    [Theory]
    [InlineData(1280, 720, 1)]
    [InlineData(1280, 720, 0.5f)]
    [InlineData(1024, 768, 1)]
    [InlineData(1680, 720, 1)]
    public void Every_control_of_every_page_is_reached_and_lies_in_the_window(int width, int height, float size)
    {
        // Each entry is the way from the main menu to one page, and the empty one is the main menu
        // itself.
        string[][] pages =
        [
            [], ["SETTINGS"], ["SETTINGS", "CONTROLS"], ["SETTINGS", "CONTROLS", "JOYSTICK"], ["PLAY"], ["PLAY", "COLORS"],
            ["PLAY", "COLORS", "SINGLE PLAYER"], ["PLAY", "COLORS", "SINGLE PLAYER", "BLUE"],
            ["PLAY", "COLORS", "SINGLE PLAYER", "BLUE", "BLUE A", "GHOST"], ["PLAY", "COLORS", "MULTIPLAYER", "BLUE ARENA"],
        ];
        StartInMenu();
        Screen.Resize(width, height);
        InterfaceSize = size;
        // Unlocks "Blue B" and gives the chapter its button for taking back a level, so these are
        // examined too.
        Win("Blue A");
        var faults = new List<string>();
        foreach (var page in pages)
        {
            // Closes all pages at once, since every way in the list begins at the main menu.
            NavigationManager.Instance.GoWayBack();
            Choose(page);
            faults.AddRange(Faults());
        }

        NavigationManager.Instance.GoWayBack();
        Choose("CONTINUE");
        Await(LevelScene.Name);
        User.PressGamepad(GamepadElement.Start);
        // Examines the pause menu of a running level as well.
        faults.AddRange(Faults());
        // The faults of all pages are gathered first, so one run reports them together.
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    private List<string> Faults()
    {
        var faults = new List<string>();
        var reached = new HashSet<Selectable>();
        foreach (var control in Wander())
        {
            reached.Add(control);
            // Measured while the control has the focus and is scrolled into view. In a window 1280
            // pixels wide, a right edge at 1280 still fits, and one at 1281 is a fault.
            var area = Neighbours.PixelAreaOf(control.Rect());
            if (area.x < 0 || area.y < 0 || area.XMax > Screen.Width || area.YMax > Screen.Height)
                faults.Add($"{Breadcrumbs}: {TextOf(control)} is cut off");
        }

        var usable = Selectable.All.Where(control => control.CanTakeFocus);
        return [.. faults, .. usable.Except(reached).Select(control => $"{Breadcrumbs}: {TextOf(control)} can't be reached")];

        static string TextOf(Selectable control) => $"{control} {control.GetComponentInChildren<Label>()?.Text}";
    }

    private void Choose(params string[] texts)
    {
        foreach (var text in texts)
        {
            Host.Step(0.5f);
            var target = User.Find(text).GetComponentInParent<Selectable>();

            // Moves the focus on until the target has it.
            Assert.True(Wander().Contains(target), $"{text} can't be reached.");
            User.PressGamepad(GamepadElement.LowerButton);
        }
    }

    /// <summary>Presses every direction on every control that it reaches, and returns each control while it has the focus.</summary>
    private IEnumerable<Selectable> Wander()
    {
        Host.Step(0.5f);
        if (EventSystem.Selected is null) User.PressGamepad(GamepadElement.PadDown);
        List<Selectable> reached = [Focus];
        yield return Focus;
        // The list grows during the loop, so it is walked by index; foreach would throw. The
        // search ends when no control leads to a new one.
        for (var i = 0; i < reached.Count; i++)
        {
            // Left and right would move a slider.
            foreach (var direction in reached[i].GetComponent<BWSlider>() is null ? directions : directions[..2])
            {
                // The press before may have moved the focus away, so each direction starts from
                // this control again.
                reached[i].SelectAndReveal();
                User.PressGamepad(direction);
                // Also covers a press that leads nowhere, because the focus then stays on a
                // control that is already listed.
                if (reached.Contains(Focus)) continue;
                reached.Add(Focus);
                yield return Focus;
            }
        }
    }
}
