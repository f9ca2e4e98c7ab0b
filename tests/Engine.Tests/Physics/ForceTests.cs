/*
 * Checks how pushes, drag and spin change a body's motion, by comparing its velocity and position
 * with values worked out by hand. Each test builds its own Track, puts balls or crates into it and
 * advances it with Step or Run. Impulses and velocity changes can be read from the body at once,
 * while forces and accelerations show after the next step, so the place of each step is part of
 * what a test proves.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Pushes act in the step in which they are made.</summary>
public class ForceTests
{
    /// <summary>
    /// For a push of 10 on a mass of 2, a force gives 10 · 0.02 / 2 = 0.1, an acceleration 10 ·
    /// 0.02 = 0.2, an impulse 10 / 2 = 5 and a velocity change 10.
    /// </summary>
    [Theory]
    // Forces act for a step of 0.02 s.
    [InlineData(ForceMode.Force, 0.1f, false), InlineData(ForceMode.Acceleration, 0.2f, false)]
    [InlineData(ForceMode.Impulse, 5f, true), InlineData(ForceMode.VelocityChange, 10f, true)]
    public void A_push_of_10_changes_the_speed_of_a_mass_of_2_by(ForceMode mode, float change, bool atOnce)
    {
        using var track = new Track();
        var ball = track.Ball(Vector3.Zero, hasGravity: false);
        ball.Mass = 2;
        ball.AddForce(new Vector3(10, 0, 0), mode);
        Assert.Equal(atOnce ? change : 0, ball.Velocity.x, 1e-5f);
        track.Step();
        // The step must not apply an impulse a second time, so the same value is expected as
        // before it.
        Assert.Equal(change, ball.Velocity.x, 1e-5f);
    }

    /// <summary>The game calculates the path that it shows before a throw in the same way.</summary>
    [Fact]
    public void A_thrown_ball_follows_its_calculated_path()
    {
        using var track = new Track();
        var ball = track.Ball(Vector3.Zero);
        ball.Drag = 0.5f;
        ball.Velocity = new Vector3(20, 25, 0);
        var position = Vector3.Zero;
        var velocity = ball.Velocity;
        var difference = 0f;
        track.Run(2, () =>
        {
            // Gravity comes first, then drag scales the sum by 1 - 0.5 · 0.02 = 0.99, and the new
            // velocity moves the ball. In another order, the paths would drift apart by more than
            // the limit.
            velocity = (velocity + Track.Gravity * 0.02f) * (1 - 0.5f * 0.02f);
            position += velocity * 0.02f;
            difference = MathF.Max(difference, Vector3.Distance(position, ball.Position));
        });
        Assert.InRange(difference, 0, 0.001f);
    }

    [Fact]
    public void Torques_and_off_centre_impulses_spin_balls_but_crates_have_a_spin_limit()
    {
        using var track = new Track();
        var ball = track.Ball(Vector3.Zero, hasGravity: false);
        var crate = track.Crate(new Vector3(5, 0, 0), Vector3.One);
        ball.AddTorque(new Vector3(0, 1000, 0), ForceMode.VelocityChange);
        crate.AddTorque(new Vector3(0, 1000, 0), ForceMode.VelocityChange);
        track.Step();
        const float defaultLimit = 7;
        Assert.Equal(1000, ball.AngularVelocity.y, 1f);
        Assert.Equal(defaultLimit, crate.AngularVelocity.y, 0.01f);

        // The inertia of a solid ball with a mass of 1.
        const float inertia = 0.4f * Track.Radius * Track.Radius;
        ball.AngularVelocity = Vector3.Zero;
        // The torques use different axes, so one step tests both: the acceleration ignores the
        // inertia, the plain torque is divided by it.
        ball.AddTorque(new Vector3(0, 0, 100), ForceMode.Acceleration);
        ball.AddTorque(new Vector3(0, 1, 0));
        track.Step();
        Assert.Equal(100 * Clock.StepLength, ball.AngularVelocity.z, 1e-4f);
        Assert.Equal(Clock.StepLength / inertia, ball.AngularVelocity.y, 1e-4f);

        // An impulse at the top of the ball pushes and spins it.
        ball.Velocity = Vector3.Zero;
        ball.AngularVelocity = Vector3.Zero;
        // The torque is offset × impulse = (0, r, 0) × (1, 0, 0) = (0, 0, -r), hence the negative
        // spin. No step is needed before the checks, because impulses act at once.
        ball.AddForceAtPosition(new Vector3(1, 0, 0), ball.Position + new Vector3(0, Track.Radius, 0), ForceMode.Impulse);
        Assert.Equal(1, ball.Velocity.x, 1e-4f);
        Assert.Equal(-Track.Radius / inertia, ball.AngularVelocity.z, 1e-3f);
    }

    [Fact]
    public void Values_that_are_not_finite_are_refused_and_name_the_object()
    {
        LoggedErrors.Expect("[Culprit]");
        using var track = new Track();
        var ball = track.Ball(Vector3.Zero, hasGravity: false);
        ball.Name = "Culprit";
        using var heard = new LogRecorder();
        ball.AddForce(new Vector3(float.NaN, 0, 0));
        ball.Velocity = new Vector3(float.PositiveInfinity, 0, 0);
        ball.Mass = float.NaN;
        ball.SceneObject.AddComponent<ConstantForce>().Force = new Vector3(0, float.NaN, 0);
        ball.Transform.Position = new Vector3(float.NaN, 0, 0);
        track.Run(0.1f);

        Assert.Equal(Vector3.Zero, ball.Position);
        // Five bad values give five lines, so the steps of the run must not repeat a report.
        Assert.Equal(5, heard.Problems.Count);
        Assert.All(heard.Problems, line => Assert.Contains("Culprit", line));
    }

    [Theory, InlineData(1e5f), InlineData(1e30f)]
    public void A_huge_push_does_not_make_the_position_of_a_ball_invalid(float push)
    {
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var ball = track.Ball(new Vector3(0, 1, 0));
        ball.AddForce(new Vector3(push, 0, 0), ForceMode.Impulse);
        track.Run(1);
        // Refusing the push would also keep the position finite, so the ball must have moved far
        // as well.
        Assert.True(ball.Position.IsFinite && ball.Position.x > 10);
    }

    [Fact]
    public void A_ball_keeps_its_speed_when_it_lands_after_a_jump()
    {
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 4));
        var ball = track.RollingBall(new Vector3(-15, 0, 0), new Vector3(9, 12.5f, 0));
        ball.AngularDrag = 4;
        // This is the spin of rolling without slipping at a speed of 9. Drag reduces it in the
        // air, so the ball lands with too little spin. If a ball without spin gripped at once, it
        // would keep just 5/7 of its speed, about 0.71.
        ball.AngularVelocity = new Vector3(0, 0, -9 / Track.Radius);

        // The jump takes 0.5 s. The drag slows only the spin.
        track.Run(0.4f);
        while (ball.Position.y > Track.Radius + 0.001f) track.Step();
        Assert.InRange(ball.Velocity.x / 9, 0.97f, 1);
    }
}
