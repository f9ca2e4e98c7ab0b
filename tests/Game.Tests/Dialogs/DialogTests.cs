using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class DialogTests : ScreenTest
{
    private const string Yes = GoogleIcons.check;
    private const string No = GoogleIcons.clear;
    private const string Stays = "stays";

    private static readonly Dictionary<string, Func<Task<string>>> forms = new()
    {
        ["ok"] = async () => $"{await Dialogs.OkAsync()}",
        ["yes no"] = async () => $"{await Dialogs.YesNoAsync(title: "sure")}",
        ["yes no cancel"] = async () => $"{await Dialogs.YesNoCancelAsync(title: "save")}",
        ["delete"] = async () => $"{await Dialogs.Delete("delete", "sure")}",
        ["warning"] = async () => $"{await Dialogs.WarningYesNoCancelAsync("sure")}",
        ["error"] = async () => $"{await Dialogs.ErrorAsync("broken")}",
        ["body"] = async () => $"{await Dialogs.BuilderBodyAsync(null, "edit", Column(Text("form")).Transform, "save", "cancel")}",
        ["choice"] = async () => $"{await Dialogs.BuilderMultiselectAsync(null, "which", null, true, "one", "two")}",
    };

    [Theory]
    [InlineData("ok", Yes, "True", "True")]
    [InlineData("yes no", $"{No},{Yes}", "False,True", Stays)]
    [InlineData("yes no cancel", $"{Yes},{No},{GoogleIcons.remove}", "True,False,", "")]
    [InlineData("delete", $"{No},{GoogleIcons.delete}", "False,True", "False")]
    [InlineData("warning", $"{GoogleIcons.close},{Yes}", "False,True", "")]
    [InlineData("error", Yes, "True", Stays)]
    [InlineData("body", "SAVE,CANCEL", "True,False", Stays)]
    [InlineData("choice", "ONE,TWO", "one,two", "")]
    public async Task Forms_have_their_buttons_and_their_background_answer(string form, string buttons, string answers, string background)
    {
        foreach (var (button, expected) in buttons.Split(',').Zip(answers.Split(',')))
        {
            var asked = forms[form]();
            Assert.Equal(buttons.Split(','), SceneManager.Find<Dialog>()!.Actions.Select(action => action.Icon + action.Text));
            User.Click(button);
            Assert.True(asked.IsCompleted);
            Assert.Equal(expected, await asked);
        }

        var last = forms[form]();
        User.ClickBackground();
        Assert.Equal(background, last.IsCompleted ? await last : Stays);
    }

    [Theory]
    [InlineData("yes no", "False")]
    [InlineData("yes no cancel", "")]
    [InlineData("error", "True")]
    [InlineData("body", "False")]
    public async Task Escape_and_the_gamepads_back_refuse_a_question_and_dismiss_a_message(string form, string answer)
    {
        var byKey = forms[form]();
        User.Press(KeyCode.Escape);
        var byPad = forms[form]();
        User.PressGamepad(GamepadElement.RightButton);
        Assert.True(byKey.IsCompleted && byPad.IsCompleted);
        Assert.Equal((answer, answer), (await byKey, await byPad));
    }

    [Fact]
    public void Nothing_beneath_a_dialog_hears_anything_and_the_focus_comes_back()
    {
        var clicks = 0;
        var beneath = Page.Add(PushButton(null, "BENEATH").WhenClicked(() => clicks++));
        UiNavManager.Focus(beneath);
        Clock.Scale = 0;
        var first = Dialogs.YesNoAsync(title: "first");
        var second = Dialogs.WarningAsync("second");
        User.ClickAt(User.CenterOf(beneath));
        Keyboard.Press(KeyCode.Backspace);
        Assert.False(InputLibrary.SystemPlayer.GetButtonDown("Restart Level") || Keyboard.WentDown(KeyCode.Backspace));

        User.PressGamepad(GamepadElement.PadUp, GamepadElement.PadLeft, GamepadElement.LowerButton);
        Assert.Equal((true, false), (second.IsCompleted, first.IsCompleted));
        User.Press(KeyCode.Enter);
        Assert.Equal((true, 0, "BENEATH"), (first.IsCompleted, clicks, User.Focused));
        User.Press(KeyCode.Enter);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_double_click_answers_once_and_reaches_nothing_else()
    {
        var answers = 0;
        Dialogs.YesNo(yes: () => answers++);
        Dialogs.YesNo(yes: () => answers++);
        User.DoubleClick(Yes);
        Assert.Equal(1, answers);
    }

    [Theory]
    [InlineData(0.1f, false)]
    [InlineData(0.33f, false)]
    [InlineData(0.48f, false)]
    [InlineData(0.33f, true)]
    public void No_click_at_the_pace_of_a_double_click_answers_the_question_that_it_opened(float pause, bool byFinger)
    {
        var answers = 0;
        Area().OnLayer(UiLayer.Page).Add(PushButton(null, "DELETE").WhenClicked(() => Dialogs.YesNo(yes: () => answers++)).Fill());
        User.Click("DELETE");
        var yes = User.Aim(User.Find(Yes));
        User.Click(No);

        for (var click = 0; click < 4; click++) Press();
        Assert.Equal(0, answers);
        Host.Step(0.65f);
        Press();
        Assert.Equal(1, answers);

        void Press()
        {
            if (byFinger) User.Touch(yes, pause);
            else User.ClickAt(yes, pause: pause);
        }
    }

    [Theory]
    [InlineData(GamepadElement.LowerButton)]
    [InlineData(null)]
    public void Confirming_twice_destroys_nothing(GamepadElement? button)
    {
        var answers = 0;
        var opener = Page.Add(PushButton(null, "DELETE").WhenClicked(() => Dialogs.YesNo(yes: () => answers++).IsDangerous = true));
        UiNavManager.Focus(opener);
        for (var press = 0; press < 2; press++)
        {
            if (button is { } element) User.PressGamepad(element);
            else User.Press(KeyCode.Enter);
        }

        Assert.Equal((0, "DELETE"), (answers, User.Focused));
    }

    [Fact]
    public async Task Typing_replaces_the_preset_and_enter_or_the_background_answer()
    {
        var name = Dialogs.TextAsync(null, "name", "replay");
        User.Type("ghost");
        User.ClickBackground();
        var script = Dialogs.TextBuilderAsync(null, "name", "New Script");
        User.Type("spin");
        User.Press(KeyCode.Enter);
        var refused = Dialogs.TextBuilderAsync(null, "name", "New Script");
        User.Click(No);
        Assert.True(name.IsCompleted && script.IsCompleted && refused.IsCompleted);
        Assert.Equal(("ghost", "spin", null), (await name, await script, await refused));
    }

    [Fact]
    public void Failures_are_shown_outermost_first_and_logged()
    {
        LoggedErrors.Expect("outer");
        DialogUiManager.CheckError("save", () => throw new IOException("outer", new IOException("inner")));
        User.Find("OUTER | INNER");
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1280, 720)]
    [InlineData(1270, 5)]
    public async Task A_context_menu_stays_on_the_screen(float x, float y)
    {
        var chosen = Dialogs.ContextDialog(["copy", "paste"], position: new Vector3(x, y));
        Screen.Resize(1000, 600);
        User.Click("PASTE");
        Assert.Equal("paste", await chosen);
    }

    [Fact]
    public void A_popup_ends_with_its_anchor()
    {
        var anchor = Page.Add(Text("anchor"));
        var chosen = Dialogs.ContextDialog(["copy"]);
        SceneManager.Find<ContextDialog>()!.Anchor = anchor;
        anchor.SceneObject.Active = false;
        Host.Step();
        Assert.True(chosen.IsCompleted);
        Assert.Null(FocusScope.Top);
    }

    [Fact]
    public void Toasts_of_one_lane_queue_and_a_click_runs_once()
    {
        var toasts = Toasts.Instance;
        var clicks = 0;
        toasts.Left.Show(GoogleIcons.info, "first", "a", 2, callback: () => clicks++);
        toasts.Left.Show(GoogleIcons.info, "second", "b", 2);
        foreach (var lane in new[] { toasts.Right, toasts.Top, toasts.Bottom }) lane.Show(GoogleIcons.info, "other", "c", 2);
        User.Click("FIRST");
        User.Click("FIRST");
        Assert.Equal((1, 3, false), (clicks, User.Texts.Count(text => text == "OTHER"), User.Sees("SECOND")));
        User.Find("SECOND");
        Host.Step(3);
        Assert.Empty(User.Texts);
    }
}
