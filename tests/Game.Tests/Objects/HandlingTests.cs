/*
 * Measures how the marble speeds up, brakes, turns and rolls out, with ranges instead of exact
 * values. Each test creates its own BallRun, steers through Ball.Direction and reads the body's
 * velocity after a number of seconds. Both kinds of handling are covered, and the setting is also
 * switched in the middle of a run.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

/// <summary>How quickly the marble responds to its player. The built-in levels are designed for these values.</summary>
public class HandlingTests
{
    private const float TopSpeed = 12, NearTopSpeed = 0.9f * TopSpeed;

    [Fact]
    public void Keys_start_stop_and_turn_the_marble()
    {
        using var run = new BallRun();
        var body = run.Body;

        run.Ball.Direction = Vector3.Forward;
        run.Host.Step();
        // The range is for the velocity after a single step, so the marble has to respond at once,
        // but without a jump.
        Assert.InRange(body.Velocity.z, 0.3f, 0.6f);

        var secondsToStart = run.SteerUntil(Vector3.Forward, () => body.Velocity.z > NearTopSpeed);
        Assert.InRange(secondsToStart, 0.9f, 1.6f);
        run.Host.Step(3);
        Assert.InRange(body.Velocity.z, 0.95f * TopSpeed, TopSpeed);

        var from = body.Position.z;
        // Steers back from nearly full speed, so this is the time until the marble stands still.
        var secondsToStop = run.SteerUntil(Vector3.Back, () => body.Velocity.z <= 0);
        var stoppingDistance = body.Position.z - from;
        Assert.InRange(stoppingDistance, 1, 4);
        // Goes on from standstill in the same direction. The sum is the time from full speed one
        // way to 10.8 the other way.
        var secondsToTurn = secondsToStop + run.SteerUntil(Vector3.Back, () => body.Velocity.z < -NearTopSpeed);
        Assert.InRange(secondsToTurn, 0.8f, 1.5f);

        // When the key is released, the marble rolls on for a while, but not for ever.
        var secondsToRollOut = run.SteerUntil(Vector3.Zero, () => body.Velocity.Length < 1);
        Assert.InRange(secondsToRollOut, 1, 3);
        run.Host.Step(2);
        Assert.Equal(0, body.Velocity.Length, 0.01f);
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(false, 1)]
    [InlineData(true, 1)]
    public void Speed_gained_on_a_speed_strip_is_lost_only_slowly(bool realistic, float key)
    {
        const float speedAfterStrip = 18;
        using var run = new BallRun(realistic);
        // A key of 0 gives no direction at all, so the marble rolls freely.
        run.Ball.Direction = Vector3.Forward * key;
        run.Body.Velocity = new Vector3(0, 0, speedAfterStrip);
        // Rolling without slipping needs a spin of speed / radius, here 18 / 0.41 = 43.9 radians
        // per second. A marble without it would first lose speed to friction.
        run.Body.AngularVelocity = new Vector3(speedAfterStrip / BallRun.Radius, 0, 0);
        run.Host.Step(1);
        Assert.InRange(run.Body.Velocity.z, speedAfterStrip - 3.5f, speedAfterStrip - 1);
    }

    [Theory]
    [InlineData(0.1f, 0.98f)]
    [InlineData(0.5f, 0.93f)]
    public void Brushing_a_wall_costs_hardly_any_speed(float key, float speedKept)
    {
        const float wallX = 1;
        using var run = new BallRun();
        // The wall is 1 thick around x = 1.5, so its near face is at 1 and the marble's centre
        // stops at 1 - 0.41 = 0.59.
        BallRun.AddFloor(new Vector3(wallX + 0.5f, 0, 0), new Vector3(1, 1, 2000));
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(3);
        var before = run.Body.Velocity.z;
        // Normalized, so that the marble is pushed with the same total force as before, only
        // partly into the wall.
        run.Ball.Direction = new Vector3(key, 0, 1).Normalized;
        run.Host.Step(2);
        Assert.Equal(wallX - BallRun.Radius, run.Body.Position.x, 0.01f);
        Assert.InRange(run.Body.Velocity.z / before, speedKept, 1.01f);
    }

    /// <summary>A stick that is pushed only a little has the same effect.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(0.3f, 0)]
    [InlineData(1, 20)]
    [InlineData(1, 45)]
    public void A_realistic_marble_approaches_its_top_speed_from_any_speed(float key, float startSpeed)
    {
        using var run = new BallRun(realistic: true);
        run.Body.Velocity = new Vector3(0, 0, startSpeed);
        // Starts in a clean roll, as slipping would change the speed as well.
        run.Body.AngularVelocity = new Vector3(startSpeed / BallRun.Radius, 0, 0);
        run.Ball.Direction = Vector3.Forward * key;
        // Long enough to gain speed from 0 as well as to lose it from 45.
        run.Host.Step(20);
        Assert.Equal(TopSpeed, run.Body.Velocity.z, 0.3f);
    }

    [Fact]
    public void A_stick_pushed_halfway_accelerates_half_as_much()
    {
        using var run = new BallRun();
        run.Ball.Direction = Vector3.Forward / 2;
        // Short, so that the marble is still far from its top speed and the velocity shows the
        // acceleration: 1.4 to 1.7 in 0.2 seconds is 7 to 8.5 per second.
        run.Host.Step(0.2f);
        Assert.InRange(run.Body.Velocity.z, 1.4f, 1.7f);
    }

    [Fact]
    public void The_handling_can_be_changed_while_the_marble_rolls()
    {
        using var run = new BallRun();
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(1);
        // The marble keeps its direction and speed. The change has to be noticed while the game
        // runs, and the speed must stay between 10.8 and 12.
        Context.Settings.RealisticHandling = true;
        run.Host.Step(0.5f);
        Assert.True(run.Ball.GetComponent<BallTorqueDriver>()!.Enabled);
        Assert.InRange(run.Body.Velocity.z, NearTopSpeed, TopSpeed);
        Context.Settings.RealisticHandling = false;
        run.Host.Step(0.5f);
        Assert.False(run.Ball.GetComponent<BallTorqueDriver>()!.Enabled);
        Assert.InRange(run.Body.Velocity.z, NearTopSpeed, TopSpeed);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Steering_a_marble_that_is_held_does_not_move_it_afterwards(bool realistic)
    {
        using var run = new BallRun(realistic);
        run.Body.IsKinematic = true;
        // In the air, so that the floor has no part in what happens after the release.
        run.Body.Position = new Vector3(0, 5, 0);
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(1);
        run.Body.IsKinematic = false;
        run.Host.Step();
        // A single step may add a little, but the second of steering before it must not have been
        // stored up.
        Assert.InRange(run.Body.Velocity.z, 0, 0.5f);
    }
}
