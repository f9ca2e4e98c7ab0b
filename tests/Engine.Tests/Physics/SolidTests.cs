/*
 * Tests that balls neither pass through solids nor stay inside them. Some tests fire or kick balls
 * at random, with fixed seeds so that failures repeat, and then look for a ball on the wrong side
 * or measure how deep it overlaps. Others start a ball inside a solid, or put it near triangles
 * and boxes with extreme shapes, and check where it comes to rest.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Balls don't get through solids, and get out again if they are inside one.</summary>
public class SolidTests
{
    /// <summary>
    /// Each ground has its top at 0, which is why a centre below 0 counts as passed. The grids are
    /// a single layer of triangles without any thickness.
    /// </summary>
    private static readonly Dictionary<string, Action<Track>> thinGrounds = new()
    {
        ["triangles of 1"] = track => track.Mesh(TestMeshes.Grid(-20, 20, -20, 20, 1)),
        ["triangles of 0.25"] = track => track.Mesh(TestMeshes.Grid(-10, 10, -10, 10, 0.25f)),
        ["boxes 0.05 thick"] = track =>
        {
            for (var x = -12; x < 12; x++)
                for (var z = -12; z < 12; z++) track.Box(new Vector3(x + 0.5f, -0.025f, z + 0.5f), new Vector3(1, 0.05f, 1));
        },
    };

    public static TheoryData<string> ThinGrounds => [.. thinGrounds.Keys];

    [Theory, MemberData(nameof(ThinGrounds))]
    public void No_shot_at_20_to_100_passes_thin_ground(string name)
    {
        using var track = new Track();
        thinGrounds[name](track);
        var random = new Random(7);
        var passed = 0;
        for (var shot = 0; shot < 300; shot++)
        {
            var target = new Vector3(random.NextSingle() * 8 - 4, 0, random.NextSingle() * 8 - 4);
            // Before it is normalized, y lies between -0.3 and -1.3, so each shot goes downwards.
            var direction = new Vector3(random.NextSingle() * 2 - 1, -0.3f - random.NextSingle(), random.NextSingle() * 2 - 1).Normalized;
            // The ball starts 2 to 4 units back along its path. Raising it by the radius makes its
            // lowest point, and not its centre, head for the target.
            var ball = track.Ball(target - direction * (2 + random.NextSingle() * 2) + new Vector3(0, Track.Radius, 0));
            // Speeds climb evenly from 20 to 99.7. At the slowest, 0.2 s is still enough for the
            // longest way of 4, and at the fastest a ball moves 2 units in a step of 0.02 s, 40
            // times the thickness of the boxes.
            ball.Velocity = direction * (20 + 80f * shot / 300);
            track.Run(0.2f);
            if (ball.Position.y < 0) passed++;
            // All shots share one track, so a ball left behind could get in the way of the next.
            EngineObject.DestroyNow(ball.SceneObject);
        }

        Assert.Equal(0, passed);
    }

    /// <summary>Balls thrown about between thin hills and blocks find every gap there is.</summary>
    [Fact]
    public void Balls_thrown_about_stay_between_hills_and_walls()
    {
        using var track = new Track();
        // Shapes the mesh and also serves as the lower bound in the check at the end.
        static float Hills(float x, float z) => MathF.Sin(x * 0.9f) * MathF.Cos(z * 0.7f) * 1.2f;
        track.Mesh(TestMeshes.Grid(-12, 12, -12, 12, 0.5f, Hills));
        foreach (var side in new[] { -1, 1 })
        {
            track.Box(new Vector3(side * 12, 20, 0), new Vector3(0.5f, 50, 26));
            track.Box(new Vector3(0, 20, side * 12), new Vector3(26, 50, 0.5f));
        }

        track.Box(new Vector3(0, 30, 0), new Vector3(26, 0.5f, 26));
        var random = new Random(11);
        // Eight columns from x = -7 to 7 and five rows from z = -6 to 6, all at height 3, above
        // the highest hill of 1.2.
        var balls = Enumerable.Range(0, 40)
            .Select(i => track.RollingBall(new Vector3(i % 8 * 2 - 7, 3, i / 8 * 3 - 6), Vector3.Zero)).ToList();
        var step = 0;
        track.Run(15, () =>
        {
            // Every 25th step, or twice a second, each ball gets a kick of 10 to 80 in a random
            // direction.
            if (++step % 25 != 0) return;
            foreach (var ball in balls)
            {
                var direction = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f);
                ball.AddForce(direction.Normalized * (10 + random.NextSingle() * 70), ForceMode.VelocityChange);
            }
        });
        Assert.DoesNotContain(balls, ball =>
        {
            var (x, y, z) = ball.Position;
            var isBehindWall = MathF.Abs(x) > 12 || MathF.Abs(z) > 12 || y > 30;
            return isBehindWall || y < Hills(x, z);
        });
    }

    /// <summary>The physics ignores hidden edges between blocks. That must not let a ball cut through a real edge.</summary>
    [Fact]
    public void Among_blocks_of_random_heights_balls_hardly_overlap_any()
    {
        using var track = new Track();
        var random = new Random(4);
        var heights = new float[16, 16];
        for (var x = 0; x < 16; x++)
        {
            for (var z = 0; z < 16; z++)
            {
                var isRim = x is 0 or 15 || z is 0 or 15;
                heights[x, z] = isRim ? 12 : random.Next(4) * 0.5f;
                // Every block reaches from -2 up to its height. For 1.5 the centre is at -0.25 and
                // the size is 3.5, which gives -2 to 1.5. Depth relies on the same bounds.
                track.Box(new Vector3(x + 0.5f, heights[x, z] / 2 - 1, z + 0.5f), new Vector3(1, heights[x, z] + 2, 1));
            }
        }

        // How deep a ball is in any block.
        float Depth(Vector3 center)
        {
            var deepest = 0f;
            // Looks at the block under the centre and its direct neighbours, cut off at the edge
            // of the field.
            for (var x = Math.Max(0, (int)center.x - 1); x <= Math.Min(15, (int)center.x + 1); x++)
            {
                for (var z = Math.Max(0, (int)center.z - 1); z <= Math.Min(15, (int)center.z + 1); z++)
                {
                    var (min, max) = (new Vector3(x, -2, z), new Vector3(x + 1, heights[x, z], z + 1));
                    // Clamping the centre to the block gives the block's nearest point. The
                    // overlap is the part of the radius that reaches past it: 0 or less means no
                    // contact, and a centre inside the block gives the whole radius.
                    var nearest = Vector3.Min(Vector3.Max(center, min), max);
                    deepest = MathF.Max(deepest, Track.Radius - Vector3.Distance(center, nearest));
                }
            }

            return deepest;
        }

        var balls = Enumerable.Range(0, 12)
            .Select(i => track.RollingBall(new Vector3(i % 4 * 3 + 3, 4, i / 4 * 4 + 3), Vector3.Zero)).ToList();
        var depths = new List<float>();
        var step = 0;
        track.Run(40, () =>
        {
            // Recorded for each ball before any kick, so the list holds all balls at all steps,
            // and sorting it later puts the deepest overlap last.
            foreach (var ball in balls) depths.Add(Depth(ball.Position));
            if (++step % 50 != 0) return; // a kick each second
            // The upward part is never negative, so kicks go sideways by up to 15 on each axis and
            // up by at most 12.
            foreach (var ball in balls)
                ball.AddForce(new Vector3(random.NextSingle() - 0.5f, random.NextSingle() * 0.4f, random.NextSingle() - 0.5f) * 30,
                    ForceMode.VelocityChange);
        });
        depths.Sort();

        var limits = new Limits();
        limits.AtMost(depths[^1], 0.02, "deepest overlap at any time");
        // The value that 99 % of the sorted list doesn't exceed. The limit is ten times stricter
        // than for the single worst moment.
        limits.AtMost(depths[(int)(depths.Count * 0.99)], 0.002, "overlap in 99 % of all steps");
        limits.Check();
    }

    [Fact]
    public void A_ball_inside_the_ground_is_pushed_out_gently()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-3, 3, -3, 3);
        var ball = track.Ball(new Vector3(0.97f, -0.2f, 0.5f));
        // Counts the steps until the ball is out. If it never gets out, the loop ends with 201, or
        // 4.02 s, which fails the limit of 0.3 s.
        var steps = 0;
        while (ball.Position.y < Track.Radius - 0.01f && steps++ < 200) track.Step();
        limits.AtMost(steps * 0.02, 0.3, "centre 0.2 inside a row of blocks, 0.03 from a seam: seconds until it lies on top");
        var speed = track.MaxDuring(1, () => ball.Velocity.Length);
        limits.AtMost(speed, 0.1, "the same: speed after that");

        using var single = new Track();
        single.Box(Vector3.Zero, new Vector3(4, 4, 4));
        // Without gravity only the push out of the box moves the ball. The side at x = -2 is 0.3
        // away and by far the nearest, so the ball must end up beside it.
        var ballInBox = single.Ball(new Vector3(-1.7f, 0.3f, 0.2f), hasGravity: false);
        single.Run(0.5f);
        var besideBox = -2 - Track.Radius;
        limits.AtMost(MathF.Abs(ballInBox.Position.x - besideBox), 0.002,
            "centre 0.3 behind the side of a big block: comes out at this side, off by");
        limits.Check();
    }

    /// <summary>Where a pipe closes or folds, rounding leaves triangles with two corners at practically the same point.</summary>
    [Fact]
    public void Triangles_without_width_do_not_disturb_a_ball()
    {
        using var track = new Track();
        // The first two triangles form a flat square. The other two lie in it and join the same
        // three corners in opposite order, and two of these corners are only about 0.00000002
        // apart, so no usable normal can be expected from them.
        track.Mesh(new Mesh
        {
            Vertices = [new(-2, 0, -2), new(-2, 0, 2), new(2, 0, 2), new(2, 0, -2), new(0.0147413965f, 0, 0.147f), new(0.3f, 0, 0.9f),
                new(0.014741378f, 0, 0.147f)],
            Triangles = [0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 5],
        });
        var ball = track.Ball(new Vector3(0.3f, 1, -0.3f));
        track.Run(1);
        Assert.Equal(Track.Radius, ball.Position.y, 0.001f);
    }

    [Fact]
    public void Objects_of_absurd_size_disturb_neither_the_game_nor_a_ball()
    {
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        // Half of the height of 1e21 reaches up from -5e20, which puts the top at 0, level with
        // the small box that the ball lies on.
        track.Box(new Vector3(0, -5e20f, 0), new Vector3(1e30f, 1e21f, 1e30f));

        // Of a convex mesh, the hull is used. The ray at the end has to meet it.
        var sheet = track.Mesh(TestMeshes.Grid(-1, 1, -1, 1, 1), new Vector3(0, -50, 0));
        sheet.Convex = true;
        // Stretches the sheet from 1 to 20000 on each side, so that the ray at 9000 falls within
        // it.
        sheet.Transform.LocalScale = new Vector3(20000, 1, 20000);
        var ball = track.Ball(new Vector3(0, Track.Radius, 0));
        track.Run(0.5f);

        Assert.Equal(Track.Radius, ball.Position.y, 0.001f);
        Assert.True(Casts.Ray(new Vector3(9000, 0, 9000), Vector3.Down, out _));
    }
}
