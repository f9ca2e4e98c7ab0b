using Rollendra.Engine.Maths;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

/// <summary>How quickly the marble responds to its player. The built-in levels are designed for these values.</summary>
public class HandlingTests
{
    private const float TopSpeed = 12, Brisk = 0.9f * TopSpeed;

    [Fact]
    public void Keys_start_stop_and_turn_the_marble()
    {
        using var run = new BallRun();
        var body = run.Body;

        run.Ball.Direction = Vector3.Forward;
        run.Host.Step();
        Assert.InRange(body.Velocity.z, 0.3f, 0.6f);

        Assert.InRange(run.TimeUntil(Vector3.Forward, () => body.Velocity.z > Brisk), 0.9f, 1.6f);
        run.Host.Step(3);
        Assert.InRange(body.Velocity.z, 0.95f * TopSpeed, TopSpeed);

        var from = body.Position.z;
        var stop = run.TimeUntil(Vector3.Back, () => body.Velocity.z <= 0);
        Assert.InRange(body.Position.z - from, 1, 4);
        Assert.InRange(stop + run.TimeUntil(Vector3.Back, () => body.Velocity.z < -Brisk), 0.8f, 1.5f);

        // When the key is released, the marble rolls on for a while, but not for ever.
        Assert.InRange(run.TimeUntil(Vector3.Zero, () => body.Velocity.Length < 1), 1, 3);
        run.Host.Step(2);
        Assert.Equal(0, body.Velocity.Length, 0.01f);
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(false, 1)]
    [InlineData(true, 1)]
    public void The_speed_of_arrows_lasts(bool realistic, float key)
    {
        using var run = new BallRun(realistic);
        run.Ball.Direction = Vector3.Forward * key;
        run.Body.Velocity = new Vector3(0, 0, 18);
        run.Body.AngularVelocity = new Vector3(18 / BallRun.Radius, 0, 0);
        run.Host.Step(1);
        Assert.InRange(run.Body.Velocity.z, 14.5f, 17);
    }

    [Theory]
    [InlineData(0.1f, 0.98f)]
    [InlineData(0.5f, 0.93f)]
    public void Brushing_a_wall_costs_hardly_any_speed(float key, float speedKept)
    {
        using var run = new BallRun();
        BallRun.AddFloor(new Vector3(1.5f, 0, 0), new Vector3(1, 1, 2000));
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(3);
        var before = run.Body.Velocity.z;
        run.Ball.Direction = new Vector3(key, 0, 1).Normalized;
        run.Host.Step(2);
        Assert.Equal(1 - BallRun.Radius, run.Body.Position.x, 0.01f);
        Assert.InRange(run.Body.Velocity.z / before, speedKept, 1.01f);
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(0.3f, 0)]
    [InlineData(1, 20)]
    [InlineData(1, 45)]
    public void The_realistic_marble_settles_near_top_speed_by_drag_alone(float key, float from)
    {
        using var run = new BallRun(realistic: true);
        run.Body.Velocity = new Vector3(0, 0, from);
        run.Body.AngularVelocity = new Vector3(from / BallRun.Radius, 0, 0);
        run.Ball.Direction = Vector3.Forward * key;
        run.Host.Step(20);
        Assert.Equal(TopSpeed, run.Body.Velocity.z, 0.3f);
    }

    [Fact]
    public void A_stick_that_is_pushed_half_makes_half_the_speed()
    {
        using var run = new BallRun();
        run.Ball.Direction = Vector3.Forward / 2;
        run.Host.Step(0.2f);
        Assert.InRange(run.Body.Velocity.z, 1.4f, 1.7f);
    }

    [Fact]
    public void The_handling_can_change_on_the_way()
    {
        using var run = new BallRun();
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(1);
        Context.Settings.RealisticHandling = true;
        run.Host.Step(0.5f);
        Assert.True(run.Ball.GetComponent<BallTorqueDriver>()!.Enabled);
        Assert.InRange(run.Body.Velocity.z, Brisk, TopSpeed);
        Context.Settings.RealisticHandling = false;
        run.Host.Step(0.5f);
        Assert.False(run.Ball.GetComponent<BallTorqueDriver>()!.Enabled);
        Assert.InRange(run.Body.Velocity.z, Brisk, TopSpeed);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Steering_a_marble_that_is_held_stores_up_no_speed(bool realistic)
    {
        using var run = new BallRun(realistic);
        run.Body.IsKinematic = true;
        run.Body.Position = new Vector3(0, 5, 0);
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(1);
        run.Body.IsKinematic = false;
        run.Host.Step();
        Assert.InRange(run.Body.Velocity.z, 0, 0.5f);
    }
}
