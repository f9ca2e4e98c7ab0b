/*
 * Drives an error console as a user would, by clicks and by gamepad, and checks which texts are on
 * the screen. The constructor adds a console to the page, and xUnit creates a new instance of the
 * class for each test, so the logs of one test don't reach the other.
 */
using Rollendra.Engine.Input;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class ErrorConsoleTests : ScreenTest
{
    /// <summary>
    /// Has a tag and mixed case: the message has to appear in capitals, with its "&lt;b&gt;" as
    /// readable text.
    /// </summary>
    private static readonly Log error = new() { Severity = Log.SeverityType.Error, Message = "Broken <b>level", Exception = "at line 1" };

    private readonly ErrorConsole console;

    public ErrorConsoleTests() => console = Page.Add(View<ErrorConsole>()).Sized(height: 700);

    [Fact]
    public void The_flag_counts_errors_only_if_they_are_to_be_shown_and_a_click_unfolds_an_error()
    {
        Page.Add(Row(console.MakeErrorButton()));
        console.AppendLogs([error, error]);
        Host.Step();
        Assert.Empty(User.Texts);

        // The flag says "2". A click on it opens the console.
        console.Visible = true;
        User.Click("2");
        User.Click("BROKEN <B>LEVEL");
        // Another log mustn't fold the error again: its exception is still on the screen once, and
        // the count rises from 2 to 3.
        console.AppendLog(new Log { Message = "later" });
        Assert.Single(User.Texts, error.Exception!.ToUpperInvariant());
        Assert.True(User.Sees("3") && User.Sees("LATER"));

        User.Click("CLEAR");
        Assert.Empty(User.Texts);
        Assert.True(console.Closed);
    }

    [Fact]
    public void A_console_that_was_opened_while_empty_appears_with_the_next_error_and_a_gamepad_closes_it()
    {
        console.Connect(Page.Add(PushButton(null, "SHOW")));
        User.Click("SHOW");
        // The click had nothing to show yet, but it is remembered: the next error appears without
        // another click.
        Assert.False(User.Sees("ERRORS"));
        console.AppendLog(error);
        Assert.True(User.Sees("ERRORS"));

        // Closes the console, opens it again, moves down to the error and unfolds it.
        User.PressGamepad(GamepadElement.LowerButton, GamepadElement.LowerButton, GamepadElement.PadDown, GamepadElement.LowerButton);
        Assert.True(User.Sees(error.Exception!.ToUpperInvariant()));
        User.PressGamepad(GamepadElement.RightButton);
        Assert.False(User.Sees("ERRORS"));
    }
}
