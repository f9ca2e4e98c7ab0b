/*
 * Measures how long a marble takes to speed up, turn back and stop under two ways of steering.
 * SteerDirectly changes the velocity itself, while SteerBySpin applies a torque and needs grip to
 * turn it into movement. The test steers one ball through all phases in turn, so each phase starts
 * from the state in which the last one ended.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>How quickly a marble responds to a player, with the tuning for which levels are designed.</summary>
public class SteeringTests
{
    private const float TopSpeed = 10;

    /// <summary>
    /// Must be sorted by speed, because SteerBySpin searches it for the first faster point and
    /// interpolates from the one before.
    /// </summary>
    private static readonly (float Speed, float Drag)[] dragBySpeed =
        [(0, 3.5f), (7, 3.5f), (10, 5.5f), (12, 4.8f), (16, 3.7f), (25, 2.6f), (40, 1.7f)];

    /// <summary>Changes the speed over ground directly, up to the top speed.</summary>
    private static void SteerDirectly(Rigidbody ball, float direction)
    {
        ball.AngularDrag = 4;
        // A ball that is already faster than the top speed keeps its speed as the limit: at 14,
        // steering ahead adds nothing but doesn't cut it to 10 either.
        var limit = MathF.Max(MathF.Abs(ball.Velocity.x), TopSpeed);
        var change = direction * 22.4f * Clock.StepLength;
        ball.Velocity = ball.Velocity with { x = Math.Clamp(ball.Velocity.x + change, -limit, limit) };
    }

    /// <summary>Spins the ball and leaves the rest to its grip.</summary>
    private static void SteerBySpin(Rigidbody ball, float direction)
    {
        var speed = ball.Velocity.Length;
        var next = Math.Max(1, Array.FindIndex(dragBySpeed, point => point.Speed > speed));
        var (from, to) = (dragBySpeed[next - 1], dragBySpeed[next]);
        // At speed 8.5, halfway between the points at 7 and 10, the drag is 3.5 + 2 * 1.5 / 3 =
        // 4.5.
        ball.AngularDrag = from.Drag + (to.Drag - from.Drag) * (speed - from.Speed) / (to.Speed - from.Speed);
        ball.AddTorque(new Vector3(0, 0, -direction * 148), ForceMode.Acceleration);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_marble_reaches_its_speed_turns_back_and_stops_in_time(bool bySpin)
    {
        using var track = new Track();
        for (var x = -20; x < 20; x++) track.Box(new Vector3(x * 4 + 2, -0.5f, 0), new Vector3(4, 1, 8));
        var ball = track.RollingBall(new Vector3(-40, 0, 0.3f), Vector3.Zero);
        ball.RollingFriction = 0.03f;
        // SteerUntil reads this variable at each step, so assigning it below changes the steering
        // of the phases that follow.
        var direction = 1f;

        // Returns the seconds that this takes.
        float SteerUntil(Func<bool> reached)
        {
            var steps = 0;
            // Gives up after 500 steps, or 10 s, which is above every upper limit below, so a goal
            // that is never reached fails the test.
            for (; !reached() && steps < 500; steps++)
            {
                if (bySpin) SteerBySpin(ball, direction);
                else SteerDirectly(ball, direction);
                track.Step();
            }

            return steps * Clock.StepLength;
        }

        var limits = new Limits();
        var started = SteerUntil(() => ball.Velocity.x >= 0.9f * TopSpeed);
        limits.AtLeast(started, 1, "rest to 90 % of top speed, not before");
        limits.AtMost(started, 1.6, "rest to 90 % of top speed, not after");
        // The time doesn't matter here. The way to x = 10 lets the speed settle before it is
        // measured.
        SteerUntil(() => ball.Position.x > 10);
        limits.AtMost(MathF.Abs(ball.Velocity.x - TopSpeed) / TopSpeed * 100, 5, "top speed off by %");
        direction = -1;
        limits.AtMost(SteerUntil(() => ball.Velocity.x <= -0.9f * TopSpeed), 1.5, "top speed to 90 % of it the other way");
        direction = 0;
        // Spin counts too, because a ball that still turns could start to roll again.
        var stopping = SteerUntil(() => ball.Velocity.Length < 0.01f && ball.AngularVelocity.Length < 0.03f);
        limits.AtMost(stopping, 3, "let go at 90 %, at rest after");
        limits.Check();
    }
}
