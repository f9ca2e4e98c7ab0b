using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Race;

/// <summary>Where marbles come back after they fell, and when.</summary>
public sealed class ReturnTests : IDisposable
{
    private readonly TemporaryFolder temp = new();
    private readonly LevelRun run;

    public ReturnTests()
    {
        temp.WithYard(Yard.Start, Yard.Finish, new("Checkpoint", "0,0,6", "4,2,2"), new("Checkpoint", "0,0,20", "4,2,2"),
            new("Teleport", "6,0,6", "1,1,1", "\"teleport_0_destination\":\"00000005\",\"teleport_0_delay\":\"6\""));
        run = new LevelRun(temp.Path, Yard.Level);
    }

    public void Dispose()
    {
        run.Dispose();
        temp.Dispose();
    }

    private Vector3 Place => run.Ball.Transform.Position;

    private void Put(float x, float y, float z)
    {
        run.Ball.Transform.Position = new Vector3(x, y, z);
        run.Ball.GetComponent<Rigidbody>()!.Velocity = Vector3.Zero;
    }

    /// <summary>Drops the ball beside the floor, and returns how many seconds it was dead.</summary>
    private float Fall()
    {
        Put(20, 1, 0);
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 3));
        var clock = run.Race.GetComponent<Timer>()!;
        var before = clock.Elapsed;
        Assert.True(run.Host.StepUntil(() => run.Ball.Alive, 5));
        return clock.Elapsed - before;
    }

    [Fact]
    public void A_fallen_ball_comes_back_to_where_it_last_rolled()
    {
        var secondsDead = Fall();
        Assert.Equal(2, secondsDead, 0.05f);
        Assert.Equal(0, Place.z, 0.01f);

        Put(0.5f, 0.41f, 6);
        run.Host.Step(0.4f);
        Fall();
        Assert.Equal(new Vector3(0.5f, 0.41f, 6), Place);
        run.Host.Step(1);
        Assert.True(run.Ball.Controllable && run.Ball.Alive);
    }

    [Fact]
    public void Flying_through_a_checkpoint_does_not_count()
    {
        // The second checkpoint reaches past the floor's edge.
        Put(0, 2, 20);
        run.Host.Step(0.2f);
        Fall();
        Assert.Equal(0, Place.z, 0.01f);
    }

    [Fact]
    public void A_player_can_give_up_and_begin_at_the_last_checkpoint()
    {
        Put(0, 0.41f, 6); // in the first checkpoint
        run.Host.Step(0.4f);
        Put(5, 0.41f, 9); // outside all checkpoints
        run.Host.Step();

        // The marble takes 2 seconds to fade away. Pressing the key again doesn't prolong that.
        Press(KeyCode.R);
        run.Host.Step(1);
        Assert.True(run.Ball.Alive);
        Press(KeyCode.R);
        run.Host.Step(1.1f);
        Assert.False(run.Ball.Alive);

        run.Host.Step(3);
        Assert.True(run.Ball.Alive);
        Assert.Equal(6, Place.z, 0.01f);
        Assert.Equal(1, run.Ball.Deahts);
        Assert.All(run.Ball.Skin!.GetComponentsInChildren<MarbleRenderer>(), marble => Assert.Equal(1, marble.Color.a));
        Keyboard.Press(KeyCode.RightArrow);
        run.Host.Step(1);
        Assert.True(Place.x > 1);
    }

    [Theory]
    [InlineData("Christmas", "Hat")]
    [InlineData("HBall", "Shadow")]
    public void A_marble_that_gives_up_fades_away_with_all_that_it_wears(string skin, string part)
    {
        Context.Instance.SkinManager.SetSkinUnchecked(run.Ball, skin);
        Press(KeyCode.R);
        run.Host.Step(2.1f);
        Assert.False(run.Ball.Alive);
        var worn = Assert.Single(SceneManager.FindAll<Transform>(), found => found.Name == part);
        Assert.All(worn.GetComponentsInChildren<Renderer>(), marble => Assert.Equal(0, marble.SharedMaterial?.Color.a));
    }

    /// <summary>
    /// The player gives up a second before the marble enters the teleport, or a second after that. The teleport leads to itself, and keeps
    /// the marble for six seconds.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_can_give_up_just_before_a_teleport_and_in_it(bool givesUpBefore)
    {
        var (before, inside) = givesUpBefore ? (1, 0) : (0, 1); // seconds
        run.Host.Step(before);
        if (givesUpBefore) Press(KeyCode.R);
        run.Host.Step(before);
        Put(6, 0.41f, 6);
        run.Host.Step(0.1f);
        Assert.False(run.Ball.SceneObject.Active);
        run.Host.Step(inside);
        if (!givesUpBefore) Press(KeyCode.R);

        // The marble takes 2 seconds to fade away, and 2 more to come back.
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 2.1f));
        Assert.True(run.Host.StepUntil(() => run.Ball.Alive, 3.1f));
        Assert.All(run.Ball.Skin!.GetComponentsInChildren<MarbleRenderer>(includeInactive: true), marble => Assert.True(marble.Running));

        // The first teleportation was cancelled and doesn't shorten the second one.
        Put(6, 0.41f, 6);
        run.Host.Step(5.8f);
        Assert.False(run.Ball.SceneObject.Active);
        run.Host.Step(0.4f);
        Assert.True(run.Ball.SceneObject.Active);
    }

    /// <summary>A ball that falls while it fades comes back once, and isn't taken away a second time.</summary>
    [Fact]
    public void Falling_while_giving_up_counts_once()
    {
        Press(KeyCode.R);
        run.Host.Step(0.5f);
        Fall();
        run.Host.Step(3);
        Assert.Equal(1, run.Ball.Deahts);
    }

    [Fact]
    public void A_marble_that_breaks_while_it_falls_comes_back_only_once()
    {
        Put(20, 1, 0);
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 3));
        run.Host.Step(1);
        run.Ball.GetComponent<BreakableBall>()!.ShatterBall(Vector3.Up * 20);
        Assert.True(run.Host.StepUntil(() => run.Ball.Alive, 2.1f));
        Put(0, 0.41f, 9);
        run.Host.Step(2);
        Assert.Equal(9, Place.z, 0.01f);
    }

    [Fact]
    public void Giving_up_does_nothing_to_a_marble_that_has_fallen()
    {
        Put(20, 1, 0);
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 3));
        run.Host.Step(0.5f);
        Press(KeyCode.R);
        run.Host.Step(6);

        Assert.Equal((true, 1), (run.Ball.Alive, run.Ball.Deahts));
        Assert.False(run.Ball.GetComponent<Rigidbody>()!.IsKinematic);
        Assert.All(run.Ball.Skin!.GetComponentsInChildren<MarbleRenderer>(), marble => Assert.Equal(1, marble.Color.a));
    }

    private void Press(KeyCode key)
    {
        Keyboard.Press(key);
        run.Host.Step();
        Keyboard.Release(key);
    }
}
