using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>The physics ignores hidden edges, such as those between flush blocks. Real edges, walls and curves must still work.</summary>
public class EdgeTests
{
    private const float SlopeAngle = 20 * MathF.PI / 180;
    private static readonly float slope = MathF.Tan(SlopeAngle);

    [Fact]
    public void Walls_stop_a_ball_but_barely_slow_one_beside_them()
    {
        var limits = new Limits();
        foreach (var speed in new[] { 2f, 8, 20, 40 })
        {
            using var track = new Track();
            track.Blocks(-2, 12, -2, 2);
            for (var y = 0; y < 3; y++)
                for (var z = -2; z < 2; z++) track.Box(new Vector3(10.5f, y + 0.5f, z + 0.5f), Vector3.One);
            var ball = track.RollingBall(new Vector3(5, 0, 0.3f), new Vector3(speed, 0, 0));
            var (deepest, highest) = (0f, 0f);
            track.Run(2, () =>
            {
                deepest = MathF.Max(deepest, ball.Position.x + Track.Radius - 10);
                highest = MathF.Max(highest, ball.Position.y - Track.Radius);
            });

            // Its spin makes the ball climb. The height grows with the square of the speed, as the energy does.
            limits.AtMost(deepest, 0.005, $"wall hit at {speed}: sinks in by");
            limits.AtMost(highest, speed * speed * 0.001 + 0.01, $"wall hit at {speed}: climbs by its spin");
        }

        // Pressed against a wall, a ball loses a little speed.
        using var lane = new Track();
        lane.Blocks(-2, 40, -2, 2);
        for (var x = -2; x < 40; x++) lane.Box(new Vector3(x + 0.5f, 0.5f, 2.5f), Vector3.One);
        var along = lane.RollingBall(new Vector3(0.2f, 0, 2 - Track.Radius), new Vector3(8, 0, 0));
        Track.SetGravity(along, Track.Gravity + new Vector3(0, 0, 5));
        lane.Run(1);
        var settled = along.Velocity.x;
        var height = lane.MaxDuring(3, () => MathF.Abs(along.Position.y - Track.Radius));
        limits.AtLeast(settled, 7.7f, "pressed along a wall of blocks from 8: speed after a second");
        limits.AtMost((settled - along.Velocity.x) / settled * 100, 8, "the same: speed lost in three more seconds in %");
        limits.AtMost(height, 0.01, "the same: height off by");
        limits.Check();
    }

    [Fact]
    public void In_a_corner_a_ball_comes_to_rest()
    {
        using var track = new Track();
        track.Blocks(-2, 4, -2, 4);
        for (var i = -2; i < 4; i++)
        {
            track.Box(new Vector3(2.5f, 0.5f, i + 0.5f), Vector3.One);
            track.Box(new Vector3(i + 0.5f, 0.5f, 2.5f), Vector3.One);
        }

        var ball = track.RollingBall(Vector3.Zero, new Vector3(6, 0, 6));
        Track.SetGravity(ball, Track.Gravity + new Vector3(10, 0, 10));
        track.Run(3);
        var fastest = track.MaxDuring(1, () => ball.Velocity.Length);

        var limits = new Limits();
        limits.AtMost(fastest, 0.01, "trembles with");
        limits.AtMost(Vector3.Distance(ball.Position, new Vector3(2 - Track.Radius, Track.Radius, 2 - Track.Radius)), 0.002,
            "off its place by");
        limits.Check();
    }

    [Fact]
    public void A_ball_gets_over_a_low_step_and_is_stopped_by_a_kerb()
    {
        var limits = new Limits();
        foreach (var speed in new[] { 4f, 8, 20 })
        {
            using var track = new Track();
            track.Blocks(-2, 40, -2, 2, (x, _) => x < 5 ? 0 : 0.05f);
            var ball = track.RollingBall(new Vector3(0.2f, 0, 0.3f), new Vector3(speed, 0, 0));
            var highest = track.MaxDuring(1.5f, () => ball.Position.y - Track.Radius - 0.05f);

            // The step may cost some speed. The hop grows with the square of the speed, as the energy does.
            limits.AtLeast(ball.Velocity.x / speed * 100, 75, $"step up of 0.05 at {speed}: speed kept in %");
            limits.AtMost(highest, 0.0025 * speed * speed, $"step up of 0.05 at {speed}: hops by");
        }

        using var kerb = new Track();
        kerb.Blocks(-2, 12, -2, 2, (x, _) => x < 5 ? 0 : 0.5f);
        var stopped = kerb.RollingBall(new Vector3(0.2f, 0, 0.3f), new Vector3(8, 0, 0));
        kerb.Run(2);
        limits.AtMost(stopped.Position.x, 5, "kerb of 0.5 at 8: comes as far as");
        limits.Check();
    }

    [Fact]
    public void Rolling_off_an_edge_or_flying_past_a_corner_keeps_the_speed()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-2, 5, -2, 2);
        track.Blocks(5, 20, -2, 2, (_, _) => -2);
        var ball = track.RollingBall(new Vector3(0.2f, 0, 0.3f), new Vector3(8, 0, 0));
        var speedAfterEdge = 0f;
        track.Run(1, () =>
        {
            // By then, the ball has left the edge at 5, but not landed.
            if (ball.Position.x < 5.5f) speedAfterEdge = ball.Velocity.x;
        });
        limits.AtMost(MathF.Abs(speedAfterEdge - 8) / 8 * 100, 0.5, "rolls off an edge at 8: speed changed by %");
        limits.AtMost(MathF.Abs(ball.Position.y + 2 - Track.Radius), 0.001, "lands 2 lower: height off by");

        // The solver looks ahead for obstacles, and must not mistake a corner beside a ball's way for one.
        // The balls reach it at different moments of a step.
        using var air = new Track();
        air.Box(new Vector3(5, -0.5f, 0), new Vector3(1, 1, 200));
        var balls = Enumerable.Range(0, 50)
            .Select(i => air.Ball(new Vector3(i * 0.01f, Track.Radius + 0.01f, i * 2 - 50), hasGravity: false)).ToArray();
        foreach (var shot in balls) shot.Velocity = new Vector3(30, 0, 0);
        air.Run(0.4f);
        limits.AtMost(balls.Max(shot => Vector3.Distance(shot.Velocity, new Vector3(30, 0, 0))), 0.001,
            "flies over a block at 30 with 0.01 of room: velocity changed by");
        limits.Check();
    }

    [Fact]
    public void Ramps_and_crests_lift_a_ball_as_high_as_they_should()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Mesh(TestMeshes.Grid(-2, 20, -2, 2, 0.5f, (x, _) => MathF.Max(0, x - 5) * slope));
        var ball = track.RollingBall(new Vector3(0.2f, 0, 0.3f), new Vector3(8, 0, 0));
        var highest = track.MaxDuring(3, () => ball.Position.y);

        // At the kink, the ball loses the part of its speed that points into the ramp.
        const float speed = 8, gravity = 50;
        var cosine = MathF.Cos(SlopeAngle);
        var speedOnRamp = speed * cosine;

        // The energy for a mass of 1, including the spin. The ball climbs until it is used up.
        var energy = 0.7f * speedOnRamp * speedOnRamp;
        var centerAboveRamp = Track.Radius / cosine;
        var ideal = energy / gravity + centerAboveRamp;
        limits.AtMost(MathF.Abs(highest - ideal) / ideal * 100, 5, "ramp of 20 degrees at 8: height reached off the ideal by %");

        // A ball that leaves the crest at 12 gets (12 * slope)² / (2 * gravity) * cosine = 0.18 above the slope.
        limits.AtMost(HeightAboveSlope(1), 0.01, "crest of 20 degrees at 1: stays on the ground within");
        limits.AtLeast(HeightAboveSlope(12), 0.16, "crest of 20 degrees at 12: flies above the ground by (ideal 0.18)");
        limits.Check();
    }

    /// <summary>How high a ball flies above the slope behind a crest.</summary>
    private static float HeightAboveSlope(float speed)
    {
        using var track = new Track();
        track.Mesh(TestMeshes.Grid(-2, 25, -2, 2, 0.5f, (x, _) => -MathF.Max(0, x - 5) * slope));
        var ball = track.RollingBall(new Vector3(3, 0, 0.3f), new Vector3(speed, 0, 0));
        var highest = 0f;
        while (ball.Position.x < 9)
        {
            track.Step();

            // Just behind the crest at 5, the ball still touches its edge.
            if (ball.Position.x <= 5.2f) continue;
            var groundHeight = -MathF.Max(0, ball.Position.x - 5) * slope;
            var above = (ball.Position.y - groundHeight) * MathF.Cos(SlopeAngle) - Track.Radius;
            highest = MathF.Max(highest, above);
        }

        return highest;
    }

    /// <summary>The curves consist of flat triangles, whose edges cost a little energy.</summary>
    [Fact]
    public void A_ball_keeps_most_of_its_energy_in_valleys_and_tubes()
    {
        var limits = new Limits();
        foreach (var start in new[] { 6f, 12 })
        {
            using var valley = new Track();
            valley.Mesh(TestMeshes.Grid(-15, 15, -3, 3, 0.5f, (x, _) => 0.02f * x * x));
            var swinging = valley.Ball(new Vector3(-start, 0.02f * start * start + Track.Radius + 0.02f, 0.2f));
            var farthest = valley.MaxDuring(4, () => swinging.Position.x);
            limits.AtLeast(farthest / start * 100, 97, $"valley 0.02 x^2, let go at -{start}: comes up to % of it");
        }

        // Along a tube.
        using var track = new Track();
        track.Mesh(TestMeshes.Tube(60, radius: 2, sides: 32));
        var ball = track.RollingBall(new Vector3(0.2f, 0, 0), new Vector3(8, 0, 0));
        var drift = track.MaxDuring(6, () => MathF.Abs(ball.Position.z));
        limits.AtMost(MathF.Abs(ball.Velocity.x - 8) / 8 * 100, 0.5, "inside a tube, along it at 8 for 48 units: speed changed by %");
        limits.AtMost(drift, 0.05, "the same: drift aside");

        // From one side of the tube to the other.
        ball.Position = new Vector3(10.3f, 2, 2 - Track.Radius - 0.02f);
        ball.Velocity = ball.AngularVelocity = Vector3.Zero;
        var highest = track.MaxDuring(0.9f, () => ball.Position.z < 0 ? ball.Position.y - Track.Radius : 0);
        limits.AtLeast(highest / (2 - Track.Radius) * 100, 80, "let go at the side of the tube: % of the height reached on the other side");

        // All the way round, up to a height of 4 - 0.41.
        ball.Position = new Vector3(10.3f, Track.Radius, 0);
        ball.Velocity = new Vector3(0, 0, 20);
        ball.AngularVelocity = Vector3.Cross(Vector3.Up, ball.Velocity) / Track.Radius;
        var top = 0f;
        var outside = 0f;
        track.Run(2, () =>
        {
            top = MathF.Max(top, ball.Position.y);
            outside = MathF.Max(outside, new Vector2(ball.Position.y - 2, ball.Position.z).Length + Track.Radius - 2);
        });
        limits.AtLeast(top, 3.5, "looping in the tube at 20: reaches height");
        limits.AtMost(outside, 0.02, "the same: sinks into the wall by");
        limits.Check();
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_ball_rolls_along_two_rails_without_losing_speed(bool round)
    {
        using var track = new Track();
        foreach (var z in new[] { 0.35f, -0.35f })
        {
            if (round) track.Mesh(TestMeshes.Tube(64, 0.1f, 12, isBar: true), new Vector3(-2, -0.2f, z));
            else for (var x = -2; x < 62; x++) track.Box(new Vector3(x + 0.5f, -0.1f, z), new Vector3(1, 0.2f, 0.2f));
        }

        var ball = track.Ball(new Vector3(0.2f, 0.4f, 0.05f));
        ball.RollingFriction = 0.03f;
        track.Run(2);
        ball.RollingFriction = 0;

        // The height of the ball's centre, and nearly the radius at which it rolls. The edges of square bars are 0.25 from the middle.
        var height = round ? ball.Position.y : MathF.Sqrt(Track.Radius * Track.Radius - 0.25f * 0.25f);
        var middle = ball.Position.z;
        ball.Velocity = new Vector3(8, 0, 0);
        ball.AngularVelocity = new Vector3(0, 0, -8 / height);
        var startSpeed = 0f;
        var drift = 0f;
        var heightError = 0f;
        track.Run(6, () =>
        {
            // Measured after the first step, which still adapts the spin to the height at which the ball touches the bars.
            if (startSpeed == 0) startSpeed = ball.Velocity.x;
            drift = MathF.Max(drift, MathF.Abs(ball.Position.z - middle));
            heightError = MathF.Max(heightError, MathF.Abs(ball.Position.y - height));
        });

        var limits = new Limits();
        limits.AtMost(MathF.Abs(ball.Velocity.x - startSpeed) / startSpeed * 100, 0.5, "at 8 for 48 units: speed changed by %");
        limits.AtMost(drift, 0.05, "drift aside");
        limits.AtMost(heightError, 0.002, "height off by");
        limits.Check();
    }
}
