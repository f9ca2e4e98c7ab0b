/*
 * Drops, steers and strikes a ball in a small physics run and checks which hits it hears, which
 * make it dizzy and which break it. The constructor subscribes to the ball's contacts, so the
 * tests can read from one list the power of the hits so far. Some tests let the host step until a
 * hit happens, others call CheckImpact or ShatterBall directly to set the strength themselves.
 * xUnit makes a new instance for each case, so a case starts with a fresh run and an empty list.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class HitTests : IDisposable
{
    private readonly BallRun run = new();
    private readonly List<float> heard = [];
    private readonly BreakableBall ball;
    private readonly GameEntity entity;

    public HitTests()
    {
        ball = run.Ball.GetComponent<BreakableBall>()!;
        entity = run.Ball.GetComponent<GameEntity>()!;
        ball.OnContact += (_, power) => heard.Add(power);
    }

    public void Dispose() => run.Dispose();

    /// <summary>
    /// From the lowest fall to the highest: silent, heard, heard and stunning, fatal. The fatal hit
    /// is expected neither to be heard nor to make the ball dizzy.
    /// </summary>
    [Theory]
    [InlineData(0.1f, false, false, true)]
    [InlineData(0.5f, true, false, true)]
    [InlineData(1.5f, true, true, true)]
    [InlineData(3f, false, false, false)]
    public void The_height_of_a_fall_decides_what_happens_to_the_ball(float height, bool isHeard, bool stuns, bool survives)
    {
        run.Body.Position += Vector3.Up * height;
        var stunned = false;
        for (var step = 0; step < 40; step++)
        {
            run.Host.Step();
            // Sampled after each step, because an effect that ends before the last step must still
            // count.
            stunned |= entity.HasEffect("dizzy");
        }

        Assert.Equal((isHeard, stuns, survives), (heard.Count > 0, stunned, entity.Alive));
        Assert.Equal(survives, run.Ball.SceneObject.Active);
    }

    [Fact]
    public void A_broken_ball_returns_without_its_stains()
    {
        entity.ApplyEffect("slime");
        run.Host.Step(0.1f);
        Assert.Single(StainsOnBall());
        ball.ShatterBall(Vector3.Up);
        run.Host.Step(0.5f);
        entity.Revive();
        // This step gives an effect that outlived the break the chance to put its stain back.
        run.Host.Step(0.1f);
        Assert.Empty(StainsOnBall());

        IEnumerable<MeshRenderer> StainsOnBall() => ball.GetComponentsInChildren<MeshRenderer>().Where(part => part.Name == "Stain");
    }

    [Fact]
    public void A_ball_on_a_bouncy_floor_does_not_rise_higher_than_it_fell()
    {
        // The floor's top is at 1, so a resting ball has its centre at 1 plus its radius.
        BallRun.AddFloor(new Vector3(0, 0.5f, 0), new Vector3(4, 1, 4)).Surface = new Surface { Bounce = 0.5f };
        const float fall = 1.5f;
        var heightOnFloor = 1 + BallRun.Radius;
        run.Body.Position = new Vector3(0, heightOnFloor + fall, 0);
        var hasLanded = false;
        var highest = 0f;
        for (var step = 0; step < 100; step++)
        {
            run.Host.Step();
            // Until the first upward movement nothing is recorded, or the starting height of 1.5
            // would count as the highest point.
            hasLanded |= run.Body.Velocity.y > 0;
            // The expected rebound is 0.64 * 1.5 = 0.96, within the range from 0.8 to 1.5.
            if (hasLanded) highest = MathF.Max(highest, run.Body.Position.y - heightOnFloor);
        }

        // Any hard hit throws the ball back with 0.8 of its speed, so to 0.8 * 0.8 of the height.
        Assert.InRange(highest, 0.8f, fall);
    }

    /// <param name="power">Of the hit's sound; negative if there is none.</param>
    [Theory]
    [InlineData(0, 3.9f, 0, true, -1)]
    [InlineData(0, 7, 0, true, 0.5f)]
    [InlineData(0, 12, 0, true, 1)]
    [InlineData(0, 13, 0, false, 1.5f)]
    [InlineData(0, -20, 0, true, 8 / 3f)]
    [InlineData(9, 0, 0, true, 5 / 6f)]
    public void Hits_are_judged_by_strength_and_direction(float x, float y, float z, bool canBeDizzy, float power)
    {
        // Most powers follow (strength - 4) / 6: 7 gives 0.5, 9 sideways gives 5/6 and 13 gives
        // 1.5. With 12, a ball that can be dizzy reports 1 instead of 4/3. Downwards even 20 is
        // survived, although 20 upwards is fatal in the test of the zones.
        ball.CanBeDizzy = canBeDizzy;
        ball.CheckImpact(new Vector3(x, y, z));
        Assert.Equal(power < 0 ? [] : [power], heard.Select(value => MathF.Round(value, 5)), (a, b) => MathF.Abs(a - b) < 0.001f);
        Assert.True(entity.Alive);
    }

    [Fact]
    public void The_strongest_invincible_zone_around_a_ball_protects_it()
    {
        // ToArray creates the zones once, so the ones the ball leaves are the same objects it
        // entered.
        var zones = new[] { 30f, 50 }.Select(force =>
        {
            var zone = new SceneObject("Zone").AddComponent<InvincibleZone>();
            zone.MaxForce = force;
            return zone;
        }).ToArray();
        foreach (var zone in zones) ball.VisitZone(zone);
        // 45 lies between the two limits, so only the zone with 50 can absorb it. After that zone
        // is left, the one with 30 still covers a hit of 20.
        ball.CheckImpact(new Vector3(0, 45, 0));
        ball.LeaveZone(zones[1]);
        ball.CheckImpact(new Vector3(0, 20, 0));
        Assert.True(entity.Alive);
        // Without a zone the same hit of 20 is fatal, which shows that the zones made the
        // difference before.
        ball.LeaveZone(zones[0]);
        ball.CheckImpact(new Vector3(0, 20, 0));
        Assert.False(entity.Alive);
    }

    [Fact]
    public void A_broken_ball_is_revived_whole_and_at_rest()
    {
        // The ball gets up to speed before it breaks, so the zero velocity after its revival
        // proves a reset. No step lies between Revive and that check.
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(1);
        ball.ShatterBall(new Vector3(0, 20, 0));
        run.Host.Step(0.5f);
        entity.Revive();
        Assert.Equal((true, Vector3.Zero, Quaternion.Identity), (run.Ball.SceneObject.Active, run.Body.Velocity, run.Body.Rotation));
        run.Host.Step(1);
        Assert.InRange(run.Body.Velocity.z, 8, 12); // It still steers forward.
    }

    [Fact]
    public void The_shards_of_a_flattened_ball_keep_their_scale_while_they_tumble()
    {
        // An uneven scale is needed here: a rotating child that inherits it gets distorted, while
        // an even one would hide the mistake.
        var flat = new Vector3(4, 0.5f, 4);
        var look = new SceneObject("Look").AddComponent<MeshRenderer>();
        look.Transform.LocalScale = flat;
        var shards = TemplateRegistry.Create("Entities/Actor/Parts/Shards").GetComponent<Shatter>()!;
        shards.ShatterBall(Vector3.Up, look, Vector3.Zero, Vector3.One);
        run.Host.Step(0.5f);

        Assert.All(shards.GetComponentsInChildren<Rigidbody>(), shard => Assert.True(shard.Transform.LossyScale == flat));
    }

    /// <summary>The hammer's volume is two units wide and rotated by 45 degrees, so a box reaches farther than a sphere.</summary>
    [Theory]
    [InlineData(true, 1.6f, false)]
    [InlineData(false, 1.6f, true)]
    [InlineData(true, 1.2f, true)]
    public void A_blow_breaks_the_balls_within_its_reach(bool round, float distance, bool breaks)
    {
        var hammer = new SceneObject("Hammer").AddComponent<BreakBallOnContact>();
        hammer.Transform.Rotation = Quaternion.Euler(0, 45, 0);
        hammer.Transform.LocalScale = new Vector3(2, 2, 2);
        var reach = new SceneObject("Reach", hammer.Transform);
        hammer.trigger = round ? reach.AddComponent<SphereCollider>() : reach.AddComponent<BoxCollider>();
        hammer.trigger.IsTrigger = true;
        // Along x the sphere ends at 1 and the box's corner at about 1.41. At 1.6 the ball's
        // radius must bridge 0.6 to the sphere, which is too far, but only 0.19 to the box.
        run.Body.Position = new Vector3(distance, BallRun.Radius, 0);
        run.Host.Step(0.04f);

        var broken = hammer.Trigger();
        Assert.True(entity.Alive); // Balls break only while the result is read.
        // The comparison enumerates the result and thereby breaks the ball, so the check of Alive
        // has to come after it.
        Assert.Equal(breaks ? [ball] : [], broken);
        Assert.Equal(!breaks, entity.Alive);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.001f)]
    public void Rolling_over_the_edges_between_blocks_does_not_count_as_a_hit(float step)
    {
        for (var z = 0; z < 60; z++)
        {
            for (var x = -1; x < 1; x++)
            {
                // Compared with 0 and not with 1, because the remainder is -1 for x = -1 and z =
                // 0.
                var isHigher = (x + z) % 2 != 0;
                BallRun.AddFloor(new Vector3(x + 0.5f, 0.5f + (isHigher ? step : 0), z + 0.5f), Vector3.One);
            }
        }

        // Starts level with the higher blocks and 0.1 beside the seam at x = 0, so it rolls along
        // that edge while it crosses the others.
        run.Body.Position = new Vector3(0.1f, 1 + step + BallRun.Radius, 0.5f);
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step(4);
        Assert.InRange(run.Body.Position.z, 35, 60);
        Assert.Empty(heard);
    }

    [Theory]
    [InlineData(TeamType.Team1, 5, 7)]
    [InlineData(TeamType.Team2, 8, 11)]
    public void Balls_of_another_team_are_knocked_away_harder(TeamType team, float minSpeed, float maxSpeed)
    {
        var other = BallRun.AddBall(new Vector3(0, BallRun.Radius, 10));
        entity.Team = TeamType.Team1;
        other.GetComponent<GameEntity>()!.Team = team;
        run.Ball.Direction = Vector3.Forward;
        run.Host.StepUntil(() => run.Body.Position.z > 9, 4);
        // Steering ends so that the speed comes from the knock and not from further pushing.
        run.Ball.Direction = Vector3.Zero;
        run.Host.Step(0.1f);
        Assert.InRange(other.GetComponent<Rigidbody>()!.Velocity.z, minSpeed, maxSpeed);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_long_fall_is_fatal_only_without_ground_below(bool ground)
    {
        // At x = 1500 there is no floor. Above the floor the ball must still be falling when the
        // time is up, since landing from only 3 units would break it.
        run.Body.Position = new Vector3(ground ? 0 : 1500, 100, 0);
        run.Host.Step(1.3f);
        Assert.Equal((ground, ground ? 0 : 1), (entity.Alive, entity.Deahts));
    }
}
