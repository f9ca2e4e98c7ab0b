/*
 * Checks that human and computer controllers turn their input into the direction of a marble from
 * BallRun. The tests for keys prepare gravity or a camera, then Steer attaches a fake input and a
 * HumanController and runs one step, after which the direction can be read. The computer player is
 * tested on its own, first chasing a marble and then close to the edge of the floor.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class ControllerTests : IDisposable
{
    private readonly BallRun run = new();

    public void Dispose() => run.Dispose();

    private sealed class Keys : InputManager
    {
        public Vector2 Way;
        public override Vector2 GetInput(PlayerSlot slot) => Way;
    }

    [Theory]
    [InlineData(0, -1, 0, 1, 0, 1, 0, 0)]
    [InlineData(0, -1, 0, 0, 1, 0, 0, 1)]
    [InlineData(-1, 0, 0, 1, 0, 0, 0, 1)]
    [InlineData(0, 0, 1, 1, 0, 1, 0, 0)]
    [InlineData(0, 0, 1, 0, 1, 0, 1, 0)]
    public void Keys_steer_at_right_angles_to_gravity(float gx, float gy, float gz, float right, float ahead, float x, float y, float z)
    {
        var zone = new SceneObject("Zone").AddComponent<GravityZone>();
        // Turns the zone so that its down points along the given gravity. With gravity along +z,
        // for example, the key ahead has to steer to +y.
        zone.Transform.Rotation = Quaternion.FromToRotation(Vector3.Down, new Vector3(gx, gy, gz));
        run.Ball.GetComponent<Gravity>()!.Add(zone);
        Steer(new Vector2(right, ahead));
        Assert.Equal(new Vector3(x, y, z), run.Ball.Direction, (a, b) => a == b);
    }

    [Fact]
    public void The_key_up_steers_away_from_the_players_camera()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        // The camera looks along +x and 40 degrees down. The expected length of 0.5 shows that the
        // tilt must not shorten the input.
        camera.Transform.Rotation = Quaternion.Euler(40, 90, 0);
        run.Ball.GetComponent<GameEntity>()!.Camera = camera;
        Steer(new Vector2(0, 0.5f));
        Assert.Equal(new Vector3(0.5f, 0, 0), run.Ball.Direction, (a, b) => a == b);
    }

    private void Steer(Vector2 direction)
    {
        run.Ball.GetComponent<GameEntity>()!.Owner = Player.Defaults[0];
        var keys = run.Ball.SceneObject.AddComponent<Keys>();
        keys.Way = direction;
        run.Ball.SceneObject.AddComponent<HumanController>().Input = keys;
        run.Host.Step();
    }

    [Fact]
    public void Computer_players_chase_others_and_brake_at_edges()
    {
        var prey = BallRun.AddBall(new Vector3(990, BallRun.Radius, 0));
        prey.GetComponent<GameEntity>()!.Team = TeamType.Team2;
        // Kinematic, so that the prey stays at 990 whatever touches it.
        prey.GetComponent<Rigidbody>()!.IsKinematic = true;
        run.Ball.SceneObject.AddComponent<ComputerController>();
        run.Host.Step();

        // It doesn't use its full force, except for braking.
        Assert.Equal(new Vector3(0.6f, 0, 0), run.Ball.Direction, (a, b) => a == b);

        // The floor ends at 1000.
        run.Body.Position = new Vector3(996, BallRun.Radius, 0);
        // At 10 units per second the marble has 4 units left. The prey is now behind it, so the
        // direction alone would also fit a chase; the full length of 1 instead of 0.6 tells
        // braking apart.
        run.Body.Velocity = new Vector3(10, 0, 0);
        run.Host.Step(0.04f);
        Assert.Equal(new Vector3(-1, 0, 0), run.Ball.Direction, (a, b) => a == b);
        Assert.True(run.Host.StepUntil(() => run.Body.Velocity.x < 0, 2) && run.Body.Position.x < 1000);
    }
}
