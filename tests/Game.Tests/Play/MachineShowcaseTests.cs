/*
 * Puts marbles at chosen places in the showcase levels and checks what the machines there do to
 * them. A test opens its level with Play, which returns once the countdown has passed, then moves
 * marbles with Put and steps the game until something happens or a time limit ends. Machines keep
 * moving while the test steps, so some tests first wait for a known position. The run is disposed
 * at the end of the test method, before Dispose gives up the folder that holds the levels.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Marbles meet the machines in a real race.</summary>
public sealed class MachineShowcaseTests : IDisposable
{
    private const float Radius = 0.41f;

    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();

    public void Dispose() => temp.Dispose();

    private LevelRun Play(string level, int players = 1) => new(temp.Path, "Showcase/" + level, "--players", players.ToString());

    /// <summary>
    /// Sets the marble down at rest, with its centre one radius above the floor at height 0.
    /// Clearing both velocities keeps earlier motion from being mistaken for the machine's effect.
    /// </summary>
    private static void Put(GameEntity ball, float x, float z)
    {
        var body = ball.GetComponent<Rigidbody>()!;
        body.Position = new Vector3(x, Radius, z);
        body.Velocity = body.AngularVelocity = Vector3.Zero;
    }

    private static void AssertAllComeBack(LevelRun run)
    {
        Assert.True(run.Host.StepUntil(() => run.Race.Players.TrueForAll(ball => ball.Alive), 4));
        // Leaves time for a second death to show up in the count, and for the skin to be back at
        // the ball in its full size.
        run.Host.Step(0.5f);
        Assert.All(run.Race.Players, ball =>
        {
            Assert.Equal(1, ball.Deahts);
            Assert.True(ball.SceneObject.Active && !ball.GetComponent<Rigidbody>()!.IsKinematic);
            Assert.InRange(Vector3.Distance(ball.Skin!.Transform.Position, ball.Transform.Position), 0, 0.1f);
            Assert.Equal(Radius, ball.Skin.Transform.LocalScale.y, 0.01f);
        });
    }

    [Theory]
    [InlineData("Knives", 0, 7, 0.9f, 0, true)]
    [InlineData("Maces", -0.8f, 7, 0.42f, 0.42f, true)]
    [InlineData("Vacuum", -3, 10, 1.6f, 1.6f, false)]
    public void Four_marbles_die_in_a_machine_and_return_undamaged(string level, float x, float z, float apartX, float apartZ, bool breaks)
    {
        using var run = Play(level, players: 4);
        if (level == "Maces") AwaitMaceBesideTrack(run);
        var forces = new List<Vector3>();
        for (var i = 0; i < 4; i++)
        {
            // Side by side, or two by two.
            var side = i % 2 == 0 ? -1 : 1;
            // For "Knives", the columns -1.5, -0.5, 0.5 and 1.5 give x = -1.35, -0.45, 0.45 and
            // 1.35. For "Maces", x is -1.22 or -0.38 and z is 6.58 or 7.42. Neighbours are then
            // 0.9 or 0.84 apart, just more than a marble's width of 0.82, so they don't overlap.
            var column = apartZ == 0 ? i - 1.5f : side;
            var row = i < 2 ? -1 : 1;
            Put(run.Race.Players[i], x + apartX * column, z + apartZ * row);
            run.Race.Players[i].OnEntityKilled += forces.Add;
        }

        Assert.True(run.Host.StepUntil(() => forces.Count == 4, 2.9f));
        Assert.All(forces, force => Assert.Equal(breaks, force != Vector3.Zero));
        AssertAllComeBack(run);
    }

    /// <summary>
    /// Brings the swing to a known place before a marble is put down, because the time limits in
    /// the tests count from there.
    /// </summary>
    private static void AwaitMaceBesideTrack(LevelRun run)
    {
        var mace = run.Find("Mace").GetComponent<MaceEnemy>()!;
        run.Host.StepUntil(() => mace.head.Position.x < -6.7f, 4);
    }

    [Theory]
    [InlineData("Knives", 0, 7.8f)]
    [InlineData("Maces", 0.5f, 7)]
    [InlineData("Vacuum", 3, 10)]
    public void Machines_do_not_affect_marbles_beside_their_marks(string level, float x, float z)
    {
        using var run = Play(level);
        Put(run.Ball, x, z);
        // More than twice the 2.9 seconds within which the same machines must kill four marbles.
        run.Host.Step(7);
        Assert.Equal(0, run.Ball.Deahts);
        Assert.InRange(Vector3.Distance(run.Ball.Transform.Position, new Vector3(x, Radius, z)), 0, 0.05f);
    }

    /// <summary>The mace's head comes down at -0.8, and its handle at -2.4.</summary>
    [Theory]
    [InlineData(-0.8f)]
    [InlineData(-2.4f)]
    public void A_mace_does_not_push_an_unbreakable_marble_through_the_floor(float x)
    {
        using var run = Play("Maces");
        var mace = run.Find("Mace").GetComponent<MaceEnemy>()!;
        run.Ball.GetComponent<BreakableBall>()!.Unbreakable = true;
        AwaitMaceBesideTrack(run);
        Put(run.Ball, x, 7);
        run.Host.StepUntil(() => mace.head.Position.x > -0.81f, 4);
        run.Host.Step(0.3f);
        // The lower bound catches a marble that sinks into the floor, while the upper one leaves
        // room for a marble that is knocked upwards.
        Assert.InRange(run.Ball.Transform.Position.y, Radius - 0.05f, 3);
    }

    [Fact]
    public void A_marble_swallowed_on_its_return_dies_only_once()
    {
        using var run = Play("Vacuum");
        Keyboard.Press(KeyCode.R); // Sends the marble back to its last checkpoint.
        // Lets the game act on the key before the marble is moved to the vacuum.
        run.Host.Step(0.1f);
        Put(run.Ball, -2, 10); // Near the vacuum.
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 1.5f));
        AssertAllComeBack(run); // With a single death.
    }

    [Fact]
    public void A_vacuum_stays_up_until_the_last_marble_has_left()
    {
        using var run = Play("Vacuum", players: 2);
        var vacuum = run.Find("Vacuum").GetComponent<VacuumEnemy>()!;
        // Without suction the marbles stay where they are put, so the test decides when they
        // leave.
        vacuum.Force = 0;
        Assert.Equal(-10, vacuum.VacuumGeometry.Position.y, 2);
        Put(run.Race.Players[0], 0, 9);
        Put(run.Race.Players[1], 0, 11);
        run.Host.Step(2);
        Put(run.Race.Players[0], 0, 2);
        run.Host.Step(2);
        Assert.Equal(0, vacuum.VacuumGeometry.Position.y, 2);

        Put(run.Race.Players[1], 2, 2);
        // The suction ends before the machine sinks: 0.6 seconds after the last marble has left,
        // the zone is off but the geometry is still at 0. After 1.8 seconds in all, it must be
        // down at -10.
        run.Host.Step(0.6f);
        Assert.False(vacuum.forceZone.Enabled);
        Assert.Equal(0, vacuum.VacuumGeometry.Position.y, 2);
        run.Host.Step(1.2f);
        Assert.Equal(-10, vacuum.VacuumGeometry.Position.y, 2);
    }

    [Theory]
    [InlineData(-1.5f)]
    [InlineData(0)]
    public void A_glove_throws_a_marble_aside_unharmed(float x)
    {
        using var run = Play("Punch");
        // Waits for the glove to be at its zero position, so that the marble isn't put down in the
        // middle of a punch.
        run.Host.StepUntil(() => run.Find("Glove").LocalPosition.z == 0, 2);
        Put(run.Ball, x, 7);
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.x > 6, 3));
        Assert.True(run.Ball.Alive && !run.Ball.HasEffect("dizzy"));
        Assert.Equal(Radius, run.Ball.Transform.Position.y, 0.1f);
    }

    [Fact]
    public void A_boulder_pushes_a_marble_along_the_lane()
    {
        using var run = Play("Boulders");
        Put(run.Ball, 1, 10);
        // The marble starts at rest at z = 10 and nobody steers it, so it must have been pushed at
        // least 2 units towards smaller z.
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.z < 8, 4));
        Assert.True(run.Ball.Alive);
    }

    [Fact]
    public void A_saw_drops_only_the_floor_within_its_path()
    {
        // The path is a circle round (-1.5, 8) with a radius of 3. The marble outside triggers the saw.
        using var run = Play("Saw", players: 2);
        // The first marble lies about 5.4 units from the circle's centre and the second 1.5, so
        // only the second is within the radius of 3.
        var (outside, inside) = (run.Race.Players[0], run.Race.Players[1]);
        Put(outside, 2.4f, 4.2f);
        Put(inside, 0, 8);
        run.Host.Step(3);
        Assert.Equal(Radius, inside.Transform.Position.y, 0.02f);
        Assert.True(run.Host.StepUntil(() => !inside.Alive, 4));
        Assert.Equal(Radius, outside.Transform.Position.y, 0.02f);
    }

    [Fact]
    public void A_stain_slows_a_marble_down()
    {
        using var run = Play("Slime");
        var stain = SceneManager.FindAll<SlimeAnimation>().Last(stain => stain.touch.Sticky).Transform.Position;
        Put(run.Ball, stain.x, stain.z);
        run.Host.Step(0.2f);
        Assert.Equal(6, run.Ball.MaxSpeed);
    }

    [Theory]
    [InlineData("Knives", "Blade")]
    [InlineData("Maces", "Head")]
    [InlineData("Slime", "Slime")]
    [InlineData("Switching Floor", "Tile 1")]
    public void A_machine_stops_in_a_pause_and_repeats_itself_after_a_restart(string level, string part)
    {
        using var run = Play(level);
        var firstPositions = Watch();
        run.Restart();
        Clock.Scale = 0;
        run.Host.Step(1.3f);
        Clock.Scale = 1;
        // If the machine went on during the pause, the second series would be 1.3 seconds ahead of
        // the first.
        Assert.Equal(firstPositions, Watch());
        // A part that doesn't move at all would pass the comparison above, so this demands at
        // least two different positions.
        Assert.True(firstPositions.Distinct().Count() > 1);

        List<Vector3> Watch() => [.. Enumerable.Range(0, 12).Select(_ => PositionAfter(0.4f))];

        Vector3 PositionAfter(float seconds)
        {
            run.Host.Step(seconds);
            return run.Find(part).Position;
        }
    }

    [Theory]
    [InlineData(3, 1)]
    [InlineData(5.5f, 0.5f)]
    [InlineData(9, 0)]
    public void The_nearest_marble_determines_how_visible_a_bridge_is(float distance, float alpha)
    {
        using var run = Play("Switches", players: 2);
        Put(run.Race.Players[0], 0, 24);
        // Distances count from z = 9: this marble is put at z = 6, 3.5 or 0, while the other is 15
        // units away on the far side and must not affect the result.
        Put(run.Race.Players[1], 0, 9 - distance);
        run.Host.Step();
        Assert.Equal(alpha, run.Find("Fading Bridge").GetComponent<MeshRenderer>()!.SharedMaterial!.Color.a, 0.02f);
    }

    [Fact]
    public void A_marble_rolls_through_a_false_wall_and_over_a_step_that_appears()
    {
        using var run = Play("Switches");
        Assert.NotNull(run.RaceToFinish(15, [new Vector2(0, 1), new Vector2(0, 26)]));
        // The pilot goes on after a fall, so reaching the finish alone wouldn't show that the
        // marble got through at the first attempt.
        Assert.Equal(0, run.Ball.Deahts);
    }
}
