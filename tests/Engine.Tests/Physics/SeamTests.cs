/*
 * Tests that a ball rolls over joints between boxes and triangles as if the ground were one piece.
 * Most tests go through Roll, which builds the ground in a new Track, sends a ball across it and
 * holds the worst change of speed, height and direction against limits. The grounds table names
 * the layouts for the theory. The remaining tests set up their own scene, because they need other
 * gravity, a slope or a step in the ground.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>A marble must not feel where one solid ends and the next begins.</summary>
public class SeamTests
{
    /// <summary>
    /// At 0.5 a ball covers 5 units in the 10 seconds that Roll allows, and at 2 it covers 20. At 8
    /// and 20 it gets the full 60.
    /// </summary>
    private static readonly float[] speeds = [0.5f, 2, 8, 20];

    /// <summary>
    /// Degrees is the direction of travel, from x towards z, and Z is where the ball starts. Blocks
    /// meet at whole numbers, so 0.3 keeps the ball beside the seam at z = 0, and 0 sends it right
    /// along it. Each ground must be long enough for 60 units: at 30 degrees that is 52 in x and 30
    /// in z, within 56 and 34.
    /// </summary>
    private static readonly Dictionary<string, (float Degrees, float Z, Action<Track> Build)> grounds = new()
    {
        ["blocks"] = (0, 0.3f, track => track.Blocks(-2, 64, -2, 2)),
        ["triangles of 1"] = (0, 0.3f, track => track.Mesh(TestMeshes.Grid(-2, 64, -3, 3, 1))),
        ["triangles of 0.25"] = (0, 0.3f, track => track.Mesh(TestMeshes.Grid(-2, 64, -3, 3, 0.25f))),
        ["blocks and mesh in turn"] = (0, 0.3f, Alternating),
        ["along a seam of blocks"] = (0, 0, track => track.Blocks(-2, 64, -2, 2)),
        ["along a seam of triangles"] = (0, 0, track => track.Mesh(TestMeshes.Grid(-2, 64, -3, 3, 1))),
        ["blocks at 30 degrees"] = (30, 0.3f, track => track.Blocks(-2, 56, -2, 34)),
        ["triangles at 45 degrees"] = (45, 0.3f, track => track.Mesh(TestMeshes.Grid(-2, 46, -2, 46, 0.25f))),
    };

    /// <summary>
    /// Hands over the names alone, and the test looks up the rest, so a failed case is shown by its
    /// key.
    /// </summary>
    public static TheoryData<string> Grounds => [.. grounds.Keys];

    [Theory, MemberData(nameof(Grounds))]
    public void Rolling_over_adjoining_ground_keeps_speed_height_and_direction(string name)
    {
        var (degrees, z, build) = grounds[name];
        var limits = new Limits();
        // Sine and cosine form a vector of length 1, so multiplying it by the speed gives exactly
        // that speed in every direction.
        var (sine, cosine) = MathF.SinCos(degrees * MathF.PI / 180);
        foreach (var speed in speeds) Roll(limits, build, new Vector3(0.2f, 0, z), new Vector3(cosine, 0, sine) * speed);
        limits.Check();
    }

    [Fact]
    public void Blocks_far_from_the_origin_are_as_smooth_as_near_ones()
    {
        // Floats near 900 are about 0.00006 apart, far coarser than near 0, yet the limits of Roll
        // stay the same.
        var origin = new Vector3(900, 300, -700);
        var limits = new Limits();
        foreach (var speed in speeds) Roll(limits, Build, origin + new Vector3(0.2f, 0, 0), new Vector3(speed, 0, 0));
        limits.Check();

        void Build(Track track)
        {
            for (var x = -2; x < 64; x++) track.Box(origin + new Vector3(x + 0.5f, -0.5f, 0), new Vector3(1, 1, 6));
        }
    }

    [Fact]
    public void Height_differences_of_a_millimetre_do_not_slow_a_ball()
    {
        var limits = new Limits();
        // Real edges may cost a little, so the limits are wider here: 2 % of the speed, and 0.01
        // in height for steps of 0.001.
        foreach (var speed in new[] { 2f, 8, 20 })
            Roll(limits, track => track.Blocks(-2, 64, -2, 2, (x, _) => x % 2 == 0 ? 0 : 0.001f), new Vector3(0.2f, 0, 0.3f),
                new Vector3(speed, 0, 0), maxPercent: 2, maxHeight: 0.01f);
        limits.Check();
    }

    /// <summary>Level authors lay round floors a centimetre below the lanes that they touch, so that the two don't flicker.</summary>
    [Fact]
    public void A_step_of_a_centimetre_does_not_stop_a_ball()
    {
        using var track = new Track();
        // The ball meets the step at x = 5 halfway through its second. The height range spans both
        // levels, 0 and 0.01, with a small margin on either side.
        track.Blocks(-2, 30, -2, 2, (x, _) => x < 5 ? 0 : 0.01f);
        var ball = track.RollingBall(new Vector3(0, 0, 0.3f), new Vector3(10, 0, 0));
        track.Run(1, () => Assert.InRange(ball.Position.y, Track.Radius - 0.001f, Track.Radius + 0.012f));
        Assert.InRange(ball.Velocity.x, 9.9f, 10.1f);
    }

    /// <summary>In a gravity zone a wall is the floor.</summary>
    [Fact]
    public void With_sideways_gravity_a_wall_is_as_smooth_as_a_floor()
    {
        using var track = new Track();
        for (var y = -2; y < 60; y++) track.Box(new Vector3(0.5f, y + 0.5f, 0), new Vector3(1, 1, 4));
        var ball = track.Ball(new Vector3(-Track.Radius, 0.2f, 0));
        Track.SetGravity(ball, new Vector3(50, 0, 0));
        ball.Velocity = new Vector3(0, 8, 0);
        // The spin of pure rolling: at the point that touches the wall it gives -8, which cancels
        // the 8 of the movement. Any other spin would make the ball slip and change its speed
        // without a seam.
        ball.AngularVelocity = new Vector3(0, 0, -8 / Track.Radius);
        var heightError = track.MaxDuring(6, () => MathF.Abs(ball.Position.x + Track.Radius));

        var limits = new Limits();
        limits.AtMost(MathF.Abs(ball.Velocity.y - 8) / 8 * 100, 0.5, "speed changed by %");
        limits.AtMost(heightError, 0.001, "height over the wall off by");
        limits.Check();
    }

    /// <summary>On tilted solids, every normal has rounding errors.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void A_ball_rolls_down_a_rotated_slope_as_fast_as_it_should(bool isMesh)
    {
        // The same angle in radians and in degrees.
        const float slope = 0.2f, slopeInDegrees = 11.459156f;
        using var track = new Track();
        // The right-hand turn applies first: it tilts the ground down towards +x, and then the
        // whole slope is turned about the vertical, so that its normal lies along no axis.
        var tilt = Quaternion.AngleAxis(28.6f, Vector3.Up) * Quaternion.AngleAxis(-slopeInDegrees, Vector3.Forward);
        if (isMesh) track.Mesh(TestMeshes.Grid(-2, 60, -3, 3, 0.5f), default, tilt);
        else for (var x = -2; x < 60; x++) track.Box(tilt * new Vector3(x + 0.5f, -0.5f, 0), new Vector3(1, 1, 6), tilt);

        var ball = track.Ball(tilt * new Vector3(0.2f, Track.Radius, 0.3f));
        // Turning the position back by the tilt makes the slope level again, so y is the height
        // over it.
        var heightError = track.MaxDuring(3.5f, () => MathF.Abs((tilt.Inverse * ball.Position).y - Track.Radius));
        const float seconds = 3.5f, gravity = 50;

        // A part of what a rolling ball gains goes into its spin, so it speeds up by 5 / 7 of what a sliding one would.
        var ideal = gravity * MathF.Sin(slope) * 5 / 7 * seconds;

        var limits = new Limits();
        limits.AtMost(MathF.Abs(ball.Velocity.Length - ideal) / ideal * 100, 0.5, "speed off the ideal by %");
        limits.AtMost(heightError, 0.001, "height over the slope off by");
        limits.Check();
    }

    /// <summary>
    /// Boxes lie at even x and pieces of mesh at odd x, all with their top at 0, so each seam joins
    /// the two kinds.
    /// </summary>
    private static void Alternating(Track track)
    {
        for (var x = -2; x < 64; x++)
        {
            if (x % 2 == 0) track.Box(new Vector3(x + 0.5f, -0.5f, 0), new Vector3(1, 1, 6));
            else track.Mesh(TestMeshes.Grid(x, x + 1, -3, 3, 0.5f));
        }
    }

    /// <summary>
    /// Needs a level velocity that isn't zero, because it divides by the speed and takes height
    /// along y.
    /// </summary>
    private static void Roll(
        Limits limits, Action<Track> build, Vector3 groundPoint, Vector3 velocity, float maxPercent = 0.5f, float maxHeight = 0.001f)
    {
        using var track = new Track();
        build(track);
        var ball = track.RollingBall(groundPoint, velocity);
        var speed = velocity.Length;
        var ahead = velocity / speed;
        // A level vector of length 1 at right angles to the path: for a ball along x it is z.
        var sideways = Vector3.Cross(ahead, Vector3.Up);
        var speedChange = 0f;
        var heightError = 0f;
        var drift = 0f;
        var start = ball.Position;

        // Slow balls don't reach 60 units within 10 seconds. They needn't, because a seam has its effect at once.
        for (var time = 0f; Vector3.Dot(ball.Position - start, ahead) < 60 && time < 10; time += 0.02f)
        {
            track.Step();
            // The worst step counts and not the last one, so a bump that the ball recovers from is
            // found too.
            speedChange = MathF.Max(speedChange, MathF.Abs(ball.Velocity.Length - speed));
            heightError = MathF.Max(heightError, MathF.Abs(ball.Position.y - start.y));
            drift = MathF.Max(drift, MathF.Abs(Vector3.Dot(ball.Position - start, sideways)));
        }

        limits.AtMost(speedChange / speed * 100, maxPercent, $"at {speed}: speed changed by %");
        limits.AtMost(heightError, maxHeight, $"at {speed}: height off by");
        limits.AtMost(drift, 0.05, $"at {speed}: drift aside");
    }
}
