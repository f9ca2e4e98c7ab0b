/*
 * Checks where the focus goes when a player uses keys, gamepad and mouse, and which element an
 * input reaches. Buttons made by the Button helper add their text to a list when clicked, and
 * User.Focused names the element in focus. Several tests queue input and step the host only once,
 * because inputs of the same frame must be handled one after the other, each seeing what the one
 * before it changed. Others cover dialogs, covered pages, key capture and navigation between
 * pages.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class FocusTests : ScreenTest
{
    /// <summary>
    /// The texts of the clicked buttons in the order of the clicks, filled by the Button helper.
    /// </summary>
    private readonly List<string> pressed = [];

    [Fact]
    public void Arrows_tab_and_gamepad_skip_disabled_buttons()
    {
        Page.Holds(
            Row(Button("A").PreSelected(), Button("B")),
            Row(Button("C").With(button => button.Interactable = false)),
            Row(Button("D"), Button("E")));
        // The preselected button gets the focus in this step. The keys below start from there.
        Host.Step();

        // The row between holds only the disabled C, so the arrow passes it and lands on D.
        User.Press(KeyCode.DownArrow);
        Assert.Equal("D", User.Focused);
        User.Press(KeyCode.LeftShift, KeyCode.Tab);
        Assert.Equal("B", User.Focused);

        // From B past C to the last row, and there to E. Tab wraps round to A.
        User.PressGamepad(GamepadElement.PadDown, GamepadElement.PadRight, GamepadElement.LowerButton);
        User.Press(KeyCode.Tab);
        User.Press(KeyCode.Enter);
        Assert.Equal(["E", "A"], pressed);
    }

    [Fact]
    public void Tab_visits_one_column_after_the_other_and_prefers_text_fields()
    {
        InputBox[] texts = [.. Enumerable.Range(0, 6).Select(_ => View<InputBox>())];
        // From field 0, Tab goes to 1. No other field follows in that column, so C is next, then D
        // at the top of the second column, 2 and 3, and below the columns 4, E and 5. Shift and
        // Tab take the same way back from 5 and end at 0.
        Page.Holds(Row(
            Column(texts[0], Row(Button("A"), Button("B")), texts[1], Scroll(Button("C")).Sized(height: 100)),
            Column(Button("D"), texts[2], texts[3])), texts[4], Button("E"), texts[5]);
        User.Click(texts[0]);

        // Numbers are text fields. From one, Tab goes to the next in its column, past A and B. Below the columns, it leaves out nothing.
        Assert.Equal("1CD234E5", PressEightTimes(KeyCode.Tab));
        Assert.Equal("E432DC10", PressEightTimes(KeyCode.LeftShift, KeyCode.Tab));

        // Notes one character for each press: the index of the text field that has the keyboard,
        // or else the text of the focused button.
        string PressEightTimes(params KeyCode[] keys) => string.Concat(Enumerable.Range(0, 8).Select(_ =>
        {
            User.Press(keys);
            var index = Array.FindIndex(texts, text => text.Field.HasKeyboard);
            return index >= 0 ? $"{index}" : User.Focused;
        }));
    }

    [Fact]
    public void Tab_continues_from_the_text_field_that_had_the_focus_last()
    {
        InputBox[] boxes = [.. Enumerable.Range(0, 4).Select(_ => Page.Add(View<InputBox>(UiTheme.Editor)))];
        User.Click(boxes[1]);
        // After Enter, Tab still has to count from this box and reach the third one.
        User.Press(KeyCode.Enter);
        User.Press(KeyCode.Tab);
        User.Type("2");

        // A click on the background takes the focus away, but the place is remembered: Tab goes on
        // to the fourth box and doesn't start again at the first.
        User.ClickBackground();
        User.Press(KeyCode.Tab);
        User.Type("3");

        Assert.Equal(["", "", "2", "3"], boxes.Select(box => box.Value));
    }

    [Fact]
    public void Letters_typed_just_after_a_tab_go_to_the_next_text_field()
    {
        var first = Page.Add(View<InputBox>());
        var second = Page.Add(View<InputBox>());
        User.Click(first);

        // No step lies between these calls, so letters and Tab arrive in the same frame. If the
        // letters were handled apart from the keys, both would end up in one field.
        Keyboard.Type("1");
        Keyboard.Press(KeyCode.Tab);
        Keyboard.Release(KeyCode.Tab);
        Keyboard.Type("2");
        Host.Step();
        Assert.Equal(("1", "2"), (first.Value, second.Value));
    }

    [Fact]
    public void Enter_just_after_an_arrow_presses_the_next_button()
    {
        Page.Add(Button("A")).Select();
        Page.Add(Button("B"));
        Host.Step();
        // The arrow must have moved the focus to B before Enter is handled. Otherwise Enter would
        // press A.
        PressInOneFrame(KeyCode.DownArrow, KeyCode.Enter);
        Assert.Equal(["B"], pressed);
    }

    [Fact]
    public void An_arrow_just_after_Enter_moves_the_focus_of_the_opened_dialog()
    {
        Task<bool>? answer = null;
        Page.Add(PushButton(null, "ASK").WhenClicked(() => { answer = Dialogs.YesNoAsync(title: "sure"); })).Select();
        Host.Step();
        PressInOneFrame(KeyCode.Enter, KeyCode.UpArrow); // "Yes" has the focus first, and nothing is above it.
        User.Press(KeyCode.Enter);
        // The answer is true only if "Yes" kept the focus, that is, if the up arrow went to the
        // dialog and not to the page behind it.
        Assert.True(AwaitAnswer(answer!));

        var select = Page.Add(View<Select>()).As<string>();
        select.List.Value = ["ramp", "rail"];
        // Selects the button of the picker, so that Enter opens its dialog.
        select.Backing.Select();

        // The right arrow stays in the dialog's search field. The down arrow leaves it for the first row.
        PressInOneFrame(KeyCode.Enter, KeyCode.RightArrow, KeyCode.DownArrow);
        Assert.Equal("ramp", User.Focused);
    }

    [Theory]
    [InlineData(KeyCode.DownArrow)]
    [InlineData(KeyCode.Tab)]
    public void Keys_just_after_Enter_reach_a_button_that_it_has_shown(KeyCode key)
    {
        // B only appears while Enter is being handled. The second key of the same frame must
        // already find it, or the focus would pass it and land on C.
        var opened = Button("B").Hidden();
        var opener = PushButton(null, "A").WhenClicked(() => opened.SceneObject.Active = true);
        Page.Holds(opener, opened, Button("C"));
        opener.Select();
        Host.Step();
        PressInOneFrame(KeyCode.Enter, key);
        Assert.Equal("B", User.Focused);
    }

    [Fact]
    public void Repeating_what_opened_a_dialog_does_not_answer_it()
    {
        Task<string>? name = null;
        Page.Holds(PushButton(null, "RENAME").WhenClicked(() => { name = Dialogs.TextAsync(text: "old"); }));
        // The first click opens the dialog, and the second comes when it's already open. It must
        // neither confirm nor cancel, so the task is still waiting half a second later.
        User.DoubleClick("RENAME");
        Host.Step(0.5f);
        Assert.False(name!.IsCompleted);
        User.Press(KeyCode.Enter);
        Assert.Equal("old", AwaitAnswer(name));

        // Tab focuses the button. Enter opens the dialog, and repeats while it's held.
        User.Press(KeyCode.Tab);
        // The first Enter opens a new dialog and stores a new task in the variable. If it didn't,
        // the variable would still hold the answered task, and the check below would fail.
        User.Press(KeyCode.Enter, KeyCode.Enter, KeyCode.Enter);
        Host.Step(0.5f);
        Assert.False(name.IsCompleted);
    }

    [Fact]
    public void Letters_typed_just_before_a_click_stay_in_their_text_field()
    {
        var first = Page.Add(View<InputBox>());
        var second = Page.Add(View<InputBox>());
        // The position is found before the input starts, so that the calls below can be queued
        // without a step between them.
        var position = User.ScrollIntoReach(second);
        User.Click(first);

        // Letter, click and letter arrive in one frame. The "1" belongs to the field that had the
        // keyboard before the click, and the "2" to the one clicked.
        Keyboard.Type("1");
        Mouse.MoveTo(position);
        Mouse.Press(MouseButton.Left);
        Mouse.Release(MouseButton.Left);
        Keyboard.Type("2");
        Host.Step();
        Assert.Equal(("1", "2"), (first.Value, second.Value));
    }

    [Fact]
    public void Enter_answers_a_dialog_after_clicks_beside_its_buttons()
    {
        var answer = Dialogs.YesNoAsync(title: "sure");
        // Neither a click on the title nor one beside the dialog may take the focus from "Yes" for
        // good, as a player with a keyboard could then no longer answer.
        User.Click("SURE");
        User.ClickBackground();
        User.Press(KeyCode.Enter);
        Assert.True(AwaitAnswer(answer));
    }

    [Fact]
    public void Arrows_scroll_a_list_to_its_end_and_then_leave_it()
    {
        Page.Holds(Scroll(Column([.. Enumerable.Range(0, 20).Select(i => Button($"{i}"))])).Sized(height: 300), Button("BELOW"));
        // Nothing has the focus at first, so the first press goes to "0" and the twentieth to
        // "19".
        for (var i = 0; i < 20; i++) User.Press(KeyCode.DownArrow);
        Assert.Equal("19", User.Focused);
        var focused = EventSystem.Selected!.Transform;
        // A hit at the centre of the button proves that the list has scrolled it into view.
        // Outside the 300 that are visible, the ray would find something else.
        Assert.True(EventSystem.Raycast(User.CenterOf(focused))!.Transform.IsChildOf(focused));

        User.Press(KeyCode.DownArrow);
        Assert.Equal("BELOW", User.Focused);
    }

    [Fact]
    public void Enter_presses_nothing_under_a_page_that_covers_it()
    {
        Page.Add(Button("A")).Select();
        // Fills a higher layer and covers A, which still has the focus. Enter must respect what
        // lies on top, as a click does.
        Area(Box(Color.Black).Fill()).OnLayer(UiLayer.Page);
        Host.Step();
        User.Press(KeyCode.Enter);
        Assert.Empty(pressed);
    }

    [Fact]
    public void A_nested_canvas_lies_over_its_page_and_hides_with_it()
    {
        var button = Page.Add(Button("A"));
        button.SceneObject.AddComponent<Canvas>().SortingOrder = 1;
        // Comes after the button on the same page and would cover it, if the button had no canvas
        // of its own with a higher order.
        Page.Add(Box(Color.Black).Fill().OutsideLayout());

        User.Click("A");
        // An invisible page must also stop the clicks to its nested canvas, so the second click
        // adds nothing to the list.
        Page.AddCanvasGroup(alpha: 0);
        User.ClickAt(User.CenterOf(button));
        Assert.Equal(["A"], pressed);
    }

    [Fact]
    public void A_key_capture_keeps_keys_from_game_and_interface()
    {
        var button = Page.Add(Button("A"));
        button.Select();
        // The button has the focus, so Enter would press it if the capture didn't take the key
        // first.
        var capture = button.SceneObject.AddComponent<KeyCapture>();

        User.Press(KeyCode.Enter);

        // Even if the capture ends in the same frame, Escape must not pause the game.
        Keyboard.Press(KeyCode.Escape);
        // No step lies between the key and this line. The capture must have claimed Escape for the
        // whole frame, not only for as long as it's enabled.
        capture.Enabled = false;
        Assert.False(InputLibrary.SystemPlayer.GetButtonDown("Pause"));
        Assert.Empty(pressed);
    }

    [Fact]
    public void Breadcrumbs_show_the_open_pages_and_a_gamepad_goes_back_one()
    {
        var pages = new SceneObject("Pages").AddComponent<NavigationManager>();
        // The breadcrumbs get their entries from this binding and show the names in capitals. The
        // "in ..." texts belong to the pages, which tells the open page apart from its entry.
        pages.Chunks.BindProperty(Page.Add(View<Breadcrumbs>()));
        var play = Link("Play");
        var colors = Link("Colors");
        var race = Link("Race");

        pages.Go(play);
        pages.Go(colors, silent: true); // not shown, because "Race" follows at once
        pages.Go(race);
        Host.Step();
        Assert.Equal(["PLAY", "/", "COLORS", "/", "RACE", "in Race"], User.Texts);

        // Closes "Race" and opens the page before it. That is "Colors", although it was opened
        // silently and never shown.
        User.PressGamepad(GamepadElement.RightButton);
        Assert.Equal(["PLAY", "/", "COLORS", "in Colors"], User.Texts);
        pages.GoWayBack(); // closes all pages
        Assert.Empty(User.Texts);

        // Creates a page with its own text and the name that the breadcrumbs show. It's only
        // visible while it's the open page.
        GONavLink Link(string name) => Page.Add(Column(Text("in " + name)).Named(name)).SceneObject.AddComponent<GONavLink>();
    }

    [Fact]
    public void A_scene_that_does_not_exist_brings_no_loading_screen()
    {
        Page.Add(Button("A"));
        // The unknown name must be refused before a loading screen appears, since that would lie
        // over A and be in the way of the click below.
        Assert.Throws<ArgumentException>(() => LevelLoader.Instance.load("nothing", "Nothing", true, true));
        User.Click("A");
    }

    [Fact]
    public void Errors_in_asynchronous_click_handlers_are_logged()
    {
        LoggedErrors.Expect("late");
        // After the Yield, the handler fails when the click has already returned, so no caller can
        // catch the error. The log entry announced above is the only trace of it.
        Page.Add(PushButton(null, "A").WhenClicked(async () =>
        {
            await Task.Yield();
            throw new IOException("late");
        }));
        User.Click("A");
    }

    /// <summary>
    /// Queues a press and a release for each key and then steps only once, so that the interface
    /// has to work through them in order within one frame.
    /// </summary>
    private void PressInOneFrame(params KeyCode[] keys)
    {
        foreach (var key in keys)
        {
            Keyboard.Press(key);
            Keyboard.Release(key);
        }

        Host.Step();
    }

    /// <summary>
    /// Creates a button that notes its text when clicked, whether by mouse, key or gamepad. The
    /// fixed width gives the buttons of a test the same size, whatever their text.
    /// </summary>
    private OldButton Button(string text) => PushButton(null, text).Sized(width: 200).WhenClicked(() => pressed.Add(text));
}
