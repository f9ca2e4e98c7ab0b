/*
 * Drives the options page as a user would, with simulated clicks, keys and drags, and compares the
 * result with the saved settings, the running game and the text on the page. Input takes effect as
 * the host steps, so the tests that press or release the mouse themselves step the host before
 * they look. The layout test visits two pages and leaves the checks to a shared helper, which
 * searches the page for controls that are hidden, covered or out of a gamepad's reach.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Input;

public sealed class OptionsPageTests : PausedLevelTest
{
    [Fact]
    public void Each_switch_and_choice_writes_its_own_option()
    {
        (string Caption, Func<AppSetttings, bool> Read)[] switches =
        [
            ("FULL SCREEN", saved => saved.VideoSettings.FullScreen), ("VERTICAL SYNC", saved => saved.VideoSettings.VSync),
            ("INSTANT START", saved => saved.InstantStart), ("REALISTIC HANDLING", saved => saved.RealisticHandling),
            ("HINTS", saved => saved.HintsEnabled), ("ASK FOR INPUT", saved => saved.ShowInputHelp),
            ("STATISTICS", saved => saved.DebugStatsEnabled), ("SHOW ERRORS", saved => saved.ShowErrors),
        ];
        // Compares with the value before the click, so the test doesn't depend on the defaults.
        // The caption is the failure message and tells which switch is wrong.
        foreach (var (caption, read) in switches)
        {
            var before = read(Context.Settings);
            User.Click(User.FindBeside<SwitchToggle>(caption));
            Assert.True(read(Saved) != before, caption);
        }

        User.FindBeside<BWSlider>("INTERFACE SIZE").Select();
        // Select gives the slider the focus, so that the key changes its value. One press has to
        // end at 0.6, which the page shows as 50 % + 0.6 × 50 % = 80 %.
        User.Press(KeyCode.RightArrow);

        // The option runs from 0 for half size to 1 for full size.
        Assert.Equal((0.6f, true), (Saved.CanvasScale, User.Sees("80 %")));

        User.Click("30");
        User.Click("SHARED");
        // The frame rate is checked twice: on the screen, where it must already apply, and in the
        // saved settings.
        Assert.Equal((30, 30, CameraManager.Mode.Shared), (Screen.FrameRateCap, Saved.VideoSettings.FrameRateCap, Saved.CameraMode));
    }

    [Fact]
    public void A_volume_is_heard_while_it_is_dragged_and_saved_when_it_is_let_go()
    {
        // A press in the middle of the slider sets it to 0.5 without any movement.
        var middleOfSlider = User.ScrollIntoReach(User.FindBeside<BWSlider>("MUSIC"));
        User.MoveTo(middleOfSlider);
        Mouse.Press(MouseButton.Left);
        Host.Step(0.1f);
        // Half the amplitude is 20 × log10(0.5) ≈ -6.02 decibels. The saved value must still be 1
        // here, as the button is held.
        Assert.Equal(-6, SoundManager.Instance.AmbientGroup.Volume, 0.3f); // decibels, for half the volume
        Assert.Equal(1, Saved.SoundSettings.AmbientVolume);

        Mouse.Release(MouseButton.Left);
        Host.Step(0.1f);
        Assert.Equal(0.5f, Saved.SoundSettings.AmbientVolume, 0.011f);
    }

    [Theory]
    [InlineData("MASTER")]
    [InlineData("INTERFACE")]
    public void A_drag_ends_with_a_sound_of_the_new_volume(string caption)
    {
        var position = User.ScrollIntoReach(User.FindBeside<BWSlider>(caption));
        User.MoveTo(position);
        Mouse.Press(MouseButton.Left);
        // This step lets the slider notice the press at the old position. Without it, press, move
        // and release would fall into the same step, and there would be no drag.
        Host.Step();
        User.MoveTo(position + new Vector2(-30, 0));
        Mouse.Release(MouseButton.Left);
        Host.Step();
        Assert.Contains(SceneManager.FindAll<AudioSource>(), source => source.IsPlaying && source.Clip == SoundManager.Instance.Switch);
    }

    /// <summary>
    /// The sizes cover 16:9, the narrower 4:3 and the wider 21:9. The last case has the interface
    /// at half size.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1f)]
    [InlineData(1024, 768, 1f)]
    [InlineData(1680, 720, 1f)]
    [InlineData(1280, 720, 0f)]
    public void Every_control_can_be_seen_and_reached_with_a_gamepad(int width, int height, float size)
    {
        Screen.Resize(width, height);
        SettingsManager.Instance.GameplaySettingsManager.UiScale.Value = size;
        AssertAllControlsAreVisibleAndReachable();
        User.Click("CONTROLS");
        AssertAllControlsAreVisibleAndReachable();
    }

    [Fact]
    public void A_code_unlocks_its_skin_at_once_and_only_once()
    {
        const string notice = "SKIN \"DISCORD\" HAS BEEN UNLOCKED";
        // The third code has spaces around it and small letters, and must still count. The fourth
        // is the same code again and must not be announced, since the skin is already unlocked.
        foreach (var (code, announced) in new[] { ("", false), ("zumb4xe", false), (" zumb4xek ", true), ("ZUMB4XEK", false) })
        {
            User.Click("UNLOCK");
            User.Type(code);
            User.Press(KeyCode.Enter);
            Assert.Equal(announced, Host.StepUntil(() => User.Sees(notice), 1));
            // Gives the notice time to go away. Otherwise the next round could see the old one and
            // take it for its own.
            Host.Step(3);
        }

        Assert.Equal(["default", "discord"], Context.Instance.SkinManager.UnlockedSkins.Order());
    }

    [Theory]
    [InlineData("DELETE PROGRESS", true)]
    [InlineData("CLEAR ALL DATA", false)]
    public void A_reset_asks_first_and_then_begins_like_the_first_run(string button, bool keepsTheRest)
    {
        var progress = Context.Instance.GameProgressManager;
        progress.For("Colors").GetLevelResult("Blue A")!.Time = 20;
        progress.Save();
        // The skin stands for data other than progress: one button must keep it, the other must
        // remove it.
        AchievementManager.UnlockSkin("mace");
        Host.Step(3);

        User.Click(button);
        User.Click(GoogleIcons.clear); // "no"
        Assert.True(progress.For("Colors").GetLevelResult("Blue A")!.Finished);

        // The level before the reset, so that the wait can tell when another has replaced it.
        var before = GameManager.Instance;
        User.Click(button);
        User.Click(GoogleIcons.delete);
        AwaitAnotherLevel(before);
        Host.Step(1);

        Assert.Equal(("Blue A", 1), (GameManager.Instance!.LevelData.Name, Clock.Scale));
        // This is the progress object from before the reset, so the reset must show in it too and
        // not just in a new one.
        Assert.False(progress.For("Colors").GetLevelResult("Blue A")!.Finished);
        Assert.Equal(keepsTheRest, AchievementManager.HasSkin("mace"));
        Assert.Equal(keepsTheRest, progress.Managers.ContainsKey("Mine"));
        Assert.Equal(keepsTheRest, !User.Sees("CHOOSE YOUR INPUT"));
    }

    private void AssertAllControlsAreVisibleAndReachable()
    {
        // Lets the layout settle after a change of size or page before positions are read.
        Host.Step(0.2f);
        var controls = Selectable.All.Where(control => control.CanTakeFocus).ToList();
        foreach (var control in controls)
        {
            var area = Neighbours.PixelAreaOf(control.Rect());
            Assert.True(area is { XMin: >= 0, YMin: >= 0 } && area.XMax <= Screen.Width && area.YMax <= Screen.Height, control.Name);
            // Tests two points near the upper and lower edges, since something may cover a part of
            // a control and leave its centre free. With a height of 40 pixels, they are 18 from
            // the centre and 2 from the edge.
            var toNearEdge = new Vector2(0, 0.45f * area.Size.y);
            foreach (var position in new[] { area.Center + toNearEdge, area.Center - toNearEdge })
                Assert.Same(control, EventSystem.Raycast(position)?.GetComponentInParent<Selectable>());
        }

        // Goes on from each control that was reached, in all directions.
        List<Selectable> reached = [controls[0]];
        // The list grows while it is walked, which a foreach would answer with an exception. The
        // loop ends because no control is added twice.
        for (var i = 0; i < reached.Count; i++)
        {
            // A slider uses left and right to change its value.
            MoveDirection[] directions = reached[i] is BWSlider
                ? [MoveDirection.Up, MoveDirection.Down]
                : [MoveDirection.Up, MoveDirection.Down, MoveDirection.Left, MoveDirection.Right];
            var from = reached[i].Rect();
            // OfType drops directions without a neighbour. Except drops known controls and also
            // duplicates, such as one neighbour found in two directions. The inner list is
            // complete before AddRange changes the list that Except reads.
            reached.AddRange([.. directions.Select(direction => Neighbours.Find(from, direction)).OfType<Selectable>().Except(reached)]);
        }

        Assert.Empty(controls.Except(reached));
    }
}
