/*
 * Runs marbles against the catapult, bumpers and roaming enemies in a simulated game and checks
 * what becomes of both. A test opens a LevelRun, either on a showcase level through Open or on a
 * small yard written into the temporary folder beforehand, and then advances time by hand through
 * run.Host. It moves a marble with Put or gives Pilot a list of waypoints, and reads positions,
 * survival and state graphs back from the live scene. StatesUntil condenses a graph's progress
 * into one comparable string. Errors logged along the way are judged in Dispose, after the test's
 * own assertions.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Race;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Marbles meet the catapult and the enemies that roam, each in its level of the showcase.</summary>
public sealed class CastShowcaseTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();
    private readonly LogRecorder heard = new();

    /// <summary>
    /// xUnit creates a new instance for each test case and disposes it afterwards, so an error
    /// logged during a case fails it even if its own assertions passed. The assertion comes last
    /// because it may throw, and the recorder and the folder have to be released before that.
    /// </summary>
    public void Dispose()
    {
        heard.Dispose();
        temp.Dispose();
        Assert.Empty(heard.Errors);
    }

    private LevelRun Open(string level, params string[] switches) => new(temp.Path, "Showcase/" + level, switches);

    /// <summary>
    /// Only x and z of the given point count. The height becomes 0.41, the radius of a marble, so
    /// that it touches a floor at height 0 without sinking in.
    /// </summary>
    private static void Put(GameEntity ball, Vector3 onFloor) => ball.GetComponent<Rigidbody>()!.Position = onFloor.SetY(0.41f);

    /// <summary>The states that a graph goes through until something has happened.</summary>
    private static string StatesUntil(LevelRun run, StateMachine graph, Func<bool> condition)
    {
        var states = new List<string?>();
        // Arguments are evaluated from left to right, so the failure message is built after the
        // stepping and lists the states seen until the 15 seconds ran out.
        Assert.True(run.Host.StepUntil(() =>
        {
            // A state is noted only when it differs from the last one, so staying in it for many
            // frames gives one entry. This happens before the condition is checked, so the state
            // in which the condition comes true is still included.
            if (states.LastOrDefault() != graph.Current?.Name) states.Add(graph.Current?.Name);
            return condition();
        }, 15), string.Join(' ', states));
        return string.Join(' ', states);
    }

    [Theory]
    [InlineData("Bumpers", 1.5f, 30)]
    [InlineData("Catapult", 0, 32)]
    [InlineData("Bowling Ball", 6, 26)]
    [InlineData("Blockers", 0, 24)]
    [InlineData("Cone", 5, 26)]
    public void A_marble_reaches_the_finish_unharmed(string level, float x, float goal)
    {
        using var run = Open(level);
        // Waypoints are x and z on the floor. For the cone, the marble goes to (0, 2), swings out
        // to (5, 6) and then runs straight on to (5, 26).
        Pilot.Take(run.Ball, [new Vector2(0, 2), new Vector2(x, 6), new Vector2(x, goal)]);
        // Dizziness or death ends the wait as well, so a harmed marble fails the next assertion at
        // once instead of after 30 seconds.
        Assert.True(run.Host.StepUntil(() => run.Race.FinishedBalls.Count > 0 || run.Ball.HasEffect("dizzy") || !run.Ball.Alive, 30));
        Assert.Single(run.Race.FinishedBalls);
    }

    [Theory]
    [InlineData("Bowling Ball", "Bowling ball")]
    [InlineData("Blockers", "Blocker")]
    [InlineData("Saw Blade", "Saw blade")]
    [InlineData("Cone", "Cone")]
    public void Enemies_stop_during_a_pause_and_move_the_same_way_in_every_race(string level, string name)
    {
        var ends = new List<Vector3>();
        // Both races contain 2.5 + 2 = 4.5 seconds of running time, but differ in the number of
        // players and in the length of the pause. An enemy that moved on while paused would gain 3
        // seconds in the second race and end elsewhere.
        foreach (var (players, pause) in new[] { ("1", 1f), ("4", 4f) })
        {
            using var run = Open(level, "--players", players);
            var enemy = run.Find(name).GetComponentInChildren<Rigidbody>()!;
            var start = enemy.Position;
            run.Host.Step(2.5f);
            Clock.Scale = 0;
            run.Host.Step(pause);
            // The scale is static and outlives the run, so it has to be back at 1 before the enemy
            // can move again and before the next race opens.
            Clock.Scale = 1;
            run.Host.Step(2);
            // Without this, an enemy that stands still would pass the comparison of the two ends.
            Assert.True(start.Distance(enemy.Position) > 0.3f);
            ends.Add(enemy.Position);
        }

        Assert.True(ends[0].Distance(ends[1]) < 0.001f, string.Join(", ", ends));
    }

    [Fact]
    public void A_saw_blade_warns_before_it_attacks_and_then_returns()
    {
        using var run = Open("Saw Blade", "--players", "4");
        var saw = run.Find("Saw blade").GetComponent<SawBlade>()!;
        var victim = run.Race.Players[3];

        // The path has 30 steps along this line.
        const float pathZ = 14;
        // A path of n steps has n + 1 points, as both ends count.
        Assert.Equal(30 + 1, saw.graph.Blackboard.Get<List<Vector3>>("path").Count);
        saw.KillOnTouch = false; // Has no effect.
        Vector3? hit = null;
        victim.OnEntityKilled += force => hit = force;
        Put(victim, saw.Transform.Position + Vector3.Forward * 4.5f);

        // The wait ends with the kill, so Dash as the last state shows that the marble dies in the
        // dash and not from an earlier touch.
        Assert.Equal("Patrol Notice Chase Aim Warn Dash", StatesUntil(run, saw.graph, () => hit != null));
        Assert.True(new Vector3(0, -20, 0) == hit);
        // Both have to hold in the same frame: the saw is back on its line, and its victim lives
        // again.
        Assert.True(run.Host.StepUntil(() => MathF.Abs(saw.Transform.Position.z - pathZ) < 0.01f && victim.Alive, 10));

        // The sign of its attention is gone.
        Assert.Empty(SceneManager.FindAll<AboveEntityWorldText>());
    }

    [Fact]
    public void A_saw_blade_misses_a_marble_that_leaves_the_marked_lane()
    {
        using var run = Open("Saw Blade");
        var saw = run.Find("Saw blade").GetComponent<SawBlade>()!;
        Put(run.Ball, saw.Transform.Position + Vector3.Back * 4.5f);
        StatesUntil(run, saw.graph, () => saw.graph.Current!.Name == "Warn");
        // The marble waits a little into the warning before it moves, so it dodges a lane that is
        // already marked.
        run.Host.Step(0.2f);
        var here = run.Ball.Transform.Position.FromXZ();
        // Only x changes, so the marble leaves at a right angle to the line between it and the
        // saw. It heads for the far side: with the saw at x = 1, it goes to -4.
        Pilot.Take(run.Ball, [here, here.SetX(saw.Transform.Position.x > 0 ? -4 : 4)]);

        StatesUntil(run, saw.graph, () => saw.graph.Current!.Name == "Rest");
        Assert.True(run.Ball.Alive);
    }

    [Fact]
    public void A_saw_blade_climbs_a_step_smoothly()
    {
        // In a straight line onto a block that is half a unit high.
        const string path = "\"sawblade_0_path\":\"False|0,0,0& 0,0,0& 0,0,0& Broken& 0|0,0,-6& 0,0,0& 0,0,0& Broken& 0\"";
        temp.WithYard(Yard.Start, Yard.Finish, new("Block", "-3,0.5,-9", "6,1,6"), new("SawBlade", "0,0,-7", "1,1,1", path));
        using var run = new LevelRun(temp.Path, Yard.Level);
        var look = SceneManager.FindAll<SawBladeLook>().Single();
        var largestRise = 0f;
        // Stepping single frames gives the rise per frame, which a longer step would add up.
        for (var time = 0f; time < 7; time += run.Host.FrameLength)
        {
            var before = look.body.Position.y;
            run.Host.Step(run.Host.FrameLength);
            largestRise = MathF.Max(largestRise, MathF.Abs(look.body.Position.y - before));
        }

        // In several small steps.
        Assert.InRange(largestRise, 0.05f, 0.15f);
    }

    [Fact]
    public void A_saw_blade_does_not_climb_a_wall_of_two_blocks()
    {
        const string path = "\"sawblade_0_path\":\"False|0,0,0& 0,0,0& 0,0,0& Broken& 0\"";
        Yard.Thing[] wall = [new("Block", "-3,0.5,-7.5", "6,0.5,1"), new("Block", "-3,1.5,-7.5", "6,1,1")];
        temp.WithYard([Yard.Start, Yard.Finish, .. wall, new("SawBlade", "0,0,-7", "1,1,1", path)]);
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Equal(0, SceneManager.FindAll<SawBladeLook>().Single().body.Position.y, 0.01f);
    }

    [Fact]
    public void A_cone_hides_near_a_marble_until_the_marble_is_gone()
    {
        using var run = Open("Cone");
        var cone = run.Find("Cone").GetComponent<Cone>()!;

        // Its path has 40 steps.
        Assert.Equal(40 + 1, cone.graph.Blackboard.Get<List<Vector3>>("path").Count);
        Put(run.Ball, cone.Transform.Position + Vector3.Back * 4.5f);
        Assert.Equal("Walk Notice Run Hide", StatesUntil(run, cone.graph, () => cone.graph.Current!.Name == "Hide"));
        // The cone is still approaching when it crosses that distance, so a frame's movement can
        // only leave it slightly nearer.
        Assert.InRange(cone.Transform.Position.Distance(run.Ball.Transform.Position), 2.3f, 2.5f); // It hides at 2.5.

        // The marble is taken away while the graph is still in Hide, which is why the next list
        // begins with that state.
        Put(run.Ball, Vector3.Forward);
        Assert.Equal("Hide Look back Walk", StatesUntil(run, cone.graph, () => cone.graph.Current!.Name == "Walk"));
    }

    [Fact]
    public void A_bowling_ball_patrols_a_circle_and_pushes_nearby_marbles()
    {
        using var run = Open("Bowling Ball");
        var bowling = run.Find("Bowling ball").GetComponentInChildren<BowlingBall>()!;

        // The circle has a radius of 2, which the ball doesn't keep exactly.
        Assert.False(run.Host.StepUntil(() => bowling.Transform.Position.Distance(bowling.center.Position) is < 1.5f or > 3.2f, 10));

        Put(run.Ball, bowling.center.Position);
        var marble = run.Ball.GetComponent<Rigidbody>()!;
        // The push is recognized by the marble's speed, as it was placed at the center without any
        // steering.
        Assert.Equal("Patrol Notice Chase", StatesUntil(run, bowling.fsmGraph, () => marble.Velocity.Length > 6));
        Assert.True(run.Ball.Alive);
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, false)]
    public void A_lost_bowling_ball_returns_after_ten_seconds_if_allowed(bool respawn, bool breaks)
    {
        using var run = Open("Bowling Ball");
        var bowling = run.Find("Bowling ball").GetComponentInChildren<BowlingBall>()!;
        bowling.Respawn = respawn;
        // From a height of 6 above its usual place, the ball falls onto the floor and shatters. At
        // x = 15 it is lost without leaving a Shatter.
        bowling.GetComponent<Rigidbody>()!.Position = breaks ? new Vector3(0, 6, 14) : new Vector3(15, 0, 14);
        Assert.True(run.Host.StepUntil(() => !bowling.SceneObject.Active, 2));
        Assert.Equal(breaks, SceneManager.FindAll<Shatter>().Any());

        // The two steps enclose the ten seconds: still gone after 9.9, and back after 10.1 if it
        // may respawn.
        run.Host.Step(9.9f);
        Assert.False(bowling.SceneObject.Active);
        run.Host.Step(0.2f);
        Assert.Equal(respawn, bowling.SceneObject.Active);
        if (respawn) Assert.True(bowling.Transform.Position.Distance(new Vector3(0, 0.62f, 14)) < 0.1f);
    }

    /// <summary>Blockers move by whole units: up to a fence at 2.5, they get 2 units far. The floor ends at 15.</summary>
    [Theory]
    [InlineData(5, 2)]
    [InlineData(1.5f, 0)]
    [InlineData(0, 15)]
    public void A_blocker_stays_within_its_fence_or_without_one_on_its_floor(float fence, float farthest)
    {
        // The fence is the yard's block number 4.
        var link = fence > 0 ? "\"blocker_0_boundaries\":\"00000004\"" : null;
        temp.WithYard(Yard.Start, Yard.Finish, new("Blocker", "0,0,0", "1,1,1", link), new("Boundary", "0,0,0", $"{fence},1,{fence}"));
        using var run = new LevelRun(temp.Path, Yard.Level);
        var blocker = run.Find("Blocker 3");
        var reached = 0f;
        // This adds up to 150 seconds, looked at twice a second.
        for (var i = 0; i < 300; i++)
        {
            run.Host.Step(0.5f);
            reached = MathF.Max(reached, MathF.Max(MathF.Abs(blocker.Position.x), MathF.Abs(blocker.Position.z)));
        }

        // The upper limit is strict except for rounding. The lower one asks for only half the way,
        // because the blocker need not get to the very edge in that time. With a fence of 1.5,
        // both are practically 0, so it must not move.
        Assert.InRange(reached, farthest / 2, farthest + 0.001f);
    }

    [Fact]
    public void A_blocker_beside_a_rim_neither_traps_nor_buries_a_marble()
    {
        // A blocker that lands at 4 reaches to 4.5. Up to the rim at 5, there is too little room for a marble.
        const float outermostLanding = 4, besideRim = 4.55f, beyondRim = 5.5f, ballRadius = 0.41f;
        using var run = Open("Blockers", "--players", "4");
        var blocker = run.Find("Blocker").GetComponent<BlockerAi>()!;
        var pinned = 0;
        for (var i = 0; i < 60; i++)
        {
            run.Host.StepUntil(() => blocker.Move != null, 2);
            // Adding the move gives the landing place only while the blocker is still at its
            // start. That is why each round waits for a move to begin and, at its end, for the
            // move to be over.
            var end = blocker.Transform.Position + blocker.Move!.Value;
            // A landing beyond 3.9 counts as outermost. Moves along z are left out, since they
            // don't close in on this rim.
            var isMovingToRim = MathF.Abs(end.x) > outermostLanding - 0.1f && blocker.Move.Value.x != 0;
            if (isMovingToRim)
            {
                // The four marbles take turns, so one that has just fallen over the rim isn't
                // needed again immediately.
                var ball = run.Race.Players[pinned++ % 4];
                Put(ball, end.SetX(MathF.Sign(end.x) * besideRim));
                run.Host.Step(1.9f);
                var position = ball.Transform.Position;
                var isOnFloor = ball.Alive && position.y > 0.35f;
                var isOverRim = MathF.Abs(position.x) > beyondRim;
                // Two outcomes are fine: the marble lies on the floor alive, or it was pushed
                // clear over the rim.
                Assert.True(isOnFloor || isOverRim);
                Assert.True(position.Distance(end + Vector3.Up * ballRadius) > 0.5f, $"{position - end}"); // Not inside the blocker.
            }

            run.Host.StepUntil(() => blocker.Move == null, 2);
        }

        // If no move had led to the rim, none of the checks above would have run.
        Assert.True(pinned > 0);
    }

    [Theory]
    [InlineData("0")]
    [InlineData("-1")]
    [InlineData("1e-30")]
    [InlineData("1e38")]
    [InlineData("-1e38")]
    public void Extreme_numbers_cause_no_errors_in_enemies_and_obstacles(string number)
    {
        foreach (var id in new[] { "SawBlade", "ConeEnemy", "BowlingBall", "Catapult", "RoundBumper", "ProceduralBumper" })
        {
            temp.WithYard(Yard.Start, Yard.Finish);
            using var run = new LevelRun(temp.Path, Yard.Level);
            var path = LevelDeserializer.Prefabs[id].Path;

            // Enemies come to the marble, but it has to touch obstacles.
            var isObstacle = id.Contains("Bumper") || id == "Catapult";
            for (var i = 0; ; i++)
            {
                // Each round takes a fresh block and changes only its number i, so the others keep
                // their defaults and a failure can be traced to one attribute. The loop ends when
                // i has passed the last number.
                var block = TemplateRegistry.Create(path);
                var attributes = block.GetComponents<IBlockFragment>().SelectMany(part => part.Attributes);
                var numbers = attributes.Where(attribute => attribute.Value is float).ToList();
                if (i == numbers.Count) break;

                block.Transform.Position = new Vector3(0, 0, -5);
                numbers[i].Value = float.Parse(number);
                // The previous round may have killed the marble.
                run.Ball.Revive();
                // The block stands at z = -5, so an obstacle has the marble 0.5 away from its
                // middle and an enemy has it 2.4 away.
                Put(run.Ball, new Vector3(0.1f, 0, isObstacle ? -5.5f : -2.6f));
                run.Host.Step(3);
                // Destroying comes before the check, so errors during the removal are blamed on
                // the same attribute.
                EngineObject.DestroyNow(block);
                Assert.True(heard.Errors.Count == 0, $"{id} {numbers[i].Name}: {heard.Errors.FirstOrDefault()}");
            }
        }
    }
}
