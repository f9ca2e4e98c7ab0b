/*
 * Plays or builds small levels to check scenery: water, dust, tinted blocks, lamps, sounds and
 * tilting plates. Tests of play work on a temporary copy of the Showcase campaign. Some first edit
 * its block.json, which has to happen before the level is opened. They then steer or place the
 * ball, step the host and look at the scene, while a LogRecorder collects errors for the tests
 * that examine them. Tests of single blocks build a TestLevel from a few lines of JSON instead.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class SceneryTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();
    private readonly LogRecorder heard = new();

    public void Dispose()
    {
        heard.Dispose();
        temp.Dispose();
    }

    private LevelRun Open(string level) => new(temp.Path, "Showcase/" + level);

    [Fact]
    public void A_marble_that_enters_water_makes_one_temporary_ring()
    {
        const float waterHeight = -0.07f, waterEdge = 6;
        using var run = Open("Water");
        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, 22)]).TopSpeed = 4;
        Assert.True(run.Host.StepUntil(() => SceneManager.Find<WaterRingAnimation>() != null, 10));

        var ring = Assert.Single(SceneManager.FindAll<WaterRingAnimation>()).Transform.Position;
        Assert.Equal(waterHeight, ring.y, 0.001f);
        // The ring lies at z = 7 or beyond, and at most 1 unit ahead of the ball.
        Assert.InRange(ring.z, waterEdge + 1, run.Ball.Transform.Position.z + 1); // Far enough inside to stay on the water.
        run.Host.Step(1.1f);
        Assert.Null(SceneManager.Find<WaterRingAnimation>());
    }

    [Fact]
    public void A_marble_stirs_up_dust_only_outside_the_water()
    {
        const float waterStart = 6, waterEnd = 14;
        using var run = Open("Water");
        var trail = SceneManager.FindAll<ParticleSystem>().Single(particles => particles.Name == "Dust Trail");
        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, 22)]).TopSpeed = 4;
        // The calls run from left to right and the ball only drives forward, so the places must be
        // in rising order: z = 5, 10 and 16.
        Assert.Equal((true, false, true), (HasDustAt(waterStart - 1), HasDustAt((waterStart + waterEnd) / 2), HasDustAt(waterEnd + 2)));

        bool HasDustAt(float z)
        {
            // Lets the ball drive on until it has passed z. If it gets stuck, the test fails after
            // 10 seconds instead of reading the emission at the wrong place.
            Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.z > z, 10));
            return trail.Emission;
        }
    }

    [Fact]
    public void A_tint_colours_only_its_own_block()
    {
        using var level = new TestLevel().WithBlocks(
            """ "GUID": "a", "ID": "TintedBlock", "Attributes": { "tint_0_color": "0xFF0000FF" } """,
            """ "GUID": "b", "ID": "TintedBlock" """);
        level.Build();
        level.Host.Step(0.1f);

        Assert.All(level.Find("a").GetComponent<Renderer>()!.SharedMaterials, paint => Assert.Equal(Color.Rgb(0xFF0000), paint.Color));
        // This would fail if the tint were written to a material that both blocks share.
        Assert.NotEqual(Color.Rgb(0xFF0000), level.Find("b").GetComponent<Renderer>()!.SharedMaterial!.Color);
    }

    [Theory]
    [InlineData("Directional", "None")]
    [InlineData("Point", "Hard")]
    [InlineData("Spot", "Soft")]
    public void A_lamp_has_the_stored_kind_of_light_and_shadow(string kind, string shadows)
    {
        using var level = new TestLevel().WithBlocks(
            $$""" "GUID": "a", "ID": "Light", "Attributes": { "light_0_type": "{{kind}}", "light_0_shadows": "{{shadows}}" } """);
        level.Build();

        var light = level.Find("a").GetComponent<Light>()!;
        // Turns the finished scene object back into a block, so the test covers reading as well as
        // writing the attributes.
        var stored = new LevelSerializer().CreateBlock(light.Transform).Attributes;
        Assert.Equal((kind, shadows), (light.Type.ToString(), light.Shadows.ToString()));
        Assert.Equal((kind, shadows), (stored["light_0_type"], stored["light_0_shadows"]));
    }

    [Fact]
    public void A_trigger_plays_the_levels_own_sound()
    {
        using var run = Open("Lamps");
        var source = run.Find("Spot").GetComponent<AudioSource>()!;
        Assert.False(source.IsPlaying);

        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, 22)]);
        Assert.True(run.Host.StepUntil(() => source.IsPlaying, 10));
        // The sound has to start where the ball meets the trigger, not at the start of the level.
        Assert.InRange(run.Ball.Transform.Position.z, 8, 10);
        Assert.Empty(heard.Errors);
    }

    [Theory]
    [InlineData("missing.ogg")]
    [InlineData("noise.ogg")]
    [InlineData("../Drop/chime.ogg")]
    [InlineData("/etc/passwd")]
    public void A_level_can_be_played_without_a_sound_that_cannot_be_read(string path)
    {
        LoggedErrors.Expect("Cannot load resource");
        var file = temp["Campaigns/Showcase/Lamps/block.json"];
        File.WriteAllText(temp["Campaigns/Showcase/Lamps/noise.ogg"], "OggS and nothing else");
        // Puts a readable sound where "../Drop/chime.ogg" points to. That case can then fail only
        // because the path leads out of the level's own folder, not because the file is missing.
        File.Copy(temp["Campaigns/Showcase/Lamps/chime.ogg"], temp["Campaigns/Showcase/Drop/chime.ogg"]);
        File.WriteAllText(file, File.ReadAllText(file).Replace("chime.ogg", path));
        using var run = Open("Lamps");

        // The level must still be playable to the finish, with the lamp's source left without a
        // clip.
        Assert.NotNull(run.RaceToFinish(20, [new Vector2(0, 1), new Vector2(0, 22)]));
        Assert.Null(run.Find("Spot").GetComponent<AudioSource>()!.Clip);
        // Exactly one error is allowed, and it names the path as it is written in the block file.
        Assert.Contains("Cannot load resource at path: " + path, Assert.Single(heard.Errors));
    }

    /// <summary>
    /// Each case changes one attribute. The last two are curves: one with a single point, and one
    /// whose second point, at -1, lies before its first, at 1.
    /// </summary>
    [Theory]
    [InlineData("wobbly_0_touchbuffersize", "2000000000")]
    [InlineData("wobbly_0_touchbuffersize", "-5")]
    [InlineData("wobbly_0_rotatespeed", "-1e38")]
    [InlineData("wobbly_0_minangle", "8")]
    [InlineData("wobbly_0_playerplatformangleratio", "1e38")]
    [InlineData("wobbly_0_speedprogression", "False|0,0,0& 0,0,0& 0,0,0& Connected& 0")]
    [InlineData("wobbly_0_speedprogression", "False|1,0,0& 0,0,0& 0,0,0& Connected& 0|-1,0,0& 0,0,0& 0,0,0& Connected& 0")]
    public void Extreme_settings_cause_no_errors_in_a_tilting_plate(string key, string value)
    {
        var file = temp["Campaigns/Showcase/Moving Ground/block.json"];
        var tree = Newtonsoft.Json.Linq.JObject.Parse(File.ReadAllText(file));
        // Finds the plate by an attribute it has. The first Parent is the property, the second the
        // object with all attributes of the block, where the key is added or replaced.
        tree.SelectToken("$..wobbly_0_origin")!.Parent!.Parent![key] = value;
        File.WriteAllText(file, tree.ToString());
        using var run = Open("Moving Ground");

        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, 39)]);
        // The ball has to get past the plate as well, so a plate that blocks the way or throws the
        // ball off fails the test even without an error.
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.z > 30, 20));
        Assert.Empty(heard.Errors);
    }

    [Fact]
    public void The_axis_of_a_tilting_plate_turns_with_its_ground()
    {
        var file = temp["Campaigns/Showcase/Moving Ground/block.json"];
        // Puts the lock in front of an attribute that the file already has, which keeps the JSON
        // valid. Without that attribute nothing would be replaced, and the plate would stay
        // unlocked.
        File.WriteAllText(file, File.ReadAllText(file).Replace(
            "\"wobbly_0_rotatespeed\"", "\"wobbly_0_locktoaxis\": \"True\", \"wobbly_0_rotatespeed\""));
        using var run = Open("Moving Ground");
        var plate = run.Find("Plate");
        var pivot = plate.Parent!;
        // Locked to one axis, the plate gives way to a ball in front of the pivot but hardly to
        // one beside it.
        Assert.InRange(TiltAt(Vector3.Forward), 1.5f, 9);
        Assert.InRange(TiltAt(Vector3.Right), 0, 0.5f);

        // After a quarter turn of the ground, the two directions have to swap their roles. An axis
        // fixed in the world would leave the results as they were.
        pivot.Parent!.RotateAround(pivot.Position, Vector3.Up, 90);
        Assert.InRange(TiltAt(Vector3.Right), 1.5f, 9);
        Assert.InRange(TiltAt(Vector3.Forward), 0, 0.5f);

        float TiltAt(Vector3 direction)
        {
            // Puts the ball back before each step, so it presses on the same spot and can't roll
            // off while the plate settles.
            for (var i = 0; i < 25; i++)
            {
                run.Ball.GetComponent<Rigidbody>()!.Position = pivot.Position + direction * 2 + Vector3.Up * 1.42f;
                run.Host.Step();
            }

            // Compares only the upward directions, so a turn of the plate around the vertical
            // doesn't count as a tilt.
            return Quaternion.Angle(Quaternion.FromToRotation(plate.Up, Vector3.Up), Quaternion.Identity);
        }
    }

    /// <summary>
    /// The groups are unturned, turned, turned and stretched along one axis, turned around two
    /// axes, and mirrored in both x and z.
    /// </summary>
    [Theory]
    [InlineData("0,0,0", "1,1,1")]
    [InlineData("0,30,0", "1,1,1")]
    [InlineData("0,30,0", "2,1,1")]
    [InlineData("0,300,10", "1,1,1")]
    [InlineData("0,30,0", "-1,1,-1")]
    public void A_tilting_plate_returns_to_its_original_position(string turn, string stretch)
    {
        // Turns and stretches the plate's group.
        var file = temp["Campaigns/Showcase/Ready Made/block.json"];
        File.WriteAllText(file, File.ReadAllText(file).Replace(
            "\"transform_0_position\": \"-2,0,30\"",
            $"""
            "transform_0_position": "10,0,30", "transform_0_rotation": "{turn}", "transform_0_scale": "{stretch}"
            """));
        // Stops before the race begins, so that the corners are recorded as the level places them.
        // The start of the race must not shift the plate either.
        using var run = LevelRun.LoadUntilCountdown(temp.Path, "Showcase/Ready Made");
        var plate = run.Find("Plate");
        var ground = run.Find("Tilting Plate");
        var placed = Corners();
        run.AwaitStart();
        Assert.True(LargestShift() < 0.01f, LargestShift().ToString());

        // Near the first corner. The second one lies opposite.
        var ball = run.Ball.GetComponent<Rigidbody>()!;
        // In the plate's own coordinates its corners include (0, 0, 0) and (1, 0, -1), so its
        // middle is at (0.5, 0, -0.5). The ball lands well to one side of it, whatever the turn
        // and stretch of the group.
        ball.Position = plate.TransformPoint(new Vector3(0.2f, 0, -0.2f)) + Vector3.Up * 0.42f;
        Assert.True(run.Host.StepUntil(() => Corners()[0].y < placed[0].y - 0.05f, 1));
        Assert.True(Corners()[1].y > placed[1].y);

        // The plate returns to its place on the ground, even if the ground has turned.
        ball.Position = new Vector3(0, 0.42f, 2);
        ground.EulerAngles += Vector3.Up * 90;
        run.Host.Step(1);
        Assert.True(LargestShift() < 0.01f, LargestShift().ToString());

        // Three corners that don't lie on one line are enough to notice a shift, a tilt or a turn.
        Vector3[] Corners() => [.. new Vector3[] { new(0, 0, 0), new(1, 0, -1), new(1, 0, 0) }.Select(OnGround)];

        // Goes from the plate through the world to the ground. Turning the ground together with
        // its plate therefore changes nothing here, and only movement relative to the ground is
        // measured.
        Vector3 OnGround(Vector3 corner) => ground.InverseTransformPoint(plate.TransformPoint(corner));

        float LargestShift() => Corners().Zip(placed, (position, before) => (position - before).Length).Max();
    }
}
