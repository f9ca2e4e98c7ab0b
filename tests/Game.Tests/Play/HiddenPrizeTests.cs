/*
 * Steers a simulated player off a level's safe line to a hidden prize and checks that it is won
 * without a death. The tests pass a level, a prize name and a detour to Win, which joins the first
 * part of the safe line with the detour and lets SimulatedPlayer follow the result. IsWon reads
 * the running game's global state, so Win opens its LevelRun before asking it.
 */
using System.Globalization;
using Rollendra.Engine.Maths;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>The hidden prizes of the built-in levels can be won by steering with four keys.</summary>
public sealed class HiddenPrizeTests : IDisposable
{
    private const float CarefulSpeed = 4;

    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    [Theory]
    [InlineData("Blue C", "Soccer", "0,21 2,23 11,23 12,24.6")]
    [InlineData("Blue D", "Ink", "1,-1 2,-2.5 2,-10.5")]
    [InlineData("Green C", "Moss", "-1,-2 -3,-2 -11,-2 -12,-2 -12,-1 -12,6")]
    [InlineData("Green E", "Sparkle", "-1,-2 -3,-2 -9,-2 -9.5,0 -9.5,24")]
    [InlineData("Green F", "Red Arena", "-16.5,62 -16,65 -14,65 -6,65")]
    [InlineData("Yellow B", "Honey", "-8,-1 -9,-5 -9,-7 -9,-14")]
    [InlineData("Yellow E", "Christmas", "-1,-2 -3,-2 -7,-2 -8,-2 -8,-1 -8,1 -8,2 -9,2 -11,2 -12,2 -12,3 -12,8")]
    [InlineData("Red B", "Ember", "2,-1 2,-3 2,-5 2,-6 1,-6 -5,-6 -6,-6 -6,-7 -6,-8 -7,-8 -11,-8")]
    [InlineData("Red E", "JackOLantern", "-1,-2 -3,-2 -7,-2 -8,-2 -8,-3 -8,-5 -8,-6 -9,-6 -11,-6 -12,-6 -12,-7 -12,-9")]
    public void Prizes_beside_the_track_can_be_won(string level, string prize, string detour) => Win(level, prize, detour);

    /// <summary>
    /// The second wait opens four seconds after the first: 5.3 to 6.6, then 9.3 to 10.6, which is
    /// 1.3 to 2.6 in the next period of 8.
    /// </summary>
    [Fact]
    public void The_present_of_the_yellow_chapter_can_be_reached() =>
        Win("Yellow A", "BlackHole", "0,-1.75 2,-1.75 15.3,-1.75", new(1.7f, -1.75f, 8, 5.3f, 6.6f), new(4.5f, -1.75f, 8, 1.3f, 2.6f));

    /// <summary>
    /// The first wait runs into the next period: 2.1 to 3.9 with a period of 3.6 also lets the
    /// player go on until second 0.3.
    /// </summary>
    [Fact]
    public void The_present_of_the_red_chapter_can_be_reached() => Win(
        "Red A", "Sawblade", "-10,50 -25,50 -26.5,50 -26.5,48 -26.5,40.3",
        new(0, 9.6f, 3.6f, 2.1f, 3.9f), new(-16.6f, 50, 2.4f, 1.35f, 2.4f),
        new(-21.6f, 50, 2.4f, 1.35f, 2.4f), new(-26.5f, 44.5f, 1.6f, 1, 1.3f));

    /// <param name="detour">Points as "x,z". The player leaves the safe line where it comes nearest to the first of them.</param>
    private void Win(string level, string prize, string detour, params Line.Wait[] waits)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        float[][] detourPoints = [.. detour.Split(' ').Select(point => Array.ConvertAll(point.Split(','), Number))];
        var detourStart = new Vector2(detourPoints[0][0], detourPoints[0][1]);
        var safe = Lines.Read(level).Safe;
        var nearestIndex = safe.Way.Index().MinBy(point => (point.Item - detourStart).Length).Index;
        // If the nearest point has index 5, points 0 to 4 stay and the detour follows point 4.
        // Index 0 still keeps one point, because the fork is read from the last of them.
        var pointsBefore = safe.Points[..Math.Max(nearestIndex, 1)]; // The ball starts at the first point.
        var fork = pointsBefore[^1];
        var slowDetour = new Line.Pace(fork[0], fork[1], Length: 100, CarefulSpeed);
        var line = new Line { Points = [.. pointsBefore, .. detourPoints], Waits = waits, Paces = [slowDetour] };

        Assert.False(IsWon(prize));
        // With the same line as safe and fast, the player has no way on offer that misses the
        // detour.
        SimulatedPlayer.Take(run.Ball, SimulatedPlayer.Skill.Good, new Lines(Safe: line, Fast: line), seed: 0);
        Assert.True(run.Host.StepUntil(() => IsWon(prize), 40), $"The ball got to {run.Ball.Transform.Position}.");
        Assert.Equal(0, run.Ball.Deahts);

        static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// A name that the skin manager knows counts as a skin. Any other is looked up in the current
    /// progress, which must exist by then.
    /// </summary>
    private static bool IsWon(string prize) => Context.Instance.SkinManager is var skins && skins.Exists(prize)
        ? skins.HasSkin(prize)
        : Context.Instance.GameProgressManager.Current!.GetUnlocked(prize);
}
