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

    /// <param name="attributes">As "NAME=VALUE"; position, rotation and scale without a prefix.</param>
    private static string Block(string id, string attributes)
    {
        var pairs = attributes.Split(' ').Select(part => part.Split('='))
            .Select(pair => $"\"{(pair[0].Contains('_') ? "" : "transform_0_")}{pair[0]}\": \"{pair[1]}\"");
        return $$""" "ID": "{{id}}", "Attributes": { {{string.Join(", ", pairs)}} } """;
    }

    /// <summary>Without a pull, only zones move it.</summary>
    private static Rigidbody MakeBall(Vector3 position, float pull = 0)
    {
        var ball = TemplateRegistry.Create(BallTemplates.Ball);
        ball.Transform.Position = position;
        ball.GetComponent<ConstantForce>()!.Force = Vector3.Down * pull;
        return ball.GetComponent<Rigidbody>()!;
    }

    /// <summary>
    /// The numbers are the ball's position and its acceleration. A speed strip multiplies the ball's top speed of 12. The square stream of
    /// a fan pushes all balls that it touches, a round one only those whose middle is inside.
    /// </summary>
    [Theory]
    [InlineData("ForceZone", "rotation=0,90,0 scale=4,4,4 forcezone_0_force=1,0,0", 0, 1, 0, 0, 0, -1)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=2", 5, 0, 0, 30, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=1", 2, 1.2f, 0, 0, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefieldradius=1 fan_0_zoneshape=Square", 2, 1.2f, 0, 30, 0, 0)]
    [InlineData("Fan", "fan_0_force=30 fan_0_forcefieldlength=10 fan_0_forcefalloff=Linear rotation=0,0,90", 0, 5, 0, 0, 15, 0)]
    [InlineData("SpeedStrip", "scale=4,1,4 speedupzone_0_speed=2", 2, 0.5f, -3, 0, 0, 2 * 12)]
    public void Zones_push_balls(string id, string attributes, float x, float y, float z, float pushX, float pushY, float pushZ)
    {
        Build(Block(id, attributes));
        var ball = MakeBall(new Vector3(x, y, z));
        level.Host.Step(0.04f);
        var before = ball.Velocity;
        level.Host.Step();

        var push = (ball.Velocity - before) / level.Host.FrameLength;
        Assert.True((push - new Vector3(pushX, pushY, pushZ)).Length < 0.2f, push.ToString());
    }

    /// <summary>Coplanar surfaces flicker, and zones often end at a floor or a wall.</summary>
    [Fact]
    public void Marks_of_zones_never_lie_in_one_plane_with_other_surfaces()
    {
        Build(
            Block("GravityZone", "scale=4,4,4"),
            Block("FrictionZone", "scale=4,4,4"),
            Block("SpeedStrip", "scale=4,1,4"),
            Block("Checkpoint", "scale=4,4,4"));
        level.Host.Step();
        const int gravityZone = 0, frictionZone = 1, speedStrip = 2, checkpoint = 3;
        Bounds[] Marks(int zone, string name) => [.. level.Find($"0000000{zone}").GetComponentsInChildren<MeshRenderer>()
            .Where(mark => mark.Name == name).Select(mark => mark.Bounds)];

        // The zone itself reaches 2 units to each side.
        var light = Bounds.Around([.. Marks(gravityZone, "Light").SelectMany(wall => new[] { wall.Min, wall.Max })]);
        Assert.InRange(MathF.Max(light.extents.x, light.extents.z), 1.9f, 1.99f);

        // From the lowest to the highest.
        var strip = level.Find($"0000000{speedStrip}").GetComponent<MeshRenderer>()!.Bounds;
        Bounds[] marks = [Marks(frictionZone, "Plate")[0], Marks(frictionZone, "Border")[0], strip, Marks(checkpoint, "Line")[0]];
        var heightBelow = 0f;
        foreach (var height in marks.Select(mark => mark.center.y))
        {
            Assert.InRange(height - heightBelow, 0.002f, 0.1f);
            heightBelow = height;
        }
    }

    /// <summary>The first zone is a square of 4 by 4. The second one is a square of 2 by 2 that touches half of its right side.</summary>
    [Theory]
    [InlineData("", 20)]
    [InlineData(" rotation=180,0,0", 24)]
    [InlineData(" enableontrigger_0_enabledonstart=False", 16)]
    public void Gravity_zones_glow_along_their_common_outline_if_both_are_on_and_pull_the_same_way(string attributes, float length)
    {
        Build(Block("GravityZone", "scale=4,4,4"), Block("GravityZone", "position=3,0,-1 scale=2,4,2" + attributes));
        level.Host.Step();

        // The walls stand slightly inside the zones, so each is a little shorter than its side.
        Assert.Equal(length, SceneManager.FindAll<MeshFilter>().Where(mark => mark.Name == "Light").Sum(GlowLength), 1.5f);

        // Light falls off over a height of 1.2. Each wall has two triangles on either side.
        static float GlowLength(MeshFilter wall)
        {
            var corners = wall.SharedMesh!.Triangles.Select(corner => wall.SharedMesh.Vertices[corner]);
            return corners.Chunk(3).Sum(triangle => Vector3.Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).Length / 2) / 2 / 1.2f;
        }
    }

    [Fact]
    public void Wind_that_blows_diagonally_fills_its_zone()
    {
        Build(Block("ForceZone", "scale=4,4,4 forcezone_0_force=20,0,20"));
        var wind = level.Find("00000000").GetComponentInChildren<ParticleSystem>()!;
        wind.Emit(200);
        var streaks = wind.Particles.ToArray();

        // Along the diagonal this is 0, and at a corner of the zone 4.
        Assert.InRange(streaks.Max(streak => streak.Position.x - streak.Position.z), 2, 4);
        Assert.All(streaks, streak => Assert.True(streak.Velocity.Normalized == new Vector3(1, 0, 1).Normalized));
    }

    /// <summary>The particles fly as far as the fan pushes balls: 6 units before it is scaled.</summary>
    [Theory]
    [InlineData("scale=2,1,1", 0, 12)]
    [InlineData("scale=2,1,1 fan_0_force=-80", 12, 0)]
    [InlineData("scale=-2,1,1", -12, 0)] // A mirrored fan draws balls in.
    public void The_particles_of_a_fan_fly_along_its_whole_stream(string attributes, float from, float to)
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
    public void A_friction_zone_changes_the_grip_of_a_ball_only_inside()
    {
        Build(Block("FrictionZone", "scale=4,4,4 frictionzone_0_friction=0.2"));
        var ball = MakeBall(Vector3.Up);
        var surface = ball.GetComponent<Collider>()!.Surface;

        level.Host.Step(0.1f);
        Assert.Equal((0.2f, 0.2f), (surface.StaticFriction, surface.DynamicFriction));
        ball.Transform.Position = new Vector3(10, 0, 0);
        level.Host.Step(0.1f);
        Assert.Equal((1e7f, 1e7f), (surface.StaticFriction, surface.DynamicFriction)); // Marbles grip fully by default.
    }

    [Fact]
    public void Hidden_zones_do_not_affect_the_ball_inside()
    {
        const string room = "position=0,-2,0 scale=4,4,4";
        Build(
            Block("FrictionZone", room),
            Block("InvincibleZone", room),
            Block("HintZone", room),
            Block("GravityZone", "position=2,0,0 scale=4,4,4 rotation=0,0,90"),
            Block("GravityZone", room));
        var ball = MakeBall(Vector3.Zero);
        level.Host.Step(0.1f);

        Show(false);
        Assert.Equal((Surface.FullGrip, null, 0, true), State());
        Show(true);
        Assert.Equal((0.2f, 1000, 1, false), State()); // The zones' default values.

        // The last zone stays, because without any gravity zone the ball would keep its last direction.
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

    /// <summary>
    /// Zones extend by 8 units from their position. The first two pull down and to the right. Of the others, farther away, the first one
    /// hangs from its position and pulls up.
    /// </summary>
    [Fact]
    public void Overlapping_gravity_zones_pull_in_their_mean_direction()
    {
        Build(
            Block("GravityZone", "position=0,-2,0 scale=8,8,8"),
            Block("GravityZone", "position=2,0,0 scale=8,8,8 rotation=0,0,90"),
            Block("GravityZone", "position=20,2,0 scale=8,8,8 rotation=0,0,180"),
            Block("GravityZone", "position=20,-2,0 scale=8,8,8"));
        var ball = MakeBall(Vector3.Zero, pull: 50);
        var gravity = ball.GetComponent<Gravity>()!;
        var pull = ball.GetComponent<ConstantForce>()!;

        StayAt(Vector3.Zero);
        Assert.True(new Vector3(1, -1, 0).Normalized == gravity.Direction, gravity.Direction.ToString());

        // Outside all zones, the last direction stays.
        StayAt(new Vector3(0, 100, 0));
        Assert.NotEqual(0, gravity.Direction.x);

        // In both opposite zones, then in the one that pulls up.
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
    public void The_strongest_invincible_zone_protects_the_ball()
    {
        Build(
            Block("InvincibleZone", "scale=4,4,4 invinciblezone_0_maxforce=20 invinciblezone_0_ignoreterminalvelocity=True"),
            Block("InvincibleZone", "position=3,0,0 scale=4,4,4 "
                + "invinciblezone_0_maxforce=40 invinciblezone_0_enabledizzyeffect=False"));
        var ball = MakeBall(new Vector3(1.5f, 1, 0));
        var breakable = ball.GetComponent<BreakableBall>()!;

        // In both zones, in the first one, and outside. One zone is enough to allow dizziness or prevent deadly falls.
        Assert.Equal((40, true, false), StateAt(1.5f));
        Assert.Equal((20, true, false), StateAt(-1));
        Assert.Equal((null, null, true), StateAt(-10));

        (float? BreakingImpact, bool? CanBeDizzy, bool DiesFromLongFalls) StateAt(float x)
        {
            ball.Position = new Vector3(x, 1, 0);
            level.Host.Step(0.1f);
            return (breakable.ForceOverride, breakable.DizzyEffectOverride, ball.GetComponent<TerminalVelocity>()!.Enabled);
        }
    }

    [Fact]
    public void A_teleport_throws_a_ball_out_in_the_direction_of_its_destination()
    {
        Build(
            Block("Teleport", "scale=3,3,3 teleport_0_destination=00000001 teleport_0_delay=0.5 teleport_0_exitforce=0,0,10"),
            Block("Container", "position=0,50,0 rotation=0,90,0 move_0_distance=0,10,0"));
        var ball = MakeBall(new Vector3(0, 0.4f, 2.4f));
        ball.AngularVelocity = Vector3.One;

        // Balls below and above the teleport aren't caught, but one that flies up into it is.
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

    /// <summary>Enlarged teleports have another trigger volume, which would change the course of stored replays.</summary>
    [Fact]
    public void A_rounding_error_does_not_change_the_trigger_of_a_teleport()
    {
        Build(Block("Teleport", "scale=1,1,1"));
        var teleport = level.Find("00000000");
        teleport.Transform.LocalScale = Vector3.One * 1.000001f;
        level.Host.Step();
        Assert.True(teleport.GetComponent<SphereCollider>()!.Enabled);
    }

    [Fact]
    public void The_swirl_of_a_stretched_teleport_stays_inside_while_it_turns()
    {
        Build(Block("Teleport", "scale=1,1,4"));
        var swirl = level.Find("00000000").GetComponentsInChildren<MeshRenderer>().Single(part => part.Name == "Swirl");
        for (var i = 0; i < 10; i++)
        {
            // The hole reaches 1 unit to each side, but the bounds of a turned object are larger.
            level.Host.Step(0.1f);
            Assert.InRange(swirl.Bounds.extents.x, 0.9f, 1.5f);
        }
    }

    /// <summary>
    /// "120" means that teleports lead from place 0 to 1, from 1 to 2, and from 2 to 0. The last one doesn't take the ball, because that
    /// would close the circle. From place 3, balls are thrown into the teleport at place 0. Place 4 has no teleport.
    /// </summary>
    [Theory]
    [InlineData("0", 0)]
    [InlineData("10", 1)]
    [InlineData("120", 2)]
    [InlineData("121", 2)]
    [InlineData("3", 3)]
    [InlineData("13", 3)]
    [InlineData("124", 4)]
    public void A_chain_of_teleports_carries_a_ball_on_but_not_in_circles(string destinations, int lastPlace)
    {
        Vector3[] positions = [new(0, 0, 0), new(10, 0, 0), new(20, 0, 0), new(0, 0, -2), new(30, 0, 0)];
        Build([.. positions.Select((position, place) =>
        {
            var attributes = $"position={position.x},0,{position.z}";
            if (place >= destinations.Length) return Block("Container", attributes);
            var exitForce = destinations[place] == '3' ? 4 : 0;
            attributes += $" teleport_0_destination=0000000{destinations[place]} teleport_0_delay=0.1";
            return Block("Teleport", $"{attributes} teleport_0_exitforce=0,0,{exitForce}");
        })]);
        var ball = MakeBall(positions[0]);

        for (var time = 0; time < 2; time++)
        {
            level.Host.Step(0.04f);
            Assert.False(ball.SceneObject.Active);
            level.Host.Step(0.6f);
            Assert.False(level.Host.StepUntil(() => !ball.SceneObject.Active, 0.5f));
            Assert.Equal(positions[lastPlace].x, ball.Position.x, 0.01f);

            // Once the ball has left the teleports, they carry it again.
            ball.Position = new Vector3(0, 20, 0);
            level.Host.Step(0.1f);
            ball.Velocity = Vector3.Zero;
            ball.Position = positions[0];
        }
    }

    /// <summary>Blocks 0 and 1 are the teleports, and blocks 2 and 3 are places inside them.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(3, 2)]
    [InlineData(3, 0)]
    public void Two_teleports_can_carry_a_ball_back_and_forth(int destinationOfFirst, int destinationOfSecond)
    {
        Build(
            Block("Teleport", $"teleport_0_destination=0000000{destinationOfFirst} teleport_0_delay=0.1"),
            Block("Teleport", $"position=10,0,0 teleport_0_destination=0000000{destinationOfSecond} teleport_0_delay=0.1"),
            Block("Container", "position=0,0.2,0.4"),
            Block("Container", "position=10,0.2,0.4"));
        var ball = MakeBall(Vector3.Zero);
        foreach (var (from, to) in new[] { (0, 10), (10, 0), (0, 10) })
        {
            ball.Position = new Vector3(from, 0, 0);
            level.Host.Step(0.4f);
            Assert.Equal((true, to), (ball.SceneObject.Active, MathF.Round(ball.Position.x)));

            // A ball that falls back at once isn't carried again.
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

    /// <param name="width">The length of the pattern's rows; -1 if it just goes on from row to row.</param>
    /// <param name="pattern">GUIDs of blocks. Cells without one stay empty.</param>
    /// <param name="laid">The blocks' names by row.</param>
    [Theory]
    [InlineData("2,2", -1, "00000001|00000002", "12 12")]
    [InlineData("2,2", 1, "00000001|00000002", "11 22")]
    [InlineData("4,2", -1, "00000001|00000002|00000003", "1231 2312")]
    [InlineData("3,1", -1, "00000001||00000003", "1.3")]
    [InlineData("2.5,1", -1, "00000001|00000002", "121")]
    [InlineData("0,3", -1, "00000001", "")]
    [InlineData("2,2", 0, "00000001", "")]
    [InlineData("2,1", -1, "00000000|00000001", ".1")] // The grid can't contain itself.
    public void A_grid_repeats_its_pattern_of_blocks(string size, int width, string pattern, string laid)
    {
        LoggedErrors.Allow("as a tile");
        var grid = $"scale=8,1,8 gridzone_0_size={size} gridzone_0_patternwidth={width} gridzone_0_pattern={pattern}";
        level.WithBlocks(
            $$""" "Name": "grid", "GUID": "00000000", {{Block("Grid", grid)}} """,
            """ "Name": "1", "GUID": "00000001", "ID": "Block" """,
            $$""" "Name": "2", "GUID": "00000002", {{Block("Block", "scale=3,1,2 rotation=0,90,0")}} """,
            $$""" "Name": "3", "GUID": "00000003", {{Block("Block", "enableontrigger_0_enabledonstart=False")}} """);
        level.Build();
        level.Host.Step();

        var columns = float.Parse(size.Split(',')[0]);
        var rows = float.Parse(size.Split(',')[1]);
        var tiles = level.Find("00000000").Transform;
        var found = Enumerable.Range(0, tiles.ChildCount).Select(tiles.GetChild).ToDictionary(CellOf, tile => tile.SceneObject.Name);
        var expected = laid.Split(' ').SelectMany((names, row) => names.Select((name, column) => (Cell: (column, row), Name: $"{name}")))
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
    public void A_hint_is_typed_out_and_hidden_when_the_ball_leaves()
    {
        // The stored name lacks an "n".
        Build(Block("HintZone", "scale=4,4,4 hitzone_0_hint=Twelve-signs"));
        var ball = MakeBall(Vector3.Up);
        level.Host.Step(0.6f);
        var message = SceneManager.Find<WorldMessage>()!;
        Assert.Equal(("TWELVE-SIGNS", 1), (message.Text, message.GetComponentInChildren<CanvasGroup>()!.Alpha));
        Assert.InRange(message.GetComponentInChildren<Label>()!.Text.Length, 4, 7); // 10 letters a second.
        Assert.Equal(2, message.PositionInWorld!.Position.y, 3); // Halfway up the zone.
        level.Host.Step(1);
        Assert.Equal("TWELVE-SIGNS", message.GetComponentInChildren<Label>()!.Text);

        ball.Position = new Vector3(50, 0, 0);
        level.Host.Step(1.5f);
        Assert.Equal(("", 0), (message.GetComponentInChildren<Label>()!.Text, message.GetComponentInChildren<CanvasGroup>()!.Alpha));
        level.Host.Step(1);
        Assert.Null(SceneManager.Find<WorldMessage>());
    }

    /// <summary>The waves are one unit long and high.</summary>
    [Theory]
    [InlineData(0.25f, 0, 1)]
    [InlineData(0, 0, 0)]
    [InlineData(0.25f, 0.5f, -1)]
    public void Waves_lift_and_lower_the_points_of_a_mesh(float z, float wavesPerSecond, float height)
    {
        var wave = new SceneObject("carpet").AddComponent<WaveDeformer>();
        wave.direction = Vector3.Forward;
        wave.speed = wavesPerSecond;
        level.Host.Step(1);
        Vector3[] vertices = [new(3, 0, z)];
        wave.Deform(vertices);
        Assert.True((vertices[0] - new Vector3(3, height, z)).Length < 0.001f, vertices[0].ToString());
    }

    [Fact]
    public void Grids_can_have_tiles_that_fall_or_have_no_collider()
    {
        Build(
            Block("Grid", "position=0,0,20 scale=9,1,3 "
                + "gridzone_0_size=3,1 gridzone_0_pattern=00000001|00000002|00000003"),
            Block("Block", "rigidbody_0_iskinematic=False"),
            Block("Decal", "position=5,0,0"),
            """ "Attributes": {} """);
        level.Host.Step(0.5f);

        var tiles = level.Find("00000000").Transform;

        // The first tile falls. The decal has no collider, but still fills the second cell, from 3 to 6.
        Assert.True(tiles.GetChild(0).Position.y < -2);
        Assert.True(new Vector3(3, 1, 3) == tiles.GetChild(1).LossyScale);
        Assert.Equal(3, tiles.GetChild(1).Position.x, 3);
    }

    [Fact]
    public void A_returned_ball_is_affected_only_by_zones_around_it()
    {
        Build(
            Block("GravityZone", "position=2,0,0 scale=8,8,8 rotation=0,0,90"),
            Block("GravityZone", "position=0,2,0 scale=8,8,8 rotation=0,0,180"));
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
