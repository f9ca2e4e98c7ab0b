/*
 * Tests that a ball stays with ground that moves under it, and that ground which squeezes it,
 * strikes it or jumps doesn't fling it about. Each test builds a scene in a Track, gives a
 * transform or a kinematic body its next pose, and steps the physics so that the ball can respond.
 * Several tests keep the worst value over the steps, because a ball that ends up in the right
 * place may still have sunk in or jumped on the way. Marble gives some of the balls their drag and
 * friction.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Moving ground carries and pushes what is on it, whatever moves it.</summary>
public class MovingGroundTests
{
    /// <summary>What moves a lift: its own transform, that of a parent, or a kinematic body.</summary>
    public enum Mover { Transform, Parent, Body }

    [Theory]
    [InlineData(Mover.Transform, false, 4f), InlineData(Mover.Parent, false, 4f), InlineData(Mover.Body, false, 4f)]
    [InlineData(Mover.Transform, false, -0.8f), InlineData(Mover.Transform, true, 4f)]
    public void A_lift_carries_a_ball(Mover mover, bool isMesh, float speed)
    {
        using var track = new Track();
        Collider lift = isMesh
            ? track.Mesh(TestMeshes.Grid(-2, 2, -2, 2, 0.5f))
            : track.Box(new Vector3(0, -0.5f, 0), new Vector3(3, 1, 3));
        // The transform that the loop writes to: the lift's own, or that of its parent, in which
        // case the lift only follows.
        var moved = lift.Transform;
        if (mover == Mover.Parent)
        {
            moved = new SceneObject("Parent").Transform;
            lift.Transform.SetParent(moved);
        }

        var body = mover == Mover.Body ? lift.SceneObject.AddComponent<Rigidbody>() : null;
        if (body != null) body.IsKinematic = true;
        var ball = track.RollingBall(new Vector3(0.2f, 0, 0.1f), Vector3.Zero);
        // The ball settles before anything is measured, so that its first contact doesn't count.
        track.Run(0.2f);

        var start = moved.Position;
        var (deepest, highest) = (0f, 0f);
        for (var step = 1; step <= 100; step++)
        {
            // Counted from the start and not from the last position, so that rounding errors don't
            // add up. At speed 4, a step of 0.02 s lifts by 0.08, which makes 8 over the 100
            // steps.
            var position = start + new Vector3(0, speed * Clock.StepLength * step, 0);
            if (body != null) body.MoveTo(position, Quaternion.Identity);
            else moved.Position = position;
            track.Step();
            // How far the ball's lowest point is above the ground, whose top starts at 0. Only the
            // rise since the start is subtracted, because the transform of a box sits at its
            // centre, here -0.5, and not at its top.
            var above = ball.Position.y - Track.Radius - (position.y - start.y);
            deepest = MathF.Max(deepest, -above);
            highest = MathF.Max(highest, above);
        }

        var limits = new Limits();
        limits.AtMost(deepest, 0.02, "ball sinks in by");
        limits.AtMost(highest, 0.02, "ball loses touch by");
        limits.Check();
    }

    /// <summary>A ball with the same drag as the marbles in the game.</summary>
    private static Rigidbody Marble(Track track, Vector3 groundPoint)
    {
        var ball = track.RollingBall(groundPoint, Vector3.Zero);
        ball.AngularDrag = 4;
        ball.RollingFriction = 0.03f;
        return ball;
    }

    [Fact]
    public void A_platform_that_moves_sideways_carries_a_ball_along()
    {
        var limits = new Limits();
        using var track = new Track();
        var platform = track.Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var ball = Marble(track, Vector3.Zero);
        track.Run(0.2f);
        var x = 0f;
        var slip = 0f;
        track.Run(4, () =>
        {
            // Slip is measured before x advances, so the ball is compared with the position that
            // the platform was last given and not with the next one.
            slip = MathF.Max(slip, MathF.Abs(ball.Position.x - x));
            x += 2 * Clock.StepLength;
            platform.Transform.Position = new Vector3(x, -0.5f, 0);
        });
        limits.AtLeast(ball.Velocity.x, 1.9, "platform that suddenly moves at 2: speed of the ball after 4 s");
        limits.AtMost(slip, 1, "the same: ball left behind by");

        limits.Check();
    }

    [Theory, InlineData(1), InlineData(-1)]
    public void A_turning_platform_carries_a_ball_round_even_in_a_mirrored_group(int side)
    {
        var limits = new Limits();
        using var track = new Track();
        var disc = track.Box(new Vector3(0, -0.5f, 0), new Vector3(8, 1, 8));
        var group = new SceneObject("Group").Transform;
        disc.Transform.SetParent(group);
        // With -1 the group mirrors x. The platform is centred, so it stays in place, but its turn
        // is reversed.
        group.LocalScale = new Vector3(side, 1, 1);
        var ball = Marble(track, new Vector3(2, 0, 0));

        // Half a turn, or 3.14 s at one radian per second.
        var angle = 0f;
        for (var step = 0; step < 157; step++)
        {
            angle += Clock.StepLength;
            disc.Transform.LocalRotation = Quaternion.AngleAxis(angle * 180 / MathF.PI, Vector3.Up);
            track.Step();
        }

        // The ball's angle round the middle, from x towards -z. A mirrored platform turns the other way.
        var carried = MathF.Atan2(-ball.Position.z * side, ball.Position.x);
        // Atan2 gives at most half a turn either way. A ball that went backwards by 0.1 becomes
        // 6.18 here, about 197 % of the platform's angle, and so fails the upper limit below.
        if (carried < 0) carried += MathF.Tau;
        limits.AtLeast(carried / angle * 100, 70, "platform turning half round: ball 2 off its middle carried round by %");
        limits.AtMost(carried / angle * 100, 100, "the same: neither farther than the platform nor backwards");
        // The ball starts at 2 from the middle, and the nearest edges of the platform are at 4.
        limits.AtMost(new Vector2(ball.Position.x, ball.Position.z).Length, 3.5, "the same: distance from the middle grown to");
        limits.Check();
    }

    [Fact]
    public void A_press_does_not_shoot_a_ball_away_and_a_rising_floor_stops_it()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-4, 4, -3, 3);
        track.Box(new Vector3(2.5f, 1, 0), new Vector3(1, 2, 6));
        // The facing sides of press and wall start at x = -2 and 2. At 0.04 a step the press
        // arrives after 95 steps, and for the rest of the 300 it holds its place, so the ball
        // stays squeezed.
        var press = track.Box(new Vector3(-2.5f, 1, 0), new Vector3(1, 2, 6));
        var ball = track.RollingBall(new Vector3(0, 0, 0.2f), Vector3.Zero);
        var fastest = 0f;
        for (var step = 0; step < 300; step++)
        {
            // The press stops 0.2 before the wall.
            press.Transform.Position = new Vector3(MathF.Min(-2.5f + step * 0.04f, 1.3f), 1, 0);
            track.Step();
            fastest = MathF.Max(fastest, ball.Velocity.Length);
        }

        limits.AtMost(fastest, 20, "crushed between a wall and a press: shoots away at");

        using var shaft = new Track();
        var floor = shaft.Mesh(TestMeshes.Grid(-3, 3, -3, 3, 1));
        var falling = shaft.Ball(new Vector3(0.3f, 1.5f, 0.2f));
        // Ball and floor approach each other at 60, or 1.2 in a step of 0.02 s, while the floor is
        // a single layer of triangles. A check of the positions after each step alone could miss
        // the meeting.
        falling.Velocity = new Vector3(0, -40, 0);
        for (var step = 1; step <= 25; step++)
        {
            // The first position only places the floor and doesn't count as a movement.
            floor.Transform.Position = new Vector3(0, 0.4f * (step - 1), 0);
            shaft.Step();
        }

        limits.AtLeast(falling.Position.y - floor.Transform.Position.y, Track.Radius - 0.02,
            "a thin floor that rises at 20 meets a ball that falls at 40: height above it");
        limits.Check();
    }

    /// <summary>The arm's end moves at 130, and a ball that gets squeezed between arm and floor would shoot out even faster.</summary>
    [Fact]
    public void An_arm_that_swings_down_on_a_ball_does_not_throw_it_too_fast()
    {
        // Taken over all reaches together, so the upper bound at the end holds for each of them,
        // while the lower bound needs just one good hit.
        var fastest = 0f;
        for (var reach = 0.6f; reach < 3; reach += 0.1f)
        {
            using var track = new Track();
            track.Box(new Vector3(0, -0.5f, 0), new Vector3(80, 1, 80));
            var axle = new SceneObject("Axle").Transform;
            axle.Position = new Vector3(0, 0.5f, 0);
            // The arm lies from the axle to 3 away on the +z side, and the ball waits on the -z
            // side. Half a turn takes the arm over the top and down onto it.
            track.Box(new Vector3(0, 0.5f, 1.5f), new Vector3(0.3f, 0.3f, 3), surface: Surface.Ice()).Transform.SetParent(axle);
            var ball = track.RollingBall(new Vector3(0.05f, 0, -reach), Vector3.Zero);
            for (var step = 0; step <= 50; step++)
            {
                // The angle doubles every 2.5 steps, and reaches 180 degrees after 25.
                var doublings = MathF.Min(step / 25f - 1, 0) * 10;
                // This gives 180 / 1024, or 0.18 degrees, at step 0, about 136 at step 24 and 180
                // from step 25 on. The last step of the swing alone covers some 44 degrees.
                axle.Rotation = Quaternion.AngleAxis(-180 * MathF.Pow(2, doublings), Vector3.Right);
                track.Step();
                fastest = MathF.Max(fastest, ball.Velocity.Length);
            }
        }

        // The arm must hit the ball, but throw it slower than its own end.
        Assert.InRange(fastest, 10, 75);
    }

    [Fact]
    public void A_block_that_jumps_to_another_place_does_not_drag_a_ball_along()
    {
        using var track = new Track();
        var block = track.Box(new Vector3(0, -0.5f, 0), new Vector3(6, 1, 6));
        var ball = Marble(track, new Vector3(0.5f, 0, 0));
        track.Run(0.2f);
        block.Transform.Rotation = Quaternion.AngleAxis(-90, Vector3.Up);
        track.Run(0.1f);
        // The block now spans -1 to 5 in x, so the ball at 0.5 still has ground below it. Taken
        // for a movement, 2 units in one step would be a speed of 100.
        block.Transform.Position += new Vector3(2, 0, 0);
        track.Run(0.1f);
        Assert.True(ball.Velocity.Length < 0.01f, $"moves at {ball.Velocity}");
    }
}
