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

    /// <summary>The answer of a dialog that was closed without a choice.</summary>
    private const string Cancelled = "";
    private const string StaysOpen = "stays open";

    /// <summary>Opens the dialog of a name, and returns its answer as a text.</summary>
    private static readonly Dictionary<string, Func<Task<string>>> open = new()
    {
        ["ok"] = async () => $"{await Dialogs.OkAsync()}",
        ["yes no"] = async () => $"{await Dialogs.YesNoAsync(title: "sure")}",
        ["yes no cancel"] = async () => $"{await Dialogs.YesNoCancelAsync(title: "save")}",
        ["delete"] = async () => $"{await Dialogs.Delete("delete", "sure")}",
        ["warning"] = async () => $"{await Dialogs.WarningYesNoCancelAsync("sure")}",
        ["error"] = async () => $"{await Dialogs.ErrorAsync("broken")}",
        ["form"] = async () => $"{await Dialogs.BuilderBodyAsync(null, "edit", Column(Text("form")).Transform, "save", "cancel")}",
        ["choice"] = async () => $"{await Dialogs.BuilderMultiselectAsync(null, "which", null, true, "one", "two")}",
    };

    [Theory]
    [InlineData("ok", new[] { Yes }, new[] { "True" }, "True")]
    [InlineData("yes no", new[] { No, Yes }, new[] { "False", "True" }, StaysOpen)]
    [InlineData("yes no cancel", new[] { Yes, No, GoogleIcons.remove }, new[] { "True", "False", Cancelled }, Cancelled)]
    [InlineData("delete", new[] { No, GoogleIcons.delete }, new[] { "False", "True" }, "False")]
    [InlineData("warning", new[] { GoogleIcons.close, Yes }, new[] { "False", "True" }, Cancelled)]
    [InlineData("error", new[] { Yes }, new[] { "True" }, StaysOpen)]
    [InlineData("form", new[] { "SAVE", "CANCEL" }, new[] { "True", "False" }, StaysOpen)]
    [InlineData("choice", new[] { "ONE", "TWO" }, new[] { "one", "two" }, Cancelled)]
    public async Task Buttons_answer_a_dialog_and_a_click_beside_it_answers_only_some(
        string dialog, string[] buttons, string[] answers, string answerOfClickBeside)
    {
        foreach (var (button, answer) in buttons.Zip(answers))
        {
            var question = open[dialog]();
            Assert.Equal(buttons, SceneManager.Find<Dialog>()!.Actions.Select(action => action.Icon + action.Text));
            User.Click(button);
            Assert.True(question.IsCompleted);
            Assert.Equal(answer, await question);
        }

        var lastQuestion = open[dialog]();
        User.ClickBackground();
        Assert.Equal(answerOfClickBeside, lastQuestion.IsCompleted ? await lastQuestion : StaysOpen);
    }

    [Theory]
    [InlineData("yes no", "False")]
    [InlineData("yes no cancel", Cancelled)]
    [InlineData("error", "True")] // like its only button
    [InlineData("form", "False")]
    public async Task Escape_and_the_gamepads_back_button_refuse_a_question_and_dismiss_a_message(string dialog, string answer)
    {
        var byKey = open[dialog]();
        User.Press(KeyCode.Escape);
        var byPad = open[dialog]();
        User.PressGamepad(GamepadElement.RightButton);

        Assert.True(byKey.IsCompleted && byPad.IsCompleted);
        Assert.Equal((answer, answer), (await byKey, await byPad));
    }

    [Fact]
    public void A_dialog_keeps_clicks_and_keys_from_what_lies_beneath_and_then_returns_the_focus()
    {
        var clicks = 0;
        var beneath = Page.Add(PushButton(null, "BENEATH").WhenClicked(() => clicks++));
        UiNavManager.Focus(beneath);
        Clock.Scale = 0; // Dialogs also work during a pause.
        var first = Dialogs.YesNoAsync(title: "first");
        var second = Dialogs.WarningAsync("second");
        User.ClickAt(User.CenterOf(beneath));
        Keyboard.Press(KeyCode.Backspace);
        Assert.False(InputLibrary.SystemPlayer.GetButtonDown("Restart Level") || Keyboard.WentDown(KeyCode.Backspace));

        // The directions can't lead out of the upper dialog.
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
    public void Rapid_clicks_do_not_answer_the_question_that_they_opened(float pause, bool byFinger)
    {
        // The button fills the page, so that it also lies where the dialog has its "yes".
        var answers = 0;
        Area().OnLayer(UiLayer.Page).Add(PushButton(null, "DELETE").WhenClicked(() => Dialogs.YesNo(yes: () => answers++)).Fill());
        User.Click("DELETE");
        var positionOfYes = User.ScrollIntoReach(User.Find(Yes));
        User.Click(No);

        // The first click hits the button, and opens the dialog beneath the next ones.
        for (var click = 0; click < 4; click++) ClickAtYes();
        Assert.Equal(0, answers);

        Host.Step(0.65f); // Clicks less than 0.6 seconds apart belong together.
        ClickAtYes();
        Assert.Equal(1, answers);

        void ClickAtYes()
        {
            if (byFinger) User.Touch(positionOfYes, pause);
            else User.ClickAt(positionOfYes, pause: pause);
        }
    }

    [Theory]
    [InlineData(GamepadElement.LowerButton)]
    [InlineData(null)]
    public void Confirming_twice_in_a_row_refuses_a_dangerous_question(GamepadElement? button)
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
    public async Task Typing_replaces_the_suggested_text_and_enter_or_a_click_beside_the_dialog_confirms_it()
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
    public void A_context_menu_closes_when_its_anchor_is_hidden()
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
    public void Toasts_in_the_same_lane_wait_for_each_other_and_a_click_on_one_counts_once()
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
