/*
 * Starts each test in a race that the base class has just paused, so the pause page is already
 * open. Keys, clicks and gamepad buttons go through User, and Host.Step moves simulated time on.
 * Whether the race runs is then read from the time left, Clock.Scale, the cursor and the muted
 * sound.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Shell;

public sealed class PauseTests : PausedLevelTest
{
    private float TimeLeft => Run.Race.GetComponent<Timer>()!.Time;

    [Fact]
    public void The_race_stands_still_until_the_pause_key_closes_all_pages()
    {
        var time = TimeLeft;
        Assert.True(Cursor.Visible && SoundManager.Instance.Muted);
        Assert.False(User.Sees("ERRORS")); // This button is only there if the level has errors.

        User.Click("CONTROLS");
        Assert.False(User.Sees("RESUME"));
        // Pressed while the controls page is open, these keys must not reach the race: the time
        // stays the same, and the ball still has a count of 0 at the end.
        User.Press(KeyCode.R);
        User.Press(KeyCode.Backspace);
        Host.Step(3);
        Assert.Equal(time, TimeLeft);

        // A single press closes the controls page and the pause page beneath it. The three seconds
        // after it are then missing from the time left, give or take 0.1.
        User.Press(KeyCode.Escape);
        Host.Step(3);
        Assert.False(NavigationManager.Instance.HasPages || Cursor.Visible || SoundManager.Instance.Muted || Application.IsQuitting);
        Assert.Equal(time - 3, TimeLeft, 0.1f);
        Assert.Equal(0, Run.Ball.Deahts);
    }

    [Fact]
    public void A_gamepad_alone_pauses_resumes_and_leaves()
    {
        User.PressGamepad(GamepadElement.LowerButton); // "RESUME" has the focus.
        Assert.Equal(1, Clock.Scale);

        User.PressGamepad(GamepadElement.Start, GamepadElement.RightButton); // pauses, and goes back to the race
        Assert.Equal(1, Clock.Scale);

        User.PressGamepad(GamepadElement.Start, GamepadElement.PadRight, GamepadElement.PadRight);
        Assert.EndsWith("MENU", User.Focused);
        User.PressGamepad(GamepadElement.LowerButton);
        User.Find("SETTINGS", maxSeconds: 10);
        // Leaving by way of the pause must not take the stopped clock along into the menu.
        Assert.Equal(1, Clock.Scale);
    }

    [Fact]
    public void A_race_that_is_restarted_from_the_pause_is_not_paused()
    {
        // Kept because a restart brings another GameManager, and AwaitAnotherLevel waits until the
        // instance is no longer this one.
        var before = GameManager.Instance;
        User.Click("RESTART");
        AwaitAnotherLevel(before);
        Run.AwaitStart();
        Assert.False(SoundManager.Instance.Muted || Cursor.Visible);
    }

    [Fact]
    public void The_sound_button_and_the_sound_switch_agree()
    {
        User.Click(GoogleIcons.volume_off);
        var toggle = User.FindBeside<SwitchToggle>("SOUND");
        // Saved reads the file from the disk again, so this also proves that the click was stored,
        // not just shown.
        Assert.False(toggle.Value || Saved.SoundSettings.Enabled);

        // The button shows what a click on it does.
        User.Click(toggle);
        Assert.True(User.Sees(GoogleIcons.volume_off) && Saved.SoundSettings.Enabled);
    }

    [Fact]
    public void Toasts_of_the_race_wait_until_the_pause_is_over_but_those_of_pages_do_not()
    {
        // Toasts of pages have an independent update, which goes on during a pause.
        var lane = Toasts.Instance.Left;
        User.Click("RESUME");
        lane.Show(null, null, "Of the race", 1);
        // Half of the toast's one second has passed when the pause begins, so it is still due when
        // its lane turns invisible.
        Host.Step(0.5f);
        User.Press(KeyCode.Escape);
        Assert.Equal(0, lane.GetComponent<CanvasGroup>()!.Alpha);

        lane.Show(null, null, "Of the page", 1, independentUpdate: true);
        lane.Show(null, null, "Of the race too", 1);
        // This toast comes after one of the race in the same lane, yet has to appear during the
        // pause, so it must overtake the waiting one.
        lane.Show(null, null, "Also of the page", 1, independentUpdate: true);
        User.Find("OF THE PAGE", maxSeconds: 0.5f);
        Assert.Equal(1, lane.GetComponent<CanvasGroup>()!.Alpha);
        User.Find("ALSO OF THE PAGE");
        // Three seconds are longer than any of these toasts lasts. Those of the race still appear
        // afterwards, so the pause didn't use up their time.
        Host.Step(3);
        User.Click("RESUME");
        User.Find("OF THE RACE");
        User.Find("OF THE RACE TOO");
    }

    [Fact]
    public void Statistics_show_the_frame_rate_even_during_a_pause_and_describe_the_ball()
    {
        var text = SceneManager.Find<Stats>()!.GetComponentInChildren<Label>()!;
        Assert.False(text.Enabled);

        User.Click(User.FindBeside<SwitchToggle>("STATISTICS"));
        Host.Step(3);
        // The rate comes from the length of the host's frames, which go on while the race stands
        // still: frames of 0.02 seconds would give 50.
        Assert.StartsWith($"FPS: {MathF.Round(1 / Host.FrameLength)}\nResolution: 1280x720\nShowCursor: True", text.Text);

        User.Click("RESUME");
        Assert.Contains("\n\nP1\nInput Direction: (0.00, 0.00)", text.Text);
        Assert.Contains("Speed: 0.0\nTouchingGround: True", text.Text);
    }
}
