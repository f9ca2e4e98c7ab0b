/*
 * Checks that a catapult catches marbles, throws them along its preview and lets go of them when
 * something interrupts it. xUnit creates a new instance for each case, so the fields give each one
 * its own run with a ball and a catapult four units ahead, and Dispose ends that run. RollIn
 * steers the ball until its body is kinematic, which shows that the catapult holds it. When the
 * body is no longer kinematic, the marble has been thrown or released.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class CatapultTests : IDisposable
{
    /// <summary>
    /// Fields are initialized in this order, so the run exists before the catapult is created.
    /// </summary>
    private readonly BallRun run = new();
    private readonly Catapult catapult = TemplateRegistry.Create("Static/Catapult").GetComponent<Catapult>()!;

    public CatapultTests() => catapult.Transform.Position = new Vector3(0, 0, 4);

    public void Dispose() => run.Dispose();

    private GameEntity Marble => run.Ball.GetComponent<GameEntity>()!;

    private void RollIn()
    {
        Assert.True(run.SteerUntil(Vector3.Forward, () => run.Body.IsKinematic) < 3);
        // Without this, steering could bend the flight after the throw.
        run.Ball.Direction = Vector3.Zero;
    }

    [Theory]
    [InlineData(0, 9, 0)]
    [InlineData(55, 24, 0)]
    [InlineData(55, 24, 1.05f)]
    [InlineData(80, 22, -0.6f)]
    [InlineData(55, 24, 0, 8)]
    public void A_marble_is_thrown_from_the_middle_of_the_cup_along_the_preview(float angle, float force, float offset, float slope = 0)
    {
        catapult.Angle = angle;
        catapult.Force = force;
        catapult.Transform.Position += Vector3.Right * offset; // The marble enters the cup beside its middle.
        catapult.Transform.EulerAngles = Vector3.Forward * slope;
        // Taken after the angle, force and slope are set, since the path depends on them.
        var preview = (Vector3[])catapult.DrawTrajectory().Parmaters["path"];
        Assert.Same(preview, catapult.DrawTrajectory().Parmaters["path"]); // It isn't calculated anew each time.

        // It waits for 0.2 seconds and swings for 0.2.
        RollIn();
        var secondsToThrow = run.SteerUntil(Vector3.Zero, () => !run.Body.IsKinematic);
        Assert.InRange(secondsToThrow, 0.37f, 0.43f);

        // One point for each step. The marble has already flown for one.
        const int steps = 6;
        // The flight is compared as a distance from its start, so it doesn't matter where the
        // preview begins in the world.
        var start = catapult.cup.Position;
        run.Host.Step(steps * Clock.StepLength);
        var flight = run.Body.Position - start;
        // After 6 more steps the marble has flown for 7, so its flight must match preview[7] -
        // preview[0].
        Assert.True(Vector3.Distance(preview[steps + 1] - preview[0], flight) < 0.02f, $"{flight}");
    }

    [Fact]
    public void Marbles_that_arrive_together_are_all_thrown_without_being_stunned()
    {
        Vector3[] beside = [Vector3.Left * 0.9f, Vector3.Right * 0.9f, Vector3.Back];
        Ball[] balls = [run.Ball, .. beside.Select(position => BallRun.AddBall(position.SetY(BallRun.Radius)))];
        foreach (var ball in balls) ball.Direction = Vector3.Forward;
        // Collects the marbles over time, because one may have landed before another is in the
        // air.
        var thrown = new HashSet<Ball>();
        run.Host.StepUntil(() =>
        {
            // In the air behind the catapult.
            thrown.UnionWith(balls.Where(ball => ball.Transform.Position is { y: > 0.9f, z: > 6 }));
            return thrown.Count == balls.Length;
        }, 7);

        // The wait above may also end by running out of time, so the count is checked here.
        Assert.Equal(balls.Length, thrown.Count);
        Assert.False(run.Host.StepUntil(() => balls.Any(ball => ball.GetComponent<GameEntity>()!.HasEffect("dizzy")), 1));
        Assert.All(balls, ball => Assert.True(ball.GetComponent<Rigidbody>() is { IsKinematic: false, DetectCollisions: true }));
    }

    [Theory]
    [InlineData("falls")]
    [InlineData("breaks")]
    [InlineData("is put back")]
    [InlineData("catapult is hidden")]
    [InlineData("catapult is destroyed")]
    public void A_marble_on_the_arm_is_released_whatever_interrupts_the_throw(string happens)
    {
        RollIn();
        // The wait of 0.2 seconds is over and the arm has been swinging for 0.06 of its 0.2.
        run.Host.Step(0.26f);
        if (happens == "falls") Marble.Kill();
        if (happens == "breaks") Marble.GetComponent<BreakableBall>()!.ShatterBall(Vector3.Down);
        if (happens == "catapult is hidden") catapult.SceneObject.Active = false;
        if (happens == "catapult is destroyed") EngineObject.DestroyNow(catapult.SceneObject);
        // The other events must release the marble at once. For "is put back", nothing has
        // happened yet: the interruption is the new position below.
        Assert.Equal(happens == "is put back", run.Body.IsKinematic);

        var checkpoint = new Vector3(9, BallRun.Radius, 0);
        Marble.Transform.Position = checkpoint;
        Marble.Revive();
        // Far longer than the rest of the swing, so a throw that was still pending would carry the
        // marble away from the checkpoint.
        run.Host.Step(2);
        Assert.False(run.Body.IsKinematic);
        Assert.True(Vector3.Distance(checkpoint, run.Body.Position) < 0.05f);
    }

    [Fact]
    public void A_marble_that_stays_in_the_cup_is_not_thrown_again()
    {
        // Without force, the marble stays in the cup after the swing.
        catapult.Angle = 0;
        catapult.Force = 0;
        RollIn();
        // Waiting and swinging take 0.4 seconds, so the catapult has let go by now. In the 4
        // seconds after that, it must not take hold again.
        run.Host.Step(0.5f);
        Assert.False(run.Host.StepUntil(() => run.Body.IsKinematic, 4));
    }

    [Fact]
    public void The_angle_of_the_floor_is_applied_to_its_original_mesh()
    {
        // Keeps the mesh from before the changes, to compare with it and to show at the end that
        // it wasn't changed itself.
        var before = catapult.floor.SharedMesh!;
        var corner = before.Vertices[0];

        // "UvAngle" turns the mesh itself. Set twice, the angle must not add up.
        catapult.UvAngle = 30;
        catapult.UvAngle = 30;
        catapult.UvOffset = Vector2.One;

        // Turned by 30 degrees, not 60, because each angle is applied to the first mesh and not to
        // the last result.
        Assert.True(Quaternion.AngleAxis(30, Vector3.Up) * corner == catapult.floor.SharedMesh!.Vertices[0]);
        Assert.True(before.Uv[0] + Vector2.One == catapult.floor.SharedMesh.Uv[0]);
        Assert.True(corner == before.Vertices[0]);
    }
}
