using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Each level of the showcase puts one kind of thing in the way of a marble that has to come home all the same.</summary>
public sealed class ShowcaseTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    public ShowcaseTests() => Utils.CopyDirectory(Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase"), temp["Campaigns/Showcase"]);

    public void Dispose() => temp.Dispose();

    [Theory]
    [InlineData("Drop", "0,1 0,22")]
    [InlineData("Fans", "0,1 0,30")]
    [InlineData("Strips", "0,1 0,36")]
    [InlineData("Teleport", "0,1 0,8.8 0,9 8,10 8,20")]
    [InlineData("Zones", "0,1 0,34")]
    [InlineData("Gravity", "0,1 0,7 -1.5,11 -1.5,22 0,30")]
    [InlineData("Signs", "0,1 0,22")]
    [InlineData("Grid", "0,1 0,22")]
    [InlineData("Night", "0,1 0,22")]
    public void A_marble_gets_home(string level, string way)
    {
        using var run = new LevelRun(temp.Path, "Showcase/" + level);
        Assert.NotNull(run.Finish(30, Points(way)));
        Assert.Equal(0, run.Ball.Deahts);
    }

    [Fact]
    public void Lifts_and_ferries_carry_those_who_wait_for_them()
    {
        using var run = new LevelRun(temp.Path, "Showcase/Movers");
        Assert.NotNull(run.Finish(60, Points("0,1 0,38"), [.. TakeLift(run, 7, 10, 0, 3), .. TakeFerry(run, 17, 22, 26)]));
        Assert.Equal(0, run.Ball.Deahts);
    }

    /// <summary>A drop, a lift, a fan, a strip and a teleport, in this order.</summary>
    [Fact]
    public void A_pilot_makes_the_whole_journey()
    {
        using var run = new LevelRun(temp.Path, "Showcase/Journey");
        var way = Points("0,1 0,39 0,40 1,40 10,41 10,52");
        Assert.NotNull(run.Finish(60, way, [.. TakeLift(run, 13, 16, 0.5f, 3), Vanish(40, 5)]));
        Assert.Equal(0, run.Ball.Deahts);
    }

    /// <summary>Waits until a lift is down, then on it until it is up.</summary>
    internal static Pilot.Stop[] TakeLift(LevelRun run, float before, float on, float low, float high)
    {
        var lift = run.Find("Lift");
        return [new(new Vector2(0, before), _ => lift.Position.y < low + 0.05f), Rise(on, high)];
    }

    /// <summary>Waits until a ferry is here, then on it until it has arrived.</summary>
    internal static Pilot.Stop[] TakeFerry(LevelRun run, float before, float near, float far)
    {
        var ferry = run.Find("Ferry");
        return
        [
            new(new Vector2(0, before), _ => ferry.Position.z < near + 0.05f),
            new(new Vector2(0, near - 2), _ => ferry.Position.z > far - 0.05f, ferry),
        ];
    }

    /// <summary>Stays until something has carried the marble up.</summary>
    internal static Pilot.Stop Rise(float z, float height) => new(new Vector2(0, z), ball => ball.Transform.Position.y > height + 0.3f);

    /// <summary>Stays until a teleport has carried the marble away.</summary>
    internal static Pilot.Stop Vanish(float z, float x) => new(new Vector2(0, z), ball => ball.Transform.Position.x > x);

    internal static Vector2[] Points(string way) =>
        [.. way.Split(' ').Select(point => point.Split(',')).Select(point => new Vector2(float.Parse(point[0]), float.Parse(point[1])))];
}
