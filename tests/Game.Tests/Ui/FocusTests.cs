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
    private readonly List<string> pressed = [];

    [Fact]
    public void Arrows_tab_and_gamepad_move_the_focus_past_what_is_disabled()
    {
        Page.Holds(Row(Key("A").PreSelected(), Key("B")), Row(Key("C").With(key => key.Interactable = false)), Row(Key("D"), Key("E")));
        Host.Step();
        User.Press(KeyCode.DownArrow);
        Assert.Equal("D", User.Focused);
        User.Press(KeyCode.LeftShift, KeyCode.Tab);
        Assert.Equal("B", User.Focused);
        User.PressGamepad(GamepadElement.PadDown, GamepadElement.PadRight, GamepadElement.LowerButton);
        User.Press(KeyCode.Tab);
        User.Press(KeyCode.Enter);
        Assert.Equal(["E", "A"], pressed);
    }

    [Fact]
    public void Tab_leads_from_text_to_text_down_one_column_and_then_the_next()
    {
        InputBox[] texts = [.. Enumerable.Range(0, 6).Select(_ => View<InputBox>())];
        Page.Holds(Row(
            Column(texts[0], Row(Key("A"), Key("B")), texts[1], Scroll(Key("C")).Sized(height: 100)),
            Column(Key("D"), texts[2], texts[3])), texts[4], Key("E"), texts[5]);
        User.Click(texts[0]);
        Assert.Equal("1CD234E5", Walk(KeyCode.Tab));
        Assert.Equal("E432DC10", Walk(KeyCode.LeftShift, KeyCode.Tab));

        string Walk(params KeyCode[] keys) => string.Concat(Enumerable.Range(0, 8).Select(_ =>
        {
            User.Press(keys);
            return Array.FindIndex(texts, text => text.Field.HasKeyboard) is var index and >= 0 ? $"{index}" : User.Focused;
        }));
    }

    [Fact]
    public void Tab_goes_on_from_the_box_that_was_left()
    {
        InputBox[] boxes = [.. Enumerable.Range(0, 4).Select(_ => Page.Add(View<InputBox>(UiTheme.Work)))];
        User.Click(boxes[1]);
        User.Press(KeyCode.Enter);
        User.Press(KeyCode.Tab);
        User.Type("2");
        User.ClickBackground();
        User.Press(KeyCode.Tab);
        User.Type("3");
        Assert.Equal(["", "", "2", "3"], boxes.Select(box => box.Value));
    }

    [Fact]
    public void Letters_that_follow_a_tab_in_the_same_frame_go_to_the_next_box()
    {
        var first = Page.Add(View<InputBox>());
        var second = Page.Add(View<InputBox>());
        User.Click(first);
        Keyboard.Type("1");
        Keyboard.Press(KeyCode.Tab);
        Keyboard.Release(KeyCode.Tab);
        Keyboard.Type("2");
        Host.Step();
        Assert.Equal(("1", "2"), (first.Value, second.Value));
    }

    [Fact]
    public void An_enter_that_follows_an_arrow_in_the_same_frame_presses_what_that_led_to()
    {
        Page.Add(Key("A")).Select();
        Page.Add(Key("B"));
        Host.Step();
        PressAtOnce(KeyCode.DownArrow, KeyCode.Enter);
        Assert.Equal(["B"], pressed);
    }

    [Fact]
    public void An_arrow_that_follows_the_enter_that_opens_a_dialog_starts_from_what_that_chooses()
    {
        Task<bool>? answer = null;
        Page.Add(PushButton(null, "ASK").WhenClicked(() => { answer = Dialogs.YesNoAsync(title: "sure"); })).Select();
        Host.Step();
        PressAtOnce(KeyCode.Enter, KeyCode.UpArrow);
        User.Press(KeyCode.Enter);
        Assert.True(AnswerOf(answer!));

        var select = Page.Add(View<Select>()).As<string>();
        select.List.Value = ["ramp", "rail"];
        select.Backing.Select();
        PressAtOnce(KeyCode.Enter, KeyCode.RightArrow, KeyCode.DownArrow);
        Assert.Equal("ramp", User.Focused);
    }

    [Theory]
    [InlineData(KeyCode.DownArrow)]
    [InlineData(KeyCode.Tab)]
    public void A_key_finds_what_an_enter_in_the_same_frame_has_opened(KeyCode key)
    {
        var opened = Key("B").Hidden();
        var opener = PushButton(null, "A").WhenClicked(() => opened.SceneObject.Active = true);
        Page.Holds(opener, opened, Key("C"));
        opener.Select();
        Host.Step();
        PressAtOnce(KeyCode.Enter, key);
        Assert.Equal("B", User.Focused);
    }

    [Fact]
    public void What_opened_a_dialog_does_not_answer_it_by_being_repeated()
    {
        Task<string>? name = null;
        Page.Holds(PushButton(null, "RENAME").WhenClicked(() => { name = Dialogs.TextAsync(text: "old"); }));
        User.DoubleClick("RENAME");
        Host.Step(0.5f);
        Assert.False(name!.IsCompleted);
        User.Press(KeyCode.Enter);
        Assert.Equal("old", AnswerOf(name));

        User.Press(KeyCode.Tab);
        User.Press(KeyCode.Enter, KeyCode.Enter, KeyCode.Enter);
        Host.Step(0.5f);
        Assert.False(name.IsCompleted);
    }

    [Fact]
    public void What_is_typed_before_a_click_in_the_same_frame_stays_in_its_box()
    {
        var first = Page.Add(View<InputBox>());
        var second = Page.Add(View<InputBox>());
        var position = User.Aim(second);
        User.Click(first);
        Keyboard.Type("1");
        Mouse.MoveTo(position);
        Mouse.Press(MouseButton.Left);
        Mouse.Release(MouseButton.Left);
        Keyboard.Type("2");
        Host.Step();
        Assert.Equal(("1", "2"), (first.Value, second.Value));
    }

    [Fact]
    public void Enter_answers_a_dialog_also_after_clicks_that_hit_no_button()
    {
        var answer = Dialogs.YesNoAsync(title: "sure");
        User.Click("SURE");
        User.ClickBackground();
        User.Press(KeyCode.Enter);
        Assert.True(AnswerOf(answer));
    }

    [Fact]
    public void The_focus_scrolls_a_list_and_walks_it_to_its_end()
    {
        Page.Holds(Scroll(Column([.. Enumerable.Range(0, 20).Select(i => Key($"{i}"))])).Sized(height: 300), Key("BELOW"));
        for (var i = 0; i < 20; i++) User.Press(KeyCode.DownArrow);
        Assert.Equal("19", User.Focused);
        Assert.True(
            EventSystem.Raycast(User.CenterOf(EventSystem.Selected!.Transform))!.Transform.IsChildOf(EventSystem.Selected.Transform));
        User.Press(KeyCode.DownArrow);
        Assert.Equal("BELOW", User.Focused);
    }

    [Fact]
    public void Enter_presses_nothing_under_a_page_that_covers_it()
    {
        Page.Add(Key("A")).Select();
        Area(Box(Color.Black).Fill()).OnLayer(UiLayer.Page);
        Host.Step();
        User.Press(KeyCode.Enter);
        Assert.Empty(pressed);
    }

    [Fact]
    public void A_nested_canvas_lies_over_its_page_and_hides_with_it()
    {
        var key = Page.Add(Key("A"));
        key.SceneObject.AddComponent<Canvas>().SortingOrder = 1;
        Page.Add(Box(Color.Black).Fill().OutsideLayout());
        User.Click("A");
        Page.AddCanvasGroup(alpha: 0);
        User.ClickAt(User.CenterOf(key));
        Assert.Equal(["A"], pressed);
    }

    [Fact]
    public void A_key_capture_keeps_keys_from_game_and_interface()
    {
        var key = Page.Add(Key("A"));
        key.Select();
        var capture = key.SceneObject.AddComponent<KeyCapture>();
        User.Press(KeyCode.Enter);
        Keyboard.Press(KeyCode.Escape);
        capture.Enabled = false;
        Assert.False(InputLibrary.SystemPlayer.GetButtonDown("Pause"));
        Assert.Empty(pressed);
    }

    [Fact]
    public void Pages_stack_and_the_gamepad_goes_back_one()
    {
        var pages = new SceneObject("Pages").AddComponent<NavigationManager>();
        pages.Chunks.BindProperty(Page.Add(View<Breadcrumbs>()));
        var play = Link("Play");
        var colors = Link("Colors");
        var race = Link("Race");
        pages.Go(play);
        pages.Go(colors, silent: true);
        pages.Go(race);
        Host.Step();
        Assert.Equal(["PLAY", "/", "COLORS", "/", "RACE", "in Race"], User.Texts);
        User.PressGamepad(GamepadElement.RightButton);
        Assert.Equal(["PLAY", "/", "COLORS", "in Colors"], User.Texts);
        pages.GoWayBack();
        Assert.Empty(User.Texts);

        GONavLink Link(string name) => Page.Add(Column(Text("in " + name)).Named(name)).SceneObject.AddComponent<GONavLink>();
    }

    [Fact]
    public void A_scene_that_does_not_exist_brings_no_loading_screen()
    {
        Page.Add(Key("A"));
        Assert.Throws<ArgumentException>(() => LevelLoader.Instance.load("nothing", "Nothing", true, true));
        User.Click("A");
    }

    [Fact]
    public void Work_that_nobody_awaits_logs_its_failure()
    {
        LoggedErrors.Expect("late");
        Page.Add(PushButton(null, "A").WhenClicked(async () =>
        {
            await Task.Yield();
            throw new IOException("late");
        }));
        User.Click("A");
    }

    /// <summary>All in one frame.</summary>
    private void PressAtOnce(params KeyCode[] keys)
    {
        foreach (var key in keys)
        {
            Keyboard.Press(key);
            Keyboard.Release(key);
        }

        Host.Step();
    }

    private OldButton Key(string text) => PushButton(null, text).Sized(width: 200).WhenClicked(() => pressed.Add(text));
}
