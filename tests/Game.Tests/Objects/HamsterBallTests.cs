/*
 * Follows the hamster inside the marble while it rolls, rides a lift, and leaves the broken ball.
 * The constructor puts the hamster skin on the marble of a BallRun. The tests then set the body's
 * velocity or position directly, step the host so that the skin can catch up, and measure the
 * angles of hamsterOrigin or the places of the limbs.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class HamsterBallTests : IDisposable
{
    private readonly BallRun run = new();
    private readonly GameEntity ball;
    private readonly HBall skin;

    public HamsterBallTests()
    {
        ball = run.Ball.GetComponent<GameEntity>()!;
        skin = (HBall)Context.Instance.SkinManager.SetSkinUnchecked(ball, "hball");
    }

    public void Dispose() => run.Dispose();

    [Fact]
    public void A_fast_hamster_runs_up_the_wall_and_keeps_its_direction_at_rest()
    {
        const float degreesPerSpeed = 9;
        run.SteerUntil(Vector3.Right, () => run.Body.Velocity.x >= 5);
        var leg = skin.hamsterOrigin.GetChild(2);
        var before = leg.LocalRotation;
        // Without steering the marble rolls on at about its speed, so the hamster still has to
        // run.
        run.Ball.Direction = Vector3.Zero;
        run.Host.Step(0.1f);
        Assert.Equal(5, skin.controller.Speed, 0.5f);
        // At speed 5 the hamster has climbed 9 * 5 = 45 degrees, which leaves 45 between its
        // forward axis and straight up.
        Assert.Equal(90 - degreesPerSpeed * skin.controller.Speed, skin.hamsterOrigin.Forward.Angle(Vector3.Up), 0.5f);
        Assert.False(before == leg.LocalRotation);

        run.Body.Velocity = run.Body.AngularVelocity = Vector3.Zero;
        run.Host.Step(0.1f);
        // The marble has no velocity to take a direction from, so the hamster must have kept the
        // last one.
        Assert.Equal(0, skin.hamsterOrigin.Forward.Angle(Vector3.Right), 0.5f);

        // After a fall, it doesn't stay on its head.
        run.Body.Position += Vector3.Up * 3;
        run.Host.Step(0.2f);
        Assert.True(skin.hamsterOrigin.Forward.y < -0.5f);
        run.Body.Velocity = run.Body.AngularVelocity = Vector3.Zero;
        run.Body.Position = Vector3.Up * BallRun.Radius;
        run.Host.Step(0.1f);
        Assert.Equal(0, skin.hamsterOrigin.Forward.Angle(Vector3.Right), 0.5f);
    }

    [Fact]
    public void On_a_lift_a_hamster_stays_on_its_feet()
    {
        const float speed = 2;
        var lift = BallRun.AddFloor(Vector3.Zero, new Vector3(4, 1, 4)).SceneObject.AddComponent<Rigidbody>();
        lift.IsKinematic = true;
        // The lift's box is 1 high around 0, so its top is at 0.5 and the marble rests on it.
        run.Body.Position = Vector3.Up * (0.5f + BallRun.Radius);
        foreach (var direction in new[] { Vector3.Up, Vector3.Down })
        {
            for (var i = 0; i < 25; i++)
            {
                // Moves the lift by hand, once per step, at 2 units per second.
                lift.Transform.Position += direction * (speed * Clock.StepLength);
                run.Host.Step(Clock.StepLength);
            }

            // Measured along the direction of travel, so the speed is positive on the way down
            // too.
            Assert.Equal(speed, Vector3.Dot(direction, run.Body.Velocity), 0.1f);
            Assert.Equal(0, skin.hamsterOrigin.Up.Angle(Vector3.Up), 0.5f);
        }
    }

    [Fact]
    public void A_hamster_tumbles_out_of_its_ball_and_is_back_after_the_revival()
    {
        run.Host.Step(0.1f);
        // Collected while the hamster is still inside. The same bodies are checked after the
        // revival, so they have to come back rather than be replaced.
        var limbs = skin.GetComponentsInChildren<Rigidbody>();
        run.Body.Position = Vector3.Up * 2;
        run.Host.Step(0.04f);
        // Set right before the ball breaks, since the limbs take their velocity from it.
        run.Body.Velocity = new Vector3(10, 0, 0);
        ball.GetComponent<BreakableBall>()!.ShatterBall(Vector3.Up * 20);

        // A tenth of the ball's speed.
        Assert.All(limbs, limb => Assert.True(new Vector3(10, 0, 0) / 10 == limb.Velocity));
        Assert.False(skin.meshRenderer.Enabled);

        run.Host.Step(2);
        Assert.All(limbs, limb => Assert.InRange(limb.Position.y, 0, 0.45f));
        // The limbs lie on the floor by now and must still hang together.
        Assert.All(limbs, limb => Assert.InRange((limb.Position - limbs[0].Position).Length, 0, 0.4f));

        // Far from where the limbs lie, so they can only pass the last check if the revival brings
        // them along.
        ball.Transform.Position = new Vector3(20, BallRun.Radius, 0);
        ball.Revive();
        run.Host.Step(0.2f);
        Assert.All(limbs, limb => Assert.InRange((limb.Transform.Position - ball.Transform.Position).Length, 0, BallRun.Radius));
    }
}
