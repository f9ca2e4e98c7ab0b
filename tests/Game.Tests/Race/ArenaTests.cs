using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Race;

public sealed class ArenaTests : IDisposable
{
    private const float Radius = 0.41f; // of a ball
    private readonly TemporaryFolder temp = new();

    private static ArenaManager Arena => (ArenaManager)GameManager.Instance!.GameplayManager!;

    private static int[] Scores => [.. Arena.Scores.Values];

    public void Dispose() => temp.Dispose();

    /// <param name="actors">"Player" or "CPU" for each, with commas.</param>
    private LevelRun Load(string actors, string mode = "Hit", int time = 60, bool realistic = false, string arena = "Blue Arena")
    {
        var list = string.Join(",", actors.Split(',').Select(actor => $"'{actor}'"));
        var handling = realistic ? "true" : "false";
        temp.WithFiles(
            $"Settings/App.json={{'ArenaSettings':[{list}],'ArenaMode':'{mode}','ArenaTime':{time},'RealisticHandling':{handling}}}");
        return LevelRun.LoadUntilCountdown(temp.Path, "Colors/" + arena);
    }

    private LevelRun Begin(string actors, string mode = "Hit", int time = 60)
    {
        var run = Load(actors, mode, time);
        run.AwaitStart();
        return run;
    }

    /// <summary>Puts a ball on the floor, and lets it roll.</summary>
    private static void Put(GameEntity ball, float x, float z, Vector3 velocity = default)
    {
        var body = ball.GetComponent<Rigidbody>()!;
        body.Position = new Vector3(x, Radius, z);
        body.Velocity = velocity;
    }

    /// <summary>Drops the balls beside the floor, and waits until the first one is dead.</summary>
    private static void Drop(LevelRun run, params GameEntity[] balls)
    {
        foreach (var (index, ball) in balls.Index()) Put(ball, 10, 2 * index);
        Assert.True(run.Host.StepUntil(() => !balls[0].Alive, 2));
    }

    [Theory]
    [InlineData("........", 4)] // Dots are free spots, and the ring goes on from the last one to the first.
    [InlineData("x...x...", 2)]
    [InlineData("..xx....", 7)]
    [InlineData(".x..x.xx", 3)]
    [InlineData("x.", 1)]
    public void A_lift_takes_the_middle_of_the_longest_free_stretch(string ring, int spot) =>
        Assert.Equal(spot, PositionChooser.ChoosePosition([.. ring.Select(mark => mark == '.')]).First());

    [Fact]
    public void Balls_wait_on_a_ring_until_the_start_and_two_people_share_the_keyboard()
    {
        using var run = Load("Player,CPU,Player,CPU");
        var balls = Arena.Players;
        Keyboard.Press(KeyCode.W);
        run.Host.Step(2.5f);

        // The ring has a radius of 4, and the balls are on its diagonals.
        var far = 4 / MathF.Sqrt(2);
        Vector3[] ring = [new(far, Radius, far), new(-far, Radius, far), new(-far, Radius, -far), new(far, Radius, -far)];
        Assert.Equal(ring, balls.Select(ball => ball.Transform.Position), (a, b) => Vector3.Distance(a, b) < 0.01f);
        Assert.Single(CameraManager.Instance!.Cameras);

        // W only steers the second person. The computer players steer by themselves.
        run.AwaitStart();
        Assert.Equal([false, true, true, true], balls.Select(ball => ball.GetComponent<Ball>()!.Direction != Vector3.Zero));
    }

    [Fact]
    public void In_the_mode_Hit_a_player_scores_by_pushing_another_off_the_floor()
    {
        using var run = Begin("Player,Player,Player");
        var balls = Arena.Players;
        Drop(run, balls[2]);
        Assert.Equal([0, 0, 0], Scores);

        // The first ball pushes the second one over the edge.
        Put(balls[1], 5.3f, 3);
        Put(balls[0], 3.5f, 3, new Vector3(9, 0, 0));
        Assert.True(run.Host.StepUntil(() => !balls[1].Alive, 2));
        Assert.Equal([1, 0, 0], Scores);
    }

    /// <summary>A teleport switches the ball off, which also cancels everything that the ball was waiting for.</summary>
    [Fact]
    public void A_push_is_forgotten_after_two_seconds_even_if_the_ball_was_teleported()
    {
        using var run = Begin("Player,Player");
        var balls = Arena.Players;
        Put(balls[1], 0, 0);
        Put(balls[0], -1.5f, 0, new Vector3(6, 0, 0));
        var touch = balls[1].GetComponent<LastTouch>()!;
        Assert.True(run.Host.StepUntil(() => touch.LastContact == balls[0], 1));
        balls[1].Show(false);
        run.Host.Step(0.5f);
        balls[1].Show(true);
        Assert.Equal(balls[0], touch.LastContact);

        // With the half second above, this is just over two seconds.
        Put(balls[1], 0, 2);
        run.Host.Step(1.6f);
        Drop(run, balls[1]);
        Assert.Equal([0, 0], Scores);
    }

    [Fact]
    public void In_the_mode_Survive_everybody_alive_scores_for_each_death_until_the_time_is_up()
    {
        using var run = Begin("Player,Player,Player", "Survive", time: 6);
        var balls = Arena.Players;
        Drop(run, balls[0]);
        balls[0].Kill(Vector3.Up); // Scores nothing, because the ball is dead already.
        Drop(run, balls[1]);
        Assert.Equal([0, 1, 2], Scores);

        run.Host.Step(6);
        Assert.DoesNotContain(balls, ball => ball.Controllable);
        Drop(run, balls[2]);
        Assert.Equal([0, 1, 2], Scores);
        Assert.False(Directory.Exists(temp["Replays"])); // Only races are recorded.
    }

    [Fact]
    public void Fallen_balls_come_back_on_a_lift_each_and_the_lifts_wait_during_a_pause()
    {
        const float heightOnLift = 1.5f + Radius;
        using var run = Begin("Player,Player");
        var balls = Arena.Players;
        Drop(run, [.. balls]);
        Keyboard.Press(KeyCode.UpArrow); // must not move the ball while the lift holds it

        // The balls come back after 2 seconds.
        run.Host.Step(1.9f);
        Assert.False(balls[0].Alive);
        run.Host.Step(0.4f);

        var height = balls[0].Transform.Position.y;
        var time = SceneManager.Find<Timer>()!.Time;
        Clock.Scale = 0;
        run.Host.Step(3);
        Assert.Equal((height, time), (balls[0].Transform.Position.y, SceneManager.Find<Timer>()!.Time));
        Clock.Scale = 1;

        // A lift descends for 1 second, and then lets its ball go.
        var body = balls[0].GetComponent<Rigidbody>()!;
        Assert.True(run.Host.StepUntil(() => !body.IsKinematic, 0.8f));
        Assert.InRange(body.Velocity.Length, 0, 1);
        Assert.Equal(new Vector3(Radius, Radius, Radius), balls[0].Transform.LocalScale, (a, b) => a == b);
        Vector3[] expected = [new(-4, heightOnLift, 0), new(4, heightOnLift, 0)];
        var positions = balls.Select(ball => ball.Transform.Position).OrderBy(position => position.x);
        Assert.Equal(expected, positions, (a, b) => Vector3.Distance(a, b) < 0.05f);

        // It stays for another half second.
        run.Host.Step(0.4f);
        Assert.Equal(heightOnLift, balls[1].Transform.Position.y, 0.02f);
        run.Host.Step(1.5f);
        Assert.Null(SceneManager.Find<Platform>());
        Assert.Equal(Radius, balls[1].Transform.Position.y, 0.02f);
    }

    /// <summary>The player who fell first may be standing already, or just be dropping from the lift.</summary>
    [Theory]
    [InlineData(1.4f)]
    [InlineData(6)]
    public void A_lift_does_not_come_down_on_a_ball_at_rest(float secondsBetweenFalls)
    {
        using var run = Begin("Player,Player");
        Drop(run, Arena.Players[0]);
        run.Host.Step(secondsBetweenFalls);
        Drop(run, Arena.Players[1]);
        run.Host.Step(6);

        Assert.Equal([Radius, Radius], Arena.Players.Select(ball => ball.Transform.Position.y), (a, b) => MathF.Abs(a - b) < 0.02f);
    }

    [Fact]
    public void The_podium_shows_all_who_scored_and_the_winner_the_largest()
    {
        using var run = Begin("Player,Player,Player,Player", time: 12);
        var balls = Arena.Players;
        var user = new User(run.Host);

        // Each attacker pushes the first ball over the edge, gets out of the way, and waits until it is back.
        foreach (var attacker in new[] { 2, 1, 2, 3 })
        {
            Put(balls[0], 5.3f, 3);
            Put(balls[attacker], 3.5f, 3, new Vector3(6, 0, 0));
            Assert.True(run.Host.StepUntil(() => !balls[0].Alive, 2));
            Put(balls[attacker], attacker, 0);
            run.Host.StepUntil(() => balls[0].Alive && !balls[0].GetComponent<Rigidbody>()!.IsKinematic, 4);
            SceneManager.Find<Timer>()!.Time = 5; // leaves enough time for the next attacker
        }

        Assert.Equal([0, 1, 2, 1], Cards().Select(card => card.Score));

        // The cards of the podium follow those of the four players. Those with the next lower score have two thirds of the size.
        run.Host.Step(10);
        var podium = Cards().Skip(4);
        Assert.Equal([(2, 1), (1, 2 / 3f), (1, 2 / 3f)], podium.Select(card => (card.Score, card.Transform.LocalScale.x)));
        Assert.Equal(GoogleIcons.navigate_next, user.Focused);

        user.Press(KeyCode.Enter);
        run.Host.Step(1);
        run.AwaitLevel();
        Assert.Equal("Green Arena", LevelSession.Settings.Level!.Name);
        Assert.Equal([0, 0, 0, 0], Scores);

        static List<ArenaScoreCard> Cards() => Arena.GetComponentsInChildren<ArenaScoreCard>();
    }

    [Fact]
    public void The_next_open_arena_is_played_by_the_same_players()
    {
        temp.WithYardOf("Arena", Yard.Start)
            .WithFiles("Campaigns/Mine/campaign.json={'Other':[{'Name':'Yard'},{'Name':'Garden'}]}", "Settings/App.json={'ArenaTime':1}");
        using var run = new LevelRun(temp.Path, Yard.Level); // by default with a person and a computer player
        run.Host.Step(3);
        new User(run.Host).Press(KeyCode.Enter);
        run.Host.Step(1);
        run.AwaitLevel();
        Assert.Equal("Garden", Arena.Settings.Level.Name);
        Assert.NotNull(Arena.Players[1].GetComponent<ComputerController>());
    }

    [Theory]
    [InlineData("CPU,CPU,CPU,CPU", false)]
    [InlineData("CPU,CPU,CPU,CPU", true)]
    [InlineData("Player,CPU,CPU,CPU", false)]
    [InlineData("Player,CPU", false)]
    [InlineData("Player,CPU", true, "Green Arena")]
    [InlineData("CPU,CPU,CPU,CPU", false, "Green Arena")]
    [InlineData("CPU,CPU,CPU,CPU", true, "Green Arena")]
    [InlineData("CPU,CPU,CPU,CPU", false, "Red Arena")]
    [InlineData("CPU,CPU,CPU,CPU", true, "Red Arena")]
    [InlineData("CPU,CPU,CPU,CPU", false, "Blue Arena", 6)]
    public void Computer_players_score_and_seldom_fall_by_themselves(
        string actors, bool realistic, string arena = "Blue Arena", int framesPerSecond = 50)
    {
        using var run = Load(actors, realistic: realistic, arena: arena);
        run.Host.FrameLength = 1f / framesPerSecond;
        var over = false;
        Arena.OnOver += () => over = true;
        Assert.True(run.Host.StepUntil(() => over, 66));
        var points = Scores.Sum();
        var deaths = Arena.Players.Sum(ball => ball.Deahts);
        Assert.InRange(points, Scores.Length, 60);
        Assert.InRange(deaths - points, 0, deaths / 3);
    }

    /// <summary>In a corner there is an abyss on two sides, where a careful player could brake back and forth for ever.</summary>
    [Theory]
    [InlineData(-3.94f, -5.16f, -3.4f, -1.1f)]
    [InlineData(-5.6f, 3.5f, -0.9f, -2.6f)]
    public void A_computer_player_comes_back_from_a_corner_of_the_floor(float x, float z, float otherX, float otherZ)
    {
        using var run = Begin("Player,CPU");
        Put(Arena.Players[0], otherX, otherZ);
        Put(Arena.Players[1], x, z, new Vector3(0.1f, 0, 0));
        Assert.True(run.Host.StepUntil(() => Vector3.Distance(new Vector3(x, Radius, z), Arena.Players[1].Transform.Position) > 1, 3));
    }

    [Fact]
    public void The_hamster_ball_on_a_players_card_moves_like_the_one_in_the_arena()
    {
        using var run = LevelRun.LoadUntilCountdown(temp.Path, "Colors/Blue Arena", "--skin", "hball");
        run.AwaitStart();
        Put(run.Ball, 0, 0, new Vector3(2, 0, 1));
        run.Host.Step(0.3f);

        var worn = (HBall)run.Ball.Skin!;
        var shown = SceneManager.FindAll<HBall>().Single(skin => skin != worn && skin.Player == run.Ball);
        Assert.Equal(Extensions.hexToColor(run.Ball.Owner.Color), shown.hoops.Material!.Color);
        Assert.True(worn.hoops.Transform.Up == shown.hoops.Transform.Up);
        Assert.True(worn.hamsterOrigin.Forward == shown.hamsterOrigin.Forward);
        Assert.Equal(worn.controller.Speed, shown.controller.Speed);
    }

    [Theory]
    [InlineData(1080, 1920, 0.3164f)]
    [InlineData(2560, 1080, 1)]
    public void An_overlay_shrinks_only_on_a_narrower_screen(int width, int height, float scale)
    {
        using var host = new HeadlessHost();
        Screen.Resize(width, height);
        var overlay = new SceneObject("Overlay").AddComponent<CameraCanvasScaler>().Transform;
        host.Step();
        Assert.Equal(scale, overlay.LocalScale.y, 0.0001f);
    }
}
