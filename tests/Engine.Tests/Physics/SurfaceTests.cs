/*
 * Plays short physics scenes and compares the motion of balls and crates with values worked out by
 * hand, to pin down how the friction and bounce of two touching surfaces act together. A case
 * builds ground on a Track, places bodies, changes their surface, speed or spin, and plays fixed
 * steps through Run or MaxDuring. Both can read a body after each step, so a case can also limit
 * what happens on the way.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Friction and bounce depend on the surfaces of both colliders, and changes take effect at once.</summary>
public class SurfaceTests
{
    /// <summary>A ball that starts to roll keeps 5 / 7 of its speed.</summary>
    [Theory, InlineData(true, 5f, 0f), InlineData(false, 5 * 5 / 7f, 5 * 5 / 7f / Track.Radius)]
    public void A_ball_without_spin_slides_over_ice_and_rolls_on_blocks(bool ice, float speed, float spin)
    {
        using var track = new Track();
        track.Blocks(-2, 20, -1, 1, surface: ice ? Surface.Ice() : null);
        var ball = track.RollingBall(Vector3.Zero, new Vector3(5, 0, 0));
        // RollingBall sets a spin that matches the speed, so it has to be cleared to make the ball
        // slip. On ice the ball then covers 15 units in 3 s and is still on the blocks. With grip,
        // friction trades speed for spin until 5 × 5 / 7 = 3.57 is left, and 3.57 / 0.41 is a spin
        // of 8.71.
        ball.AngularVelocity = Vector3.Zero;
        track.Run(3);
        Assert.Equal(speed, ball.Velocity.x, 0.01f);
        Assert.Equal(spin, ball.AngularVelocity.Length, 0.02f);
    }

    /// <summary>Levels can contain any friction values. A ball that spins wildly must not gain energy with any of them.</summary>
    [Theory]
    [InlineData(0, 0.6f), InlineData(0, Surface.FullGrip), InlineData(0.1f, 0.6f), InlineData(0.6f, 0), InlineData(0.6f, 0.6f)]
    [InlineData(-1, 0.6f), InlineData(0.6f, -1), InlineData(-1, -2), InlineData(float.NaN, 0.6f), InlineData(0.6f, float.NaN)]
    [InlineData(float.PositiveInfinity, float.PositiveInfinity), InlineData(float.MaxValue, float.MaxValue), InlineData(0, float.MaxValue)]
    public void Friction_never_adds_speed(float staticFriction, float dynamicFriction)
    {
        foreach (var mode in Enum.GetValues<CombineMode>())
        {
            using var track = new Track();
            var surface = new Surface { StaticFriction = staticFriction, DynamicFriction = dynamicFriction, FrictionMode = mode };
            track.Box(new Vector3(0, -0.5f, 0), new Vector3(100, 1, 100), surface: surface);
            track.Box(new Vector3(0, 0, 5), new Vector3(100, 4, 1), Quaternion.AngleAxis(20, Vector3.Right), surface);
            var ball = track.RollingBall(Vector3.Zero, new Vector3(5, 0, 3));
            // This ball lies right on the path of the first, as (1, 0.6) points the same way as
            // (5, 3), so the two collide.
            var second = track.RollingBall(new Vector3(1, 0, 0.6f), Vector3.Zero);
            var crate = track.Crate(new Vector3(-4, 0.5f, 0), Vector3.One);
            crate.GetComponent<Collider>()!.Surface = surface;
            crate.Velocity = new Vector3(-3, 0, 0);
            ball.AngularVelocity = new Vector3(30, 20, 10);

            var before = Energy(ball) + Energy(second);
            track.Run(2, () =>
            {
                // Both balls are summed because a hit may pass energy from one to the other. The
                // limit follows the last step, so a gain can't hide behind earlier losses. NaN
                // fails too, as .NET orders it below 0.
                var now = Energy(ball) + Energy(second);
                Assert.InRange(now, 0, before + 0.01f);
                before = now;
                Assert.InRange(crate.Velocity.Length, 0, 3.1f);
            });
        }

        // Twice the energy of motion, spin and height. A ball's moment of inertia is 0.4 m r².
        static float Energy(Rigidbody ball)
        {
            var spin = 0.4f * Track.Radius * Track.Radius * ball.AngularVelocity.LengthSquared;
            // Mass is left out, which works only while both balls weigh the same. Gravity.y is
            // -50, so the last term adds 100 per unit of height.
            return ball.Velocity.LengthSquared + spin - 2 * ball.Position.y * Track.Gravity.y;
        }
    }

    [Fact]
    public void A_ball_rests_between_a_floor_and_a_wall_with_full_grip()
    {
        using var track = new Track();
        var grip = new Surface
        {
            StaticFriction = Surface.FullGrip,
            DynamicFriction = Surface.FullGrip,
            FrictionMode = CombineMode.Maximum,
        };
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4), surface: grip);
        track.Box(new Vector3(0, 1, 2), new Vector3(4, 4, 1), surface: grip);
        // The front of the wall is at z = 2 - 0.5 = 1.5, so the ball starts in touch with both
        // boxes, and the tilted gravity presses it against both.
        var ball = track.RollingBall(new Vector3(0.3f, 0, 1.5f - Track.Radius), Vector3.Zero);
        Track.SetGravity(ball, Track.Gravity + new Vector3(0, 0, 20));
        var fastest = track.MaxDuring(10, () => ball.Velocity.Length + ball.AngularVelocity.Length);
        Assert.InRange(fastest, 0, 0.001f);
    }

    [Fact]
    public void Frictions_are_multiplied_and_changes_take_effect_at_once()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-2, 10, -2, 2);
        var ball = track.RollingBall(Vector3.Zero, new Vector3(5, 0, 0));
        ball.AngularVelocity = Vector3.Zero;
        var surfaceOfBall = ball.GetComponent<SphereCollider>()!.Surface;
        surfaceOfBall.StaticFriction = surfaceOfBall.DynamicFriction = 0.2f;
        // The run has to end while the ball still slips. Friction takes 6 per second off its speed
        // and adds 15 per second to the speed of its rim, so rolling would begin after 5 / 21 =
        // 0.24 s.
        track.Run(0.2f);

        // The friction of the ball is 0.2 and that of the block 0.6. They are multiplied, and gravity is 50.
        var idealSpeed = 5 - 0.2f * 0.6f * 50 * 0.2f;
        limits.AtMost(MathF.Abs(ball.Velocity.x - idealSpeed), 0.02,
            "ball with a friction of 0.2 slides for 0.2 s: speed off the ideal by");

        using var hill = new Track();
        var surface = new Surface();
        var tilt = Quaternion.AngleAxis(-30, Vector3.Forward);
        hill.Box(tilt * new Vector3(40, -0.5f, 0), new Vector3(100, 1, 4), tilt, surface);
        var rider = hill.Ball(tilt * new Vector3(0, Track.Radius, 0));
        hill.Run(0.5f);
        var speedRolling = rider.Velocity.Length;
        // The box holds this same object, so the change reaches it without a new assignment. The
        // speed is saved before, since only the gain on ice counts below.
        surface.StaticFriction = surface.DynamicFriction = 0;
        hill.Run(0.5f);

        // On a slope of 30 degrees, half of the gravity pulls the ball down. If it rolls, 2 / 7 of that goes into its spin.
        limits.AtMost(MathF.Abs(speedRolling / 0.5f - 25 * 5 / 7f), 0.1,
            "slope of 30 degrees: acceleration of the rolling ball off 17.86 by");
        var onIce = (rider.Velocity.Length - speedRolling) / 0.5f;
        limits.AtMost(MathF.Abs(onIce - 25), 0.1, "the same block turned to ice under the ball: acceleration off 25 by");
        limits.Check();
    }

    [Theory]
    [InlineData(0.5f, 2f, 0f), InlineData(1f, 2f, 0f), InlineData(0.8f, 1.3f, 0f), InlineData(0.9f, 3f, 30f)]
    public void A_bouncing_ball_reaches_the_right_height(float bounce, float fall, float sidewaysPerMinute)
    {
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4),
            surface: new Surface { Bounce = bounce, BounceMode = CombineMode.Maximum });
        var ball = track.Ball(new Vector3(0, fall + Track.Radius, 0));
        ball.Velocity = new Vector3(0, 0, sidewaysPerMinute / 60); // A drift must make no difference.
        var landed = false;
        var highest = track.MaxDuring(1.1f, () =>
        {
            // Until the ball first moves up, 0 is reported. Otherwise the height it starts from
            // would be the maximum.
            landed |= ball.Velocity.y > 0;
            return landed ? ball.Position.y - Track.Radius : 0;
        });
        // Bounce scales the speed, and height grows with its square: a fall of 2 with a bounce of
        // 0.5 should reach 0.5, and 0.485 to 0.505 passes.
        Assert.InRange(highest / (fall * bounce * bounce), 0.97f, 1.01f);
    }

    /// <summary>A thin plate sinks into the ground by more than its thickness before the physics notices the hit.</summary>
    [Theory, InlineData(1f, 1f, 0.9f), InlineData(1f, 0.1f, 0.9f), InlineData(0.5f, 1f, 0.2f), InlineData(0.5f, 0.1f, 0.2f)]
    public void A_bouncing_crate_never_gets_higher_than_it_should(float bounce, float thickness, float least)
    {
        const float fall = 3;
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var crate = track.Crate(new Vector3(0, fall + thickness / 2, 0), new Vector3(1, thickness, 1));
        crate.GetComponent<Collider>()!.Surface = new Surface { Bounce = bounce, BounceMode = CombineMode.Maximum };
        var landed = false;
        // A fall of 3 ends at about 17.3 per second, or 0.35 per step of 0.02 s, which is more
        // than the thin plate's 0.1. The 20 s give the crate time to come to rest, as checked at
        // the end.
        var highest = track.MaxDuring(20, () =>
        {
            landed |= crate.Velocity.y > 0;
            return landed ? crate.Position.y - thickness / 2 : 0;
        });

        // Heights grow with the square of the speed. Each bounce costs a little.
        Assert.InRange(highest / fall, least, bounce * bounce * 1.1f);
        Assert.InRange(crate.Velocity.Length, 0, 0.01f);
    }

    [Theory]
    [InlineData(CombineMode.Average, 0.5f)]
    [InlineData(CombineMode.Minimum, 0.2f)]
    [InlineData(CombineMode.Multiply, 0.16f)]
    [InlineData(CombineMode.Maximum, 0.8f)]
    public void Frictions_of_0_2_and_0_8_are_combined(CombineMode mode, float friction)
    {
        using var track = new Track();
        // Only the box names a mode. The ball's surface keeps its default, and the box's mode must
        // decide in each row.
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 4),
            surface: new Surface { StaticFriction = 0.8f, DynamicFriction = 0.8f, FrictionMode = mode });
        var ball = track.RollingBall(Vector3.Zero, new Vector3(15, 0, 0));
        ball.AngularVelocity = Vector3.Zero;
        ball.GetComponent<SphereCollider>()!.Surface = new Surface { StaticFriction = 0.2f, DynamicFriction = 0.2f };
        // The ball must slip during the whole run. At the highest friction, 0.8, the slip shrinks
        // by 3.5 × 40 = 140 per second, so a start at 15 lasts 0.107 s, just longer than the run.
        track.Run(0.1f);

        // Gravity is 50.
        Assert.Equal(15 - friction * 50 * 0.1f, ball.Velocity.x, 0.02f);
    }
}
