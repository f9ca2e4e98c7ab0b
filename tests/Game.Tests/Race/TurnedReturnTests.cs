using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Race;

/// <summary>Marbles that roll from a checkpoint straight into another gravity, or over an edge.</summary>
public sealed class TurnedReturnTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>In the last case the marble gets onto a wall, which begins where the zone begins.</summary>
    [Theory]
    [InlineData("0,0,180", "0,0,5")] // the rotation and position of the gravity zone
    [InlineData("0,0,90", "4,0,5")]
    [InlineData("90,0,0", "0,0,5")]
    [InlineData("0,0,90", "4,0,4.7", true)]
    public void A_marble_lost_in_another_gravity_comes_back_to_the_floor_for_good(string rotation, string position, bool wall = false)
    {
        var zone = new Yard.Thing("GravityZone", position, "8,8,5", $"\"transform_0_rotation\":\"{rotation}\"");
        temp.WithYard([Yard.Start, Yard.Finish, zone, .. wall ? [new Yard.Thing("Block", "1,3,7", "1,4,5")] : Array.Empty<Yard.Thing>()]);
        using var run = new LevelRun(temp.Path, Yard.Level);
        run.Ball.Transform.Position = new Vector3(0.5f, 0.41f, 0);
        run.Ball.GetComponent<Rigidbody>()!.Velocity = Vector3.Forward * 12;
        run.Host.Step(1);
        if (wall) run.Ball.Kill(); // It would stay on the wall.

        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 5));
        Assert.True(run.Host.StepUntil(() => run.Ball.Alive, 5));
        run.Host.Step(4);
        Assert.Equal((true, 1), (run.Ball.Alive, run.Ball.Deahts));
        Assert.Equal(0.41f, run.Ball.Transform.Position.y, 0.05f);
    }

    [Theory]
    [InlineData(1.5f)]
    [InlineData(2.5f)]
    [InlineData(4)]
    public void A_marble_that_falls_inside_a_checkpoint_wider_than_the_floor_comes_back_onto_the_floor(float speed)
    {
        // The floor ends at z = 15, and the checkpoint at 17.
        temp.WithYard(Yard.Start, Yard.Finish, new Yard.Thing("Checkpoint", "-5,0,12", "10,2,10"));
        using var run = new LevelRun(temp.Path, Yard.Level);
        run.Ball.Transform.Position = new Vector3(-5, 0.41f, 14.7f);
        run.Ball.GetComponent<Rigidbody>()!.Velocity = Vector3.Forward * speed;

        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 5));
        run.Host.Step(6);
        Assert.Equal((true, 1), (run.Ball.Alive, run.Ball.Deahts));
        Assert.InRange(run.Ball.Transform.Position.z, 14, 15.01f);
    }
}
