using Rollendra.Engine.Input;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class ErrorConsoleTests : ScreenTest
{
    private static readonly Log broken = new() { Severity = Log.SeverityType.Error, Message = "Broken <b>level", Exception = "at line 1" };

    private readonly ErrorConsole console;

    public ErrorConsoleTests() => console = Page.Add(View<ErrorConsole>()).Sized(height: 700);

    [Fact]
    public void The_flag_counts_only_when_errors_are_wanted_and_a_row_unfolds()
    {
        Page.Add(Row(console.MakeFlag()));
        console.AppendLogs([broken, broken]);
        Host.Step();
        Assert.Empty(User.Texts);

        console.Visible = true;
        User.Click("2");
        User.Click("BROKEN <B>LEVEL");
        console.AppendLog(new Log { Message = "later" });
        Assert.Single(User.Texts, "AT LINE 1");
        Assert.True(User.Sees("3") && User.Sees("LATER"));

        User.Click("CLEAR");
        Assert.Empty(User.Texts);
        Assert.True(console.Closed);
    }

    [Fact]
    public void An_empty_console_that_was_opened_shows_the_next_record_and_a_gamepad_closes_it()
    {
        console.Connect(Page.Add(PushButton(null, "SHOW")));
        User.Click("SHOW");
        Assert.False(User.Sees("ERRORS"));
        console.AppendLog(broken);
        Assert.True(User.Sees("ERRORS"));

        User.PressGamepad(GamepadElement.LowerButton, GamepadElement.LowerButton, GamepadElement.PadDown, GamepadElement.LowerButton);
        Assert.True(User.Sees("AT LINE 1"));
        User.PressGamepad(GamepadElement.RightButton);
        Assert.False(User.Sees("ERRORS"));
    }
}
