/*
 * Plays short races to their end and checks what comes of them: the lines and medals of the
 * results, the focus of their buttons, and what is saved. Except for the one about digits, each
 * test opens a LevelRun on its temporary folder, lets time pass in steps, and sets balls into the
 * goal with Finish instead of steering them. Lines, Medals and RaceClock look up the scene that is
 * loaded at that moment, so they follow a change of level, but need an open run.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Race;

public sealed class ResultTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class anew for every test, so no test meets another's saved times, while
    /// runs within one test share them.
    /// </summary>
    private readonly TemporaryFolder temp = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// Joins the results into one text, such as "RACE TIME N/A; PERSONAL BEST N/A", so that an
    /// assertion also covers the order of the lines and the absence of others. Throws if the scene
    /// has no RaceResults.
    /// </summary>
    private static string Lines =>
        string.Join("; ",
            SceneManager.Find<RaceResults>()!.GetComponentsInChildren<RaceText>().Select(line => $"{line.FirstText} {line.SecondText}"));

    private static Timer RaceClock => SceneManager.Find<Timer>()!;

    private static int Medals => SceneManager.Find<Medals>()!.GetComponentsInChildren<MedalAnimation>().Count;

    /// <summary>Sets a ball into the goal, which counts 0.26 seconds later.</summary>
    private static void Finish(LevelRun run, GameEntity ball)
    {
        var goal = SceneManager.FindByTag(Tags.EndCheckpoint)!.Transform.Position;
        // A radius above the goal, and at rest, or the speed it had could carry it out again
        // before it counts.
        ball.Transform.Position = goal + Vector3.Up * 0.41f;
        ball.GetComponent<Rigidbody>()!.Velocity = Vector3.Zero;
        Assert.True(run.Host.StepUntil(() => run.Race.FinishedBalls.ContainsKey(ball), 1));
    }

    [Fact]
    public void A_finish_earns_medals_and_bonus_time_which_are_saved()
    {
        const float timeInGarden = 65 + 33.74f; // the time limit of the next level, and the bonus
        using (var run = new LevelRun(temp.Path, Yard.Level))
        {
            // 16 seconds and the 0.26 in the goal make 16.26. That leaves 50 - 16.26 = 33.74 as
            // the bonus, and misses gold by 16.26 - 15 = 1.26.
            run.Host.Step(16);
            Finish(run, run.Ball);

            // The time limit is 50 seconds, and gold takes 15.
            Assert.Equal("RACE TIME 16.26; PERSONAL BEST 16.26; BONUS TIME 33.74; TIME UNTIL GOLD 1.26", Lines);
            run.Host.Step(2);
            Assert.Equal(2, Medals);

            // The button for the next level has the focus already.
            Keyboard.Press(KeyCode.Enter);
            run.Host.Step(1);
            run.AwaitLevel();
            Assert.Equal("Garden", GameManager.Instance!.LevelData.Name);
            Assert.Equal(timeInGarden, RaceClock.Time, 0.01f);
        }

        using (var next = new LevelRun(temp.Path, Yard.Level))
        {
            // In a level that was won, the clock counts up, and the best time stands where the bonus was.
            Assert.Equal((0, DirectionType.Increment), (MathF.Round(RaceClock.Time), RaceClock.Direction));
            // 16.26 is cut off after its first decimal; rounding would give 16.3.
            Assert.Equal("16.2 s", SceneManager.Find<RaceUi>()!.Timer.BonusTime);
            next.Host.Step(20);
            Finish(next, next.Ball);
            Assert.StartsWith("RACE TIME 20.26; PERSONAL BEST 16.26; TIME UNTIL GOLD 5.26", Lines);
            Assert.Equal(2, Medals);
        }

        // The second win hasn't replaced the saved bonus: its 50 - 20.26 = 29.74 would make the
        // clock 94.74.
        using var later = LevelRun.LoadUntilCountdown(temp.Path, "Mine/Garden");
        Assert.Equal(timeInGarden, RaceClock.Time, 0.01f);
    }

    [Fact]
    public void If_the_picture_of_a_level_is_missing_the_results_show_a_flag_in_its_place()
    {
        temp.WithFiles("Campaigns/Mine/Yard/level.json={'Version':'1.5.0','LevelType':'Race','ThumbnailPath':'gone.png'}");
        using var run = new LevelRun(temp.Path, Yard.Level);
        Finish(run, run.Ball);
        run.Host.Step(2);
        Assert.False(SceneManager.Find<Slideshow>()!.Current.Enabled); // would hide the flag
    }

    [Theory, InlineData(Yard.Level), InlineData("Colors/Blue Arena")]
    public void Steering_on_after_a_race_does_not_move_the_focus_in_its_results(string level)
    {
        temp.WithFiles("Settings/App.json={'ArenaSettings':['Player','Player'],'ArenaTime':1}");
        using var run = new LevelRun(temp.Path, level);
        var user = new User(run.Host);
        Keyboard.Press(KeyCode.DownArrow);
        // The arena needs no finish, because with the settings above its time runs out within the
        // three seconds of the wait below.
        if (level == Yard.Level) Finish(run, run.Ball);
        Assert.True(run.Host.StepUntil(() => EventSystem.Selected != null, 3));
        var chosen = user.Focused;

        // The player goes on steering, even when the buttons have slid in.
        user.Press(KeyCode.LeftArrow);
        user.PressGamepad(GamepadElement.PadLeft);
        Keyboard.Press(KeyCode.LeftArrow);
        // 60 steps of 0.04 seconds are 2.4 seconds. Both keys are pressed again in each, without a
        // release in between, and none of that may count as a choice.
        for (var i = 0; i < 60; i++)
        {
            Assert.Equal(chosen, user.Focused);
            run.Host.Step(0.04f);
            Keyboard.Press(KeyCode.DownArrow);
            Keyboard.Press(KeyCode.LeftArrow);
        }

        // The buttons have slid in, and the key is pressed anew.
        Keyboard.Release(KeyCode.LeftArrow);
        user.Press(KeyCode.LeftArrow);
        Assert.NotEqual(chosen, user.Focused);
        user.PressGamepad(GamepadElement.PadRight);
        Assert.Equal(chosen, user.Focused);
    }

    [Fact]
    public void A_try_from_the_middle_of_the_track_saves_no_best_time_and_no_best_replay()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        LevelLoader.Load(startPosition: new Vector3(0, 0, 8));
        run.Host.Step(1);
        run.AwaitLevel();
        run.AwaitStart();
        Finish(run, run.Ball);
        run.Host.Step(2);
        // The clock began anew with the start in the middle, so little more than the time in the
        // goal counts, about 0.26 seconds. That is far better than the 15 for gold, yet it earns
        // no medal.
        Assert.StartsWith("RACE TIME 0.", Lines);
        Assert.Equal(0, Medals);
        Assert.Null(Context.Instance.GameProgressManager.Current!.GetLevelResult("Yard")?.PersonalBest);
        Assert.False(SceneManager.Find<RecordReplaySystem>()!.Exist(ReplayFiles.PersonalBest));
    }

    [Fact]
    public void A_player_who_has_finished_stays_ahead_of_one_nearer_to_the_middle_of_the_goal()
    {
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", "2");
        var (first, second) = (run.Race.Players[0], run.Race.Players[1]);
        Finish(run, first);
        // Now the first player is 1.5 units from the middle, and the second right above it. A
        // ranking by distance alone would swap them.
        first.Transform.Position += new Vector3(1.5f, 0, 0);
        second.Transform.Position = SceneManager.FindByTag(Tags.EndCheckpoint)!.Transform.Position + Vector3.Up;
        run.Host.Step(1);
        var badge = SceneManager.FindAll<PolePosition>().Single(shown => shown.Player == second.Owner);
        var place = badge.GetComponentsInChildren<Label>()[1]; // after the distance
        Assert.Contains("2", place.Text);
    }

    [Theory]
    [InlineData("--players 2")]
    [InlineData("--players 4")]
    [InlineData("--players 3 --camera shared")]
    public void Each_finish_shows_a_time_and_the_results_replace_all_but_the_last(string switches)
    {
        using var run = new LevelRun(temp.Path, Yard.Level, switches.Split(' '));
        foreach (var ball in Enumerable.Reverse(run.Race.Players)) // so that "run.Ball" is the last one
        {
            Finish(run, ball);
            var colour = Extensions.hexToColor(ball.Owner.Color);
            Assert.Single(SceneManager.FindAll<RaceText>(), text => text.FirstText == "RACE TIME" && text.IconColor == colour);
            ball.Transform.Position += Vector3.Right * 3 * (int)ball.Owner.Slot; // makes room for the next one
        }

        run.Host.Step(2);
        // Of two to four lines, one remains, and its time has to be that of the ball that came
        // last.
        var line = Assert.Single(SceneManager.FindAll<RaceText>(), text => text.FirstText == "RACE TIME");
        Assert.Equal($"{run.Race.FinishedBalls[run.Ball]:N2}", line.SecondText);

        // The medals don't cover the last player's time.
        var medals = SceneManager.Find<Medals>()!;
        Assert.True(((RectTransform)line.Transform).GetWorldRect().YMax < ((RectTransform)medals.Transform).GetWorldRect().YMin);

        // It disappears, because the results show it, too.
        var user = new User(run.Host);
        user.Find("RACE TIME");
        run.Host.Step(6);
        Assert.False(user.Sees("RACE TIME"));
    }

    [Fact]
    public void A_race_that_ends_during_the_countdown_does_not_begin_behind_its_results()
    {
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        var began = false;
        run.Race.OnStart += () => began = true;
        // Ends the race within the first second of a countdown that takes three. The five seconds
        // after that would be enough for it to run out and raise OnStart.
        Finish(run, run.Ball);
        run.Host.Step(5);
        Assert.False(began);
    }

    [Fact]
    public void Players_who_do_not_arrive_in_time_have_no_race_time()
    {
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", "3");
        var ended = new List<bool>();
        // Keeps the argument of each call, so the list tells how often the race ended as well as
        // how.
        run.Race.OnEnd += ended.Add;
        run.Host.Step(10);
        Finish(run, run.Race.Players[1]);
        Assert.False(run.Race.Players[1].Controllable);
        Assert.Empty(ended);

        // Cuts the wait short: nearly 40 of the 50 seconds would be left.
        RaceClock.Time = 1;
        run.Host.Step(1.1f);
        Assert.Equal([true], ended);
        Assert.StartsWith("P1 N/A; P2 10.26", Lines);
        Assert.Contains("P3 N/A; PERSONAL BEST 50.00", Lines); // when the race ended, at the time limit

        // It's too late to change the results.
        Finish(run, run.Ball);
        Assert.Single(ended);
        Assert.StartsWith("P1 N/A", Lines);
        run.Host.Step(8);
        // Here the time is still shown after eight seconds, while it is gone by then when all have
        // arrived.
        Assert.True(new User(run.Host).Sees("RACE TIME"));
    }

    [Fact]
    public void When_nobody_arrives_the_level_can_only_be_played_again()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        run.Host.Step(50.1f);
        Assert.Contains("TIME'S UP", SceneManager.Find<HeadingStrip>()!.GetComponentsInChildren<Label>().Select(label => label.Text));
        Assert.Equal("RACE TIME N/A; PERSONAL BEST N/A", Lines);
        Assert.Equal(0, Medals);
        Assert.False(Context.Instance.GameProgressManager.Current!.IsLevelUnlocked("Garden"));
        Keyboard.Press(KeyCode.Enter);
        run.Host.Step(1);
        run.AwaitLevel();
        Assert.Equal(("Yard", 50), (GameManager.Instance!.LevelData.Name, RaceClock.Time));
    }

    /// <summary>
    /// The position is counted after the decimal point: 0.004 has its first digit other than 0 in
    /// the third place, and 0.5 in the first. The sign makes no difference. 1.5 has such a digit
    /// before the point and gives 0, and so does 0 itself, which has none at all.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1.5f, 0)]
    [InlineData(0.5f, 1)]
    [InlineData(-0.05f, 2)]
    [InlineData(0.004f, 3)]
    public void Small_times_are_shown_up_to_their_first_digit_other_than_0(float time, int digits) =>
        Assert.Equal(digits, RaceManager.GetSignificantDigitPosition(time));
}
