using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Each level of the showcase puts one kind of object in the way of a marble, which must reach the finish all the same.</summary>
public sealed class ShowcaseTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();

    public void Dispose() => temp.Dispose();

    private LevelRun Open(string level, params string[] switches) => new(temp.Path, "Showcase/" + level, switches);

    [Theory]
    [InlineData("Drop", "0,1 0,22")]
    [InlineData("Fans", "0,1 0,30")]
    [InlineData("Strips", "0,1 0,36")]
    [InlineData("Teleport", "0,1 0,8.8 0,9 8,10 8,20")]
    [InlineData("Zones", "0,1 0,34")]
    [InlineData("Gravity", "0,1 0,7 -1.5,11 -1.5,22 0,30")]
    [InlineData("Signs", "0,1 0,22")]
    [InlineData("Grid", "0,1 0,22")]
    [InlineData("Moving Ground", "0,1 0,39")]
    [InlineData("Night", "0,1 0,22")]
    public void A_marble_reaches_the_finish(string level, string points)
    {
        using var run = Open(level);
        Assert.NotNull(run.RaceToFinish(30, Points(points)));
        Assert.Equal(0, run.Ball.Deahts);
    }

    [Fact]
    public void Lifts_and_ferries_carry_marbles_that_wait_for_them()
    {
        using var run = Open("Movers");
        Assert.NotNull(run.RaceToFinish(
            60, Points("0,1 0,38"), [.. TakeLift(run, 7, 10, 0, 3), .. TakeFerry(run, 17, nearEnd: 22, farEnd: 26)]));
        Assert.Equal(0, run.Ball.Deahts);
    }

    [Theory]
    [InlineData("Strips", 36)]
    [InlineData("Journey", 39)]
    public void Strips_make_marbles_faster_than_they_can_roll(string level, float end)
    {
        using var run = Open(level);
        var lift = level == "Journey" ? TakeLift(run, 13, 16, 0.5f, 3) : [];
        Pilot.Take(run.Ball, [new Vector2(0, 1), new Vector2(0, end)], lift);
        Assert.True(run.Host.StepUntil(() => run.Ball.GetComponent<Rigidbody>()!.Velocity.z > run.Ball.MaxSpeed + 1.5f, 30));
    }

    /// <summary>A drop, a lift, a fan, a strip and a teleport, in this order.</summary>
    [Fact]
    public void A_marble_can_pass_several_kinds_of_objects_in_one_level()
    {
        using var run = Open("Journey");
        var points = Points("0,1 0,39 0,40 1,40 10,41 10,52");
        Assert.NotNull(run.RaceToFinish(60, points, [.. TakeLift(run, 13, 16, 0.5f, 3), Vanish(40, 5)]));
        Assert.Equal(0, run.Ball.Deahts);
    }

    [Fact]
    public void Plates_tilt_towards_marbles_and_level_out_again()
    {
        using var run = Open("Moving Ground");
        var pivot = run.Find("Pivot");
        Pilot.Take(run.Ball, Points("0,1 0,31"), new Pilot.Stop(new Vector2(0, 30), _ => false));
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position.z > 29.5f, 20));
        run.Host.Step(1);

        // The plate's largest tilt.
        const float maxTilt = 8;
        Assert.InRange(pivot.EulerAngles.x, maxTilt - 0.1f, maxTilt + 0.1f);

        run.Ball.GetComponent<Rigidbody>()!.Position = new Vector3(0, 1, 4);
        run.Host.Step(1);
        Assert.True(Quaternion.Identity == pivot.Rotation);
    }

    [Fact]
    public void A_tilting_plate_keeps_a_marble_even_in_long_frames()
    {
        using var run = Open("Moving Ground");
        run.Host.FrameLength = 0.2f;
        var body = run.Ball.GetComponent<Rigidbody>()!;

        // Behind the plate's axis at 28.5, in front of it, and behind it again.
        foreach (var z in new[] { 29.5f, 26.5f, 29 })
        {
            body.Position = new Vector3(0, 0.45f, z);
            body.Velocity = Vector3.Zero;
            run.Host.Step(1.6f);
        }

        Assert.InRange(body.Position.z, 30, 31); // It has rolled down a little. The plate ends at 32.75.
    }

    [Fact]
    public void A_level_has_its_own_light_fog_and_camera_settings()
    {
        // These numbers are stored in "level.json".
        using var run = Open("Night", "--players", "2");
        var cameras = CameraManager.Instance!.Cameras;
        Assert.Equal(2, cameras.Count);
        foreach (var camera in cameras)
        {
            Assert.Equal((40, 1.5f), (camera.FieldOfView, camera.GetComponent<Bloom>()!.Intensity));
            Assert.Equal(new Vector3(6, 14, -10), camera.GetComponent<Follow>()!.Offset);
        }

        Assert.Equal((20, 34, Color.Rgb(0x2A3050)), (Atmosphere.FogStart, Atmosphere.FogEnd, Atmosphere.AmbientLight));
        var lamp = SceneManager.FindAll<Light>().Single(light => light.Name == "P2 Light");
        Assert.Equal(run.Race.Players[1].Transform.Position + new Vector3(0, 6, 0), lamp.Transform.Position);

        var game = LevelLoader.Instance.GetGameplaySettings();
        LevelLoader.Load(level: game.Campaign.AllLevels.First(entry => entry.Name == "Drop").Level);
        run.Host.Step(5);
        Assert.Equal((39, 69), (Atmosphere.FogStart, Atmosphere.FogEnd)); // The fog of "Drop".
        Assert.NotEqual(Color.Rgb(0x2A3050), Atmosphere.AmbientLight);
    }

    /// <summary>Waits for a lift to come down, and stays on it until it is up.</summary>
    private static Pilot.Stop[] TakeLift(LevelRun run, float waitZ, float liftZ, float low, float high)
    {
        var lift = run.Find("Lift");
        return [new(new Vector2(0, waitZ), _ => lift.Position.y < low + 0.05f), Rise(liftZ, high)];
    }

    /// <summary>Waits for a ferry to come to the near end of its path, and stays on it until it is at the far end.</summary>
    private static Pilot.Stop[] TakeFerry(LevelRun run, float waitZ, float nearEnd, float farEnd)
    {
        var ferry = run.Find("Ferry");
        var middleOfFerry = nearEnd - 2; // The ferry is 4 units long, and its position is that of its far edge.
        return
        [
            new(new Vector2(0, waitZ), _ => ferry.Position.z < nearEnd + 0.05f),
            new(new Vector2(0, middleOfFerry), _ => ferry.Position.z > farEnd - 0.05f, ferry),
        ];
    }

    /// <summary>Stays until something has carried the marble up.</summary>
    private static Pilot.Stop Rise(float z, float height) => new(new Vector2(0, z), ball => ball.Transform.Position.y > height + 0.3f);

    /// <summary>Stays until a teleport has carried the marble away.</summary>
    private static Pilot.Stop Vanish(float z, float x) => new(new Vector2(0, z), ball => ball.Transform.Position.x > x);

    private static Vector2[] Points(string points) =>
        [.. points.Split(' ').Select(point => point.Split(',')).Select(point => new Vector2(float.Parse(point[0]), float.Parse(point[1])))];
}
