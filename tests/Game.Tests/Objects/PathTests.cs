/*
 * Checks three things about marbles in motion: the trail of recent positions, the replay of a
 * fatal path, and the distance of a camera that several balls share. The tests use one BallRun,
 * which is made anew for each test and disposed after it. Each test adds the component in question
 * to a scene object, lets the host step through simulated time and then reads positions from the
 * scene.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class PathTests : IDisposable
{
    private readonly BallRun run = new();

    public void Dispose() => run.Dispose();

    [Fact]
    public void A_path_keeps_the_positions_of_the_last_seconds()
    {
        var path = run.Ball.SceneObject.AddComponent<PathTraveled>();
        run.Ball.Direction = Vector3.Forward;
        // 8 seconds would give more than 30 points, so exactly 20 shows that old ones are dropped.
        run.Host.Step(8);

        // One point every 0.25 seconds, so almost 5 seconds, at a speed of 11 to 12.
        Assert.Equal(20, path.Points.Length);
        Assert.Equal(run.Body.Position, path.Points[^1]);
        // 20 points span 19 gaps, or 4.75 seconds: 52 to 57 units at these speeds.
        Assert.InRange(path.Points[^1].z - path.Points[0].z, 4.5f * 11, 5 * 12);
        path.Length = 0;
        Assert.Single(path.Points); // The present position.
    }

    [Theory]
    [InlineData(0, false)]
    [InlineData(20, true)]
    public void A_replayed_path_ends_with_a_broken_or_a_falling_ball(float impact, bool breaks)
    {
        var ball = new SceneObject("Replay");
        ball.AddComponent<Rigidbody>().IsKinematic = true;
        ball.AddComponent<MarbleRenderer>();
        var travel = ball.AddComponent<TravelPath>();
        travel.BorkenBallPrefabs = "Entities/Actor/Parts/Shards";

        // From point to point, the ball rolls round once, in 0.25 seconds.
        travel.Path = new DeathPath { Impact = Vector3.Up * impact, Path = [new(0, 5, 0), new(0, 5, MathF.Tau), new(0, 5, 2 * MathF.Tau)] };
        run.Host.Step(0.26f);
        Assert.Equal(MathF.Tau, ball.Transform.Position.z, 0.6f);
        Assert.Equal(1, MathF.Abs(ball.Transform.Up.y), 0.05f);

        // After the end of the path.
        run.Host.Step(0.3f);
        // The path takes 0.5 seconds, and 0.56 have passed. Either shards have replaced the ball,
        // or the ball is whole and falling.
        Assert.Equal((breaks, !breaks), (SceneManager.Find<Shatter>() != null, ball.IsAlive));

        run.Host.Step(2.2f); // Shards disappear after 2 seconds, and falling balls after 1.5.
        Assert.True(SceneManager.Find<Shatter>() == null && !ball.IsAlive);
    }

    /// <summary>The distance is half the width to show, divided by the tangent of 30 degrees. A height counts twice.</summary>
    [Theory]
    [InlineData(10, 0, 8.66f)]
    [InlineData(0, 10, 17.32f)]
    public void A_shared_camera_moves_back_until_it_shows_all_balls(float x, float y, float distance)
    {
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        var seeing = camera.AddComponent<Camera>();
        seeing.FieldOfView = 60;
        // The picture is twice as wide as high, so a height of 10 needs a width of 20: 10 / 0.577
        // = 17.32. A width of 10 needs 5 / 0.577 = 8.66.
        seeing.TargetTexture = new RenderTexture(200, 100);
        var follow = camera.AddComponent<Follow>();
        follow.Offset = new Vector3(0, 0, -3);
        follow.SmoothFollow = false;
        var other = BallRun.AddBall(run.Body.Position + new Vector3(x, y, 0));
        // Without this the balls would fall or roll, and the distance between them would change.
        foreach (var ball in new[] { run.Ball, other }) ball.GetComponent<Rigidbody>()!.IsKinematic = true;
        camera.AddComponent<FollowAllPlayers>().Players = [run.Ball.GetComponent<GameEntity>()!, other.GetComponent<GameEntity>()!];
        run.Host.Step(0.1f);
        Assert.Equal(distance, -follow.Offset.z, 0.01f);
    }
}
