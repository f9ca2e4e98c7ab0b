/*
 * Checks where balls stand when a level begins, and what the countdown holds back until then. Many
 * tests write a yard of their own and load it with LoadUntilCountdown, which returns before the
 * race begins unless the start is instant. The tests of an author's try then load the level a
 * second time, with a start position. The old race stays until the host steps, so they remember it
 * and wait for another one. Two tests use GameRun and the real level scene, for a level that is
 * left or can't start.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class StartTests : IDisposable
{
    /// <summary>
    /// A ball on ground at height 0 has its centre here.
    /// </summary>
    private const float Radius = 0.41f;
    private const string Ramp = "\"transform_0_rotation\":\"10,0,0\"";
    /// <summary>
    /// On average 2 units a second, so the ground is well on its way before the countdown of three
    /// seconds ends.
    /// </summary>
    private const string MovingGround = "\"move_0_distance\":\"0,0,20\",\"move_0_duration\":\"10\"";
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// A ring has a radius of 1, with its first player at x = 1 and the others at equal angles.
    /// With three, the second stands at 120 degrees: cos 120 = -0.5 and sin 120 = 0.866. A single
    /// player gets the middle instead.
    /// </summary>
    [Theory]
    [InlineData(1, "0,0")]
    [InlineData(2, "1,0; -1,0")]
    [InlineData(3, "1,0; -0.5,0.866; -0.5,-0.866")]
    [InlineData(4, "1,0; 0,1; -1,0; 0,-1")]
    public void Players_who_share_a_start_begin_in_a_ring(int players, string places)
    {
        temp.WithYard(Yard.Start, Yard.Finish);
        Assert.Equal(places, PlacesOf(players));
    }

    /// <summary>
    /// A player's position in a start's list decides where the ball begins. Players who are in no list use the first start.
    /// </summary>
    [Fact]
    public void Players_begin_at_the_start_that_lists_them()
    {
        temp.WithYard(
            new("Start", "-4,0,0", "4,1,4", "\"start_0_startingplayers\":\"1,2\""),
            new("Start", "4,0,0", "4,1,4", "\"start_0_startingplayers\":\"3\""),
            Yard.Finish);
        // Player 4 is in no list and joins 1 and 2, which makes three around x = -4: -4 + 1 = -3,
        // and twice -4 - 0.5 = -4.5. Player 3 has the other start alone, and so its middle.
        Assert.Equal("-3,0; -4.5,0.866; 4,0; -4.5,-0.866", PlacesOf(4));
    }

    /// <summary>
    /// A camera that flew through the level to its place could meet things there that take hundreds of times longer to draw.
    /// </summary>
    [Fact]
    public void The_camera_is_in_its_place_from_the_first_frame()
    {
        // 40 and 30 put the start 50 units from the origin, so a camera that is still near the
        // origin after one frame fails the limit of 20.
        temp.WithYard(new("Start", "40,0,30", "4,1,4"), Yard.Finish);
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        run.Host.Step();
        Assert.InRange(Vector3.Distance(run.Ball.Camera!.Transform.Position, run.Ball.Transform.Position), 5, 20);
    }

    /// <summary>
    /// Lists the places on the ground as "x,z", in the order of the players, and checks the height
    /// apart, since the text leaves it out.
    /// </summary>
    private string PlacesOf(int players)
    {
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level, "--players", players.ToString());
        Assert.All(run.Race.Players, ball => Assert.Equal(Radius, ball.Transform.Position.y, 0.01f));
        return string.Join("; ", run.Race.Players.Select(ball => $"{Round(ball.Transform.Position.x)},{Round(ball.Transform.Position.z)}"));

        // A tiny negative value rounds to -0, which would print as "-0". Adding 0 makes it a plain
        // 0.
        static float Round(float value) => MathF.Round(value, 3) + 0f;
    }

    [Fact]
    public void The_countdown_holds_the_balls_and_the_clock()
    {
        temp.WithYard(Yard.Start, Yard.Finish);
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        var number = SceneManager.Find<CountDown>()!.GetComponentInChildren<Label>()!;
        var clock = SceneManager.Find<RaceUi>()!.Timer.GetComponentInChildren<Label>()!;
        var began = Clock.RealTime;
        var said = new List<string>();
        // Held down all the time, so the ball would roll at once if the countdown didn't hold it.
        Keyboard.Press(KeyCode.UpArrow);
        while (!run.Ball.Controllable)
        {
            Assert.Equal("50", clock.Text);
            run.Host.Step();
            // Notes a number only when it changes. An empty text before the first one equals the
            // default, and is left out.
            if (number.Text != said.LastOrDefault("")) said.Add(number.Text);
        }

        Assert.Equal(3, Clock.RealTime - began, 0.1);
        Assert.Equal(["3", "2", "1"], said);
        Assert.Equal(new Vector3(0, Radius, 0), run.Ball.Transform.Position);
        run.Host.Step(1.5f);
        Assert.Equal(("GO", "48"), (number.Text, clock.Text));
        Assert.True(run.Ball.Transform.Position.z > 3);
    }

    /// <summary>If machines went on, or started late, they would not match those of a replay.</summary>
    [Theory]
    [InlineData("Race", 0.5f)]
    [InlineData("Race", 1.5f)]
    [InlineData("Race", 2.5f)]
    [InlineData("Race", 0.1f, 2.9f)]
    [InlineData("Arena", 0.5f, 1.5f, 2.5f)]
    public void A_pause_in_the_countdown_holds_the_marbles_the_numbers_and_the_machines(string type, params float[] pauses)
    {
        temp.WithYardOf(type, Yard.Start, Yard.Finish, Yard.Ferry);
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        run.Host.Step(0.04f);
        var user = new User(run.Host);
        var number = SceneManager.Find<CountDown>()!.GetComponentInChildren<Label>()!;
        var ferry = run.Find("Block 3"); // x is the time since the countdown began
        foreach (var pause in pauses)
        {
            // The ferry serves as the clock, because pauses must not count.
            run.Host.StepUntil(() => ferry.Position.x >= pause, 3);
            user.Press(KeyCode.Escape);
            // Longer than the whole countdown, which would be over if it went on.
            run.Host.Step(4);
            // At 0.5 seconds this is 3 - 0 = 3, at 1.5 it is 3 - 1 = 2, and at 2.9 it is 3 - 2 =
            // 1.
            Assert.Equal((false, $"{3 - (int)pause}"), (run.Ball.Controllable, number.Text));
            user.Press(KeyCode.Escape);
        }

        run.AwaitStart();
        // The pauses of four seconds have added nothing to it.
        Assert.Equal(RaceManager.LeadTime, ferry.Position.x, 0.001f);
        var clock = SceneManager.Find<LevelTimer>()!;
        var seconds = clock.Time;
        run.Host.Step(2);
        Assert.Equal(seconds - 2, clock.Time, 0.03f);
    }

    /// <summary>Like when a player presses the restart key twice: the first scene is gone before its music is loaded.</summary>
    [Fact]
    public void A_level_that_is_left_while_it_loads_begins_no_race()
    {
        using var run = new GameRun(temp.Path, "--level", "Colors/Blue A");
        Subsystems.Register(); // for the real level scene
        SceneManager.SceneLoaded += Leave;
        Assert.True(run.RunTo(LevelScene.Name));
        run.Host.Step(1);
        // The event is static and outlives the test; later levels would get a Leaver, too.
        SceneManager.SceneLoaded -= Leave;
        Assert.Null(GameManager.Instance);
        Assert.Empty(SceneManager.FindAll<RaceManager>());

        static void Leave(LoadedScene scene)
        {
            if (scene.Name == LevelScene.Name) new SceneObject("Leaver").AddComponent<Leaver>();
        }
    }

    /// <summary>Destroys the game manager in the first frame of the scene, as if the player had left the level.</summary>
    private sealed class Leaver : Component
    {
        /// <summary>
        /// Runs on in later frames, where no manager is left and "?." gives null.
        /// </summary>
        protected override void Update() => DestroyNow(GameManager.Instance?.SceneObject);
    }

    [Fact]
    public void An_instant_start_has_no_countdown()
    {
        temp.WithYard(Yard.Start, Yard.Finish);
        // This run only serves to write the setting into the folder. It is closed before the next
        // one reads it.
        using (new LevelRun(temp.Path, Yard.Level))
        {
            Context.Settings.InstantStart = true;
            Context.Instance.SettingsDataManager.Save();
        }

        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        Assert.True(run.Ball.Controllable);
        Assert.Equal("", SceneManager.Find<CountDown>()!.GetComponentInChildren<Label>()!.Text);
        run.Host.Step(1.5f); // of 50 seconds
        Assert.Equal("48", SceneManager.Find<RaceUi>()!.Timer.GetComponentInChildren<Label>()!.Text);
    }

    /// <summary>During the countdown, the ball stays on its spot of the ground, even if that slopes or moves.</summary>
    [Theory]
    [InlineData(Ramp, false, "1")]
    [InlineData(Ramp, true, "3")]
    [InlineData(MovingGround, false, "3")]
    [InlineData(MovingGround, true, "1")]
    [InlineData("\"rotate_0_distance\":\"0,0,28\",\"rotate_0_duration\":\"4\"", false, "1")] // a rocking board
    public void An_authors_try_begins_where_he_clicked_also_after_a_restart(string ground, bool instant, string players)
    {
        temp.WithYard(Yard.Start, Yard.Finish, new("Block", "26,4,5", "8,0.5,10", ground));
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level, "--players", players);
        Assert.True(Casts.Ray(new Vector3(29, 9, 1), Vector3.Down, out var clicked)); // from above the block
        // In the block's own coordinates, so that TransformPoint can tell later where the same
        // spot has moved to.
        var spot = run.Find("Block 3").InverseTransformPoint(clicked.Point);
        Context.Settings.InstantStart = instant;
        LevelLoader.Load(startPosition: clicked.Point);
        // The first round looks at the load above, the second at the reload at the end of the
        // first.
        for (var time = 0; time < 2; time++)
        {
            var last = run.Race;
            Assert.True(run.Host.StepUntil(() => run.Race is { } race && race != last, 5));
            // With an instant start the ball may be free at once, and at least one frame has to be
            // checked.
            do
            {
                run.Host.Step();
                var position = run.Ball.Transform.Position; // a radius above the spot
                // The distance includes the radius of 0.41, which leaves less than 0.1 for lagging
                // behind.
                Assert.InRange(Vector3.Distance(run.Find("Block 3").TransformPoint(spot), position), 0, 0.5f);
                Assert.InRange(Vector3.Distance(run.Ball.Camera!.Transform.Position, position), 5, 20);
            }
            while (!run.Ball.Controllable);

            run.Host.Step(0.5f);
            Assert.Equal("Block 3", run.Ball.GetComponent<Ball>()!.GroundedObject?.Name);
            LevelLoader.Instance.ReloadScene();
        }
    }

    /// <summary>The player gives up before or after the race begins. The ground moves on meanwhile.</summary>
    [Theory, InlineData(0.3f), InlineData(4)]
    public void A_marble_given_up_in_an_authors_try_comes_back_to_the_same_spot_of_the_ground(float seconds)
    {
        temp.WithYard(Yard.Start, Yard.Finish,
            new("Block", "26,4,5", "8,0,10", "\"move_0_distance\":\"0,0,40\",\"move_0_duration\":\"20\""));
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        var last = run.Race;
        var clicked = new Vector3(29, 4, 1);
        // This is (3, 0, -4) from the block's centre. A plain difference is enough, because this
        // block moves without turning.
        var spotOnBlock = clicked - new Vector3(26, 4, 5);
        LevelLoader.Load(startPosition: clicked);
        Assert.True(run.Host.StepUntil(() => run.Race is { } race && race != last, 5));
        run.Host.Step(seconds);
        new User(run.Host).Press(KeyCode.R);
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 3));

        // It must come back before it moves again.
        Assert.True(run.Host.StepUntil(() => run.Ball.Alive || run.Ball.GetComponent<Rigidbody>()!.Velocity.Length > 0, 4));
        Assert.True(run.Ball.Alive, "It rolls on, unseen.");
        Assert.InRange(Vector3.Distance(run.Find("Block 3").Position + spotOnBlock, run.Ball.Transform.Position), 0, 0.5f);
        run.Host.Step(0.5f);
        Assert.Equal("Block 3", run.Ball.GetComponent<Ball>()!.GroundedObject?.Name);
    }

    /// <summary>A loose block falls down during the countdown, and a turning log is upside down by its end.</summary>
    [Theory]
    [InlineData("\"rigidbody_0_iskinematic\":\"False\"")]
    [InlineData("\"rotate_0_distance\":\"0,0,360\",\"rotate_0_duration\":\"6\"")]
    public void An_authors_try_begins_where_he_clicked_even_if_the_ground_falls_or_turns_over(string ground)
    {
        temp.WithYard(Yard.Start, Yard.Finish, new("Block", "26,4,5", "8,0.5,10", ground));
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        var last = run.Race;
        LevelLoader.Load(startPosition: new Vector3(29, 4, 1));
        Assert.True(run.Host.StepUntil(() => run.Race is { } race && race != last, 5));
        run.AwaitStart();
        // Compares with the place in the world, not on the block, which at 360 degrees in 6
        // seconds has made half a turn after 3.
        Assert.InRange(Vector3.Distance(new Vector3(29, 4 + Radius, 1), run.Ball.Transform.Position), 0, 0.1f);
    }

    /// <summary>An instant start plays the whole countdown in one frame, in which the key counts as just pressed all the time.</summary>
    [Theory]
    [InlineData(KeyCode.Backspace, 2)] // restarts the level, once
    [InlineData(KeyCode.R, 1)] // gives up, which isn't possible yet
    public void A_key_pressed_during_an_instant_start_works_at_most_once(KeyCode key, int loads)
    {
        temp.WithYard(Yard.Start, Yard.Finish).WithFiles("Settings/App.json={'InstantStart':true}");
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        // Starts after the first load. ReloadScene makes one, and only Backspace another.
        var loaded = 0;
        SceneManager.SceneLoaded += _ => loaded++;
        LevelLoader.Instance.ReloadScene();
        Keyboard.Press(key);
        run.Host.Step();
        Keyboard.Release(key);
        run.Host.Step(1);
        Assert.Equal((loads, true), (loaded, run.Ball.Alive));
    }

    [Theory]
    [InlineData("Race, Arena")]
    [InlineData("Race")]
    public void A_level_that_cannot_start_shows_a_message_and_leads_back_to_the_menu(string type)
    {
        // Announced beforehand, because the missing start is going to be logged as an error.
        LoggedErrors.Expect("InvalidDataException");
        temp.WithYardOf(type, Yard.Finish); // without a start
        using var run = new GameRun(temp.Path, "--level", Yard.Level);
        Subsystems.Register(); // for the real level scene
        Assert.True(run.RunTo(LevelScene.Name));
        var user = new User(run.Host);
        run.Host.Step(3);
        Assert.True(user.Sees("LEVEL CAN'T START"));

        user.Press(KeyCode.Enter);
        run.Host.Step(3);
        Assert.Equal(MenuScene.Name, SceneManager.Active.Name);
    }
}
