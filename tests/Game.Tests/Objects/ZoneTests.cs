using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Templates;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class ZoneTests : IDisposable
{
    private readonly TestLevel level = new();

    public void Dispose() => level.Dispose();

    private void Build(params string[] blocks)
    {
        level.WithBlocks([.. blocks.Select((block, i) => $$""" "Name": "{{i}}", "GUID": "0000000{{i}}", {{block}} """)]);
        level.Build();
        Assert.Empty(level.Messages);
    }

    private static string Block(string id, string attributes)
    {
        var pairs = attributes.Split(' ').Select(part => part.Split('=')).Select(pair => $"\"{pair[0]}\": \"{pair[1]}\"");
        return $$""" "ID": "{{id}}", "Attributes": { {{string.Join(", ", pairs)}} } """;
    }

    /// <summary>Weightless, so that only zones move it.</summary>
    private static Rigidbody MakeBall(Vector3 position, float pull = 0)
    {
        var ball = TemplateRegistry.Create(BallTemplates.Ball);
        ball.Transform.Position = position;
        ball.GetComponent<ConstantForce>()!.Force = Vector3.Down * pull;
        return ball.GetComponent<Rigidbody>()!;
    }

    [Theory]
    [InlineData("ForceZone", "transform_0_rotation=0,90,0 transform_0_scale=4,4,4 forcezone_0_force=1,0,0", 0, 1, 0, 0, 0, -1)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=2", 5, 0, 0, 30, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=1", 2, 1.2f, 0, 0, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=1 fan_0_zoneshape=Square", 2, 1.2f, 0, 30, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefalloff=Linear transform_0_rotation=0,0,90", 0, 5, 0, 0, 15, 0)]
    [InlineData("SpeedStrip", "transform_0_scale=4,1,4 speedupzone_0_speed=2", 2, 0.5f, -3, 0, 0, 24)]
    public void Balls_are_pushed(string id, string attributes, float x, float y, float z, float pushX, float pushY, float pushZ)
    {
        Build(Block(id, attributes));
        var ball = MakeBall(new Vector3(x, y, z));
        level.Host.Step(0.04f);
        var before = ball.Velocity;
        level.Host.Step();

        var push = (ball.Velocity - before) / 0.02f;
        Assert.True((push - new Vector3(pushX, pushY, pushZ)).Length < 0.2f, push.ToString());
    }

    /// <summary>Coplanar surfaces flicker, and zones often end at a floor or a wall.</summary>
    [Fact]
    public void Marks_lie_off_the_ends_of_their_zone_and_off_each_other()
    {
        Build(
            Block("GravityZone", "transform_0_scale=4,4,4"),
            Block("FrictionZone", "transform_0_scale=4,4,4"),
            Block("SpeedStrip", "transform_0_scale=4,1,4"),
            Block("Checkpoint", "transform_0_scale=4,4,4"));
        level.Host.Step();
        Bounds[] Marks(int zone, string name) => [.. level.Find($"0000000{zone}").GetComponentsInChildren<MeshRenderer>()
            .Where(mark => mark.Name == name).Select(mark => mark.Bounds)];

        var light = Bounds.Around([.. Marks(0, "Light").SelectMany(wall => new[] { wall.Min, wall.Max })]);
        Assert.InRange(MathF.Max(light.extents.x, light.extents.z), 1.9f, 1.99f);
        var strip = level.Find("00000002").GetComponent<MeshRenderer>()!.Bounds;
        Bounds[] upwards = [default, Marks(1, "Plate")[0], Marks(1, "Border")[0], strip, Marks(3, "Line")[0]];
        Assert.All(upwards.Zip(upwards.Skip(1)), pair => Assert.InRange(pair.Second.center.y - pair.First.center.y, 0.002f, 0.1f));
    }

    [Fact]
    public void Wind_fills_its_zone_also_at_a_slant()
    {
        Build(Block("ForceZone", "transform_0_scale=4,4,4 forcezone_0_force=20,0,20"));
        var wind = level.Find("00000000").GetComponentInChildren<ParticleSystem>()!;
        wind.Emit(200);
        var streaks = wind.Particles.ToArray();
        Assert.InRange(streaks.Max(streak => streak.Position.x - streak.Position.z), 2, 4);
        Assert.All(streaks, streak => Assert.True(streak.Velocity.Normalized == new Vector3(1, 0, 1).Normalized));
    }

    /// <summary>The particles fly from where the fan begins to push a ball to where it lets go of the ball.</summary>
    [Theory]
    [InlineData("transform_0_scale=2,1,1", 0, 12)]
    [InlineData("transform_0_scale=2,1,1 fan_0_force=-80", 12, 0)]
    [InlineData("transform_0_scale=-2,1,1", -12, 0)]
    public void The_wind_of_a_fan_flies_through_its_stream(string attributes, float from, float to)
    {
        Build(Block("Fan", attributes));
        level.Host.Step();
        var wind = level.Find("00000000").GetComponentInChildren<ParticleSystem>()!;
        wind.Emit(1);
        var streak = wind.Particles[^1];
        Assert.Equal(from, streak.Position.x, 0.01f);
        Assert.Equal(to, streak.Position.x + MathF.Sign(streak.Velocity.x) * wind.Speed * wind.Lifetime, 0.01f);
    }

    [Fact]
    public void Grip_changes_inside_and_comes_back_outside()
    {
        Build(Block("FrictionZone", "transform_0_scale=4,4,4 frictionzone_0_friction=0.2"));
        var ball = MakeBall(Vector3.Up);
        var surface = ball.GetComponent<Collider>()!.Surface;

        level.Host.Step(0.1f);
        Assert.Equal((0.2f, 0.2f), (surface.StaticFriction, surface.DynamicFriction));
        ball.Transform.Position = new Vector3(10, 0, 0);
        level.Host.Step(0.1f);
        Assert.Equal((1e7f, 1e7f), (surface.StaticFriction, surface.DynamicFriction));
    }

    [Fact]
    public void Zones_that_are_hidden_let_go_of_the_ball_inside_and_take_it_again_when_they_come_back()
    {
        const string room = "transform_0_position=0,-2,0 transform_0_scale=4,4,4";
        Build(
            Block("FrictionZone", room),
            Block("InvincibleZone", room),
            Block("HintZone", room),
            Block("GravityZone", "transform_0_position=2,0,0 transform_0_scale=4,4,4 transform_0_rotation=0,0,90"),
            Block("GravityZone", room));
        var ball = MakeBall(Vector3.Zero);
        level.Host.Step(0.1f);

        Show(false);
        Assert.Equal((Surface.FullGrip, null, 0, true), State());
        Show(true);
        Assert.Equal((0.2f, 1000, 1, false), State());

        void Show(bool on)
        {
            for (var i = 0; i < 4; i++) level.Find($"0000000{i}").Active = on;
            level.Host.Step(2.5f);
        }

        (float Grip, float? Limit, int Hints, bool FallsDown) State() => (
            ball.GetComponent<Collider>()!.Surface.StaticFriction,
            ball.GetComponent<BreakableBall>()!.ForceOverride,
            SceneManager.FindAll<WorldMessage>().Count,
            ball.GetComponent<Gravity>()!.Direction == Vector3.Down);
    }

    [Fact]
    public void Down_is_between_the_gravity_zones_and_the_pull_keeps_its_strength()
    {
        Build(
            Block("GravityZone", "transform_0_position=0,-2,0 transform_0_scale=8,8,8"),
            Block("GravityZone", "transform_0_position=2,0,0 transform_0_scale=8,8,8 transform_0_rotation=0,0,90"),
            Block("GravityZone", "transform_0_position=20,2,0 transform_0_scale=8,8,8 transform_0_rotation=0,0,180"),
            Block("GravityZone", "transform_0_position=20,-2,0 transform_0_scale=8,8,8"));
        var ball = MakeBall(Vector3.Zero, pull: 50);
        var gravity = ball.GetComponent<Gravity>()!;
        var pull = ball.GetComponent<ConstantForce>()!;

        StayAt(Vector3.Zero);
        Assert.True(new Vector3(1, -1, 0).Normalized == gravity.Direction, gravity.Direction.ToString());
        StayAt(new Vector3(0, 100, 0));
        Assert.NotEqual(0, gravity.Direction.x);
        StayAt(new Vector3(20, 0, 0));
        Assert.Equal((Vector3.Zero, Vector3.Zero), (gravity.Direction, pull.Force));
        StayAt(new Vector3(20, -4.5f, 0));
        Assert.True((pull.Force - Vector3.Up * 50).Length < 0.01f, pull.Force.ToString());

        void StayAt(Vector3 position)
        {
            for (var i = 0; i < 4; i++)
            {
                ball.Position = position;
                ball.Velocity = Vector3.Zero;
                level.Host.Step();
            }
        }
    }

    [Fact]
    public void The_strongest_of_several_invincible_zones_counts()
    {
        Build(
            Block("InvincibleZone", "transform_0_scale=4,4,4 invinciblezone_0_maxforce=20 invinciblezone_0_ignoreterminalvelocity=True"),
            Block("InvincibleZone", "transform_0_position=3,0,0 transform_0_scale=4,4,4 "
                + "invinciblezone_0_maxforce=40 invinciblezone_0_enabledizzyeffect=False"));
        var ball = MakeBall(new Vector3(1.5f, 1, 0));
        var breakable = ball.GetComponent<BreakableBall>()!;

        Assert.Equal((40, true, false), At(1.5f));
        Assert.Equal((20, true, false), At(-1));
        Assert.Equal((null, null, true), At(-10));

        (float?, bool?, bool) At(float x)
        {
            ball.Position = new Vector3(x, 1, 0);
            level.Host.Step(0.1f);
            return (breakable.ForceOverride, breakable.DizzyEffectOverride, ball.GetComponent<TerminalVelocity>()!.Enabled);
        }
    }

    [Fact]
    public void A_teleport_hides_a_ball_and_throws_it_from_its_destination_the_way_that_looks()
    {
        Build(
            Block("Teleport", "transform_0_scale=3,3,3 teleport_0_destination=00000001 teleport_0_delay=0.5 teleport_0_exitforce=0,0,10"),
            Block("Container", "transform_0_position=0,50,0 transform_0_rotation=0,90,0 move_0_distance=0,10,0"));
        var ball = MakeBall(new Vector3(0, 0.4f, 2.4f));
        ball.AngularVelocity = Vector3.One;
        var onTrackBelow = MakeBall(new Vector3(0, -1.3f, 0));
        var onTrackAbove = MakeBall(new Vector3(0, 3.4f, 0));
        var flyingUp = MakeBall(new Vector3(1, -4, 0));
        flyingUp.Velocity = Vector3.Up * 12;

        level.Host.Step(0.4f);
        var isThere = new[] { ball, onTrackBelow, onTrackAbove, flyingUp }.Select(each => each.SceneObject.Active);
        Assert.Equal([false, true, true, false], isThere);
        AssertIsAtExit();
        level.Host.Step(0.2f);
        Assert.True(ball.SceneObject.Active);
        Assert.True(new Vector3(10, 0, 0) == ball.Velocity, ball.Velocity.ToString());
        Assert.Equal(Vector3.Zero, ball.AngularVelocity);
        AssertIsAtExit();

        void AssertIsAtExit() => Assert.Equal(level.Find("00000001").Transform.Position.y, ball.Transform.Position.y, 1.5f);
    }

    /// <summary>Stored replays depend on the round mouth.</summary>
    [Fact]
    public void A_teleport_that_only_rounding_enlarges_keeps_its_round_mouth()
    {
        Build(Block("Teleport", "transform_0_scale=1,1,1"));
        var teleport = level.Find("00000000");
        teleport.Transform.LocalScale = Vector3.One * 1.000001f;
        level.Host.Step();
        Assert.True(teleport.GetComponent<SphereCollider>()!.Enabled);
    }

    [Fact]
    public void The_swirl_of_a_stretched_teleport_stays_inside_while_it_turns()
    {
        Build(Block("Teleport", "transform_0_scale=1,1,4"));
        var swirl = level.Find("00000000").GetComponentsInChildren<MeshRenderer>().Single(part => part.Name == "Swirl");
        for (var i = 0; i < 10; i++)
        {
            level.Host.Step(0.1f);
            Assert.InRange(swirl.Bounds.extents.x, 0.9f, 1.5f);
        }
    }

    /// <summary>
    /// Each digit says where a teleport leads: to another teleport, to an ordinary place, or to place 3, from which the ball is thrown into
    /// the first teleport.
    /// </summary>
    [Theory]
    [InlineData("0", 0)]
    [InlineData("10", 1)]
    [InlineData("120", 2)]
    [InlineData("121", 2)]
    [InlineData("3", 3)]
    [InlineData("13", 3)]
    [InlineData("124", 4)]
    public void Teleports_carry_a_ball_on_but_never_round_and_round(string leads, int end)
    {
        Vector3[] positions = [new(0, 0, 0), new(10, 0, 0), new(20, 0, 0), new(0, 0, -2), new(30, 0, 0)];
        Build([.. positions.Select((position, i) => i < leads.Length
            ? Block("Teleport", $"transform_0_position={position.x},0,{position.z} teleport_0_destination=0000000{leads[i]} "
                + $"teleport_0_delay=0.1 teleport_0_exitforce=0,0,{(leads[i] == '3' ? 4 : 0)}")
            : Block("Container", $"transform_0_position={position.x},0,{position.z}"))]);
        var ball = MakeBall(positions[0]);

        for (var time = 0; time < 2; time++)
        {
            level.Host.Step(0.04f);
            Assert.False(ball.SceneObject.Active);
            level.Host.Step(0.6f);
            Assert.False(level.Host.StepUntil(() => !ball.SceneObject.Active, 0.5f));
            Assert.Equal(positions[end].x, ball.Position.x, 0.01f);

            // Once the ball has left the teleports, they carry it again.
            ball.Position = new Vector3(0, 20, 0);
            level.Host.Step(0.1f);
            ball.Velocity = Vector3.Zero;
            ball.Position = positions[0];
        }
    }

    /// <summary>
    /// They lead to each other, or to a place inside the other's mouth. A ball that falls back into a mouth at once, as after a throw,
    /// isn't carried again.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(3, 2)]
    [InlineData(3, 0)]
    public void Two_teleports_carry_a_ball_there_and_back_when_it_returns(int passes, int back)
    {
        Build(
            Block("Teleport", $"teleport_0_destination=0000000{passes} teleport_0_delay=0.1"),
            Block("Teleport", $"transform_0_position=10,0,0 teleport_0_destination=0000000{back} teleport_0_delay=0.1"),
            Block("Container", "transform_0_position=0,0.2,0.4"),
            Block("Container", "transform_0_position=10,0.2,0.4"));
        var ball = MakeBall(Vector3.Zero);
        foreach (var (from, to) in new[] { (0, 10), (10, 0), (0, 10) })
        {
            ball.Position = new Vector3(from, 0, 0);
            level.Host.Step(0.4f);
            Assert.Equal((true, to), (ball.SceneObject.Active, MathF.Round(ball.Position.x)));
            Leave(0.04f);
            ball.Position = new Vector3(to, 0, 0);
            level.Host.Step(0.04f);
            Assert.True(ball.SceneObject.Active);
            Leave(0.2f);
        }

        void Leave(float seconds)
        {
            ball.Position = new Vector3(0, 20, 0);
            level.Host.Step(seconds);
        }
    }

    [Theory]
    [InlineData("2,2", -1, "00000001|00000002", "12 12")]
    [InlineData("2,2", 1, "00000001|00000002", "11 22")]
    [InlineData("4,2", -1, "00000001|00000002|00000003", "1231 2312")]
    [InlineData("3,1", -1, "00000001||00000003", "1.3")]
    [InlineData("2.5,1", -1, "00000001|00000002", "121")]
    [InlineData("0,3", -1, "00000001", "")]
    [InlineData("2,2", 0, "00000001", "")]
    [InlineData("2,1", -1, "00000000|00000001", ".1")]
    public void A_grid_is_laid_after_its_pattern(string size, int width, string pattern, string laid)
    {
        LoggedErrors.Allow("as a tile");
        var grid = $"transform_0_scale=8,1,8 gridzone_0_size={size} gridzone_0_patternwidth={width} gridzone_0_pattern={pattern}";
        level.WithBlocks(
            $$""" "Name": "grid", "GUID": "00000000", {{Block("Grid", grid)}} """,
            """ "Name": "1", "GUID": "00000001", "ID": "Block" """,
            $$""" "Name": "2", "GUID": "00000002", {{Block("Block", "transform_0_scale=3,1,2 transform_0_rotation=0,90,0")}} """,
            $$""" "Name": "3", "GUID": "00000003", {{Block("Block", "enableontrigger_0_enabledonstart=False")}} """);
        level.Build();
        level.Host.Step();

        var columns = float.Parse(size.Split(',')[0]);
        var rows = float.Parse(size.Split(',')[1]);
        var tiles = level.Find("00000000").Transform;
        var found = Enumerable.Range(0, tiles.ChildCount).Select(tiles.GetChild).ToDictionary(CellOf, tile => tile.SceneObject.Name);
        var expected = laid.Split(' ').SelectMany((row, r) => row.Select((name, c) => (Cell: (c, r), Name: name.ToString())))
            .Where(cell => cell.Name != ".");
        Assert.Equal(expected.ToDictionary(cell => cell.Cell, cell => cell.Name), found);

        // Each tile fills its cell, whatever the size of the block that it was copied from.
        (int, int) CellOf(Transform tile)
        {
            var bounds = tile.SceneObject.GetCompositeColliderBounds();
            Assert.Equal((8 / columns, 8 / rows), (bounds.Size.x, bounds.Size.z));
            return ((int)(bounds.center.x / 8 * columns), (int)(-bounds.center.z / 8 * rows));
        }
    }

    [Fact]
    public void A_hint_types_itself_while_somebody_is_there()
    {
        Build(Block("HintZone", "transform_0_scale=4,4,4 hitzone_0_hint=Twelve-signs"));
        var ball = MakeBall(Vector3.Up);
        level.Host.Step(0.6f);
        var message = SceneManager.Find<WorldMessage>()!;
        Assert.Equal(("TWELVE-SIGNS", 1), (message.Text, message.GetComponentInChildren<CanvasGroup>()!.Alpha));
        Assert.InRange(message.GetComponentInChildren<Label>()!.Text.Length, 4, 7);
        Assert.Equal(2, message.PositionInWorld!.Position.y, 3);
        level.Host.Step(1);
        Assert.Equal("TWELVE-SIGNS", message.GetComponentInChildren<Label>()!.Text);

        ball.Position = new Vector3(50, 0, 0);
        level.Host.Step(1.5f);
        Assert.Equal(("", 0), (message.GetComponentInChildren<Label>()!.Text, message.GetComponentInChildren<CanvasGroup>()!.Alpha));
        level.Host.Step(1);
        Assert.Null(SceneManager.Find<WorldMessage>());
    }

    [Theory]
    [InlineData(0.25f, 0, 1)]
    [InlineData(0, 0, 0)]
    [InlineData(0.25f, 0.5f, -1)]
    public void Waves_lift_all_but_the_origin(float z, float phase, float height)
    {
        var wave = new SceneObject("carpet").AddComponent<WaveDeformer>();
        wave.direction = Vector3.Forward;
        wave.speed = phase;
        level.Host.Step(1);
        Vector3[] vertices = [new(3, 0, z)];
        wave.Deform(vertices);
        Assert.True((vertices[0] - new Vector3(3, height, z)).Length < 0.001f, vertices[0].ToString());
    }

    [Fact]
    public void Tiles_may_be_crates_or_have_no_collider()
    {
        Build(
            Block("Grid", "transform_0_position=0,0,20 transform_0_scale=9,1,3 "
                + "gridzone_0_size=3,1 gridzone_0_pattern=00000001|00000002|00000003"),
            Block("Block", "rigidbody_0_iskinematic=False"),
            Block("Decal", "transform_0_position=5,0,0"),
            """ "Attributes": {} """);
        level.Host.Step(0.5f);

        var tiles = level.Find("00000000").Transform;
        Assert.True(tiles.GetChild(0).Position.y < -2);
        Assert.True(new Vector3(3, 1, 3) == tiles.GetChild(1).LossyScale);
        Assert.Equal(3, tiles.GetChild(1).Position.x, 3);
    }

    [Fact]
    public void A_ball_that_comes_back_is_in_the_gravity_zones_that_it_never_left_and_in_no_others()
    {
        Build(
            Block("GravityZone", "transform_0_position=2,0,0 transform_0_scale=8,8,8 transform_0_rotation=0,0,90"),
            Block("GravityZone", "transform_0_position=0,2,0 transform_0_scale=8,8,8 transform_0_rotation=0,0,180"));
        var ball = MakeBall(Vector3.Zero);
        var gravity = ball.GetComponent<Gravity>()!;
        level.Host.Step(0.1f);

        gravity.Restore(Vector3.Down);
        level.Host.Step(0.1f);
        Assert.True(new Vector3(1, 1, 0).Normalized == gravity.Direction, gravity.Direction.ToString());

        ball.Position = new Vector3(50, 0, 0);
        gravity.Restore(Vector3.Down);
        level.Host.Step(0.1f);
        Assert.Equal(Vector3.Down, gravity.Direction);
    }
}
