/*
 * Plays small levels with a hint zone and checks who sees the hint, where its box is placed, how
 * its text fits and how it fades. A temporary folder holds the level, and LevelRun plays it with
 * options for the players and the camera. Put moves a marble into or out of the zone and lets time
 * pass, after which Messages finds the hints in the scene. Tests that need another zone or text
 * build a folder of their own.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class HintViewTests : IDisposable
{
    private static readonly Vector3 zone = new(8, 0.5f, 6);
    /// <summary>
    /// The zone is 4 wide, so marbles 1 unit left and right of its centre are both inside and don't
    /// overlap.
    /// </summary>
    private readonly TemporaryFolder temp = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish, new("HintZone", "8,0,6", "4,2,4"));

    public void Dispose() => temp.Dispose();

    [Fact]
    public void In_split_screen_a_hint_is_shown_only_to_players_in_its_zone()
    {
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", "2");
        var (first, second) = (run.Race.Players[0], run.Race.Players[1]);
        Put(run, second, zone + Vector3.Right);
        Assert.Equal([second.Camera], Messages.Select(message => message.Camera));

        Put(run, first, zone + Vector3.Left);
        Assert.Equal(2, Messages.Count);

        // This place near the start is outside the zone.
        Put(run, second, Vector3.Up * 0.5f);
        Assert.Equal([first.Camera], Messages.Select(message => message.Camera));
    }

    [Fact]
    public void In_a_shared_view_one_hint_stays_until_the_last_player_has_left()
    {
        using var run = new LevelRun(temp.Path, Yard.Level, "--players", "2", "--camera", "shared");
        var (first, second) = (run.Race.Players[0], run.Race.Players[1]);
        Put(run, first, zone + Vector3.Left);
        Put(run, second, zone + Vector3.Right);
        Assert.Single(Messages);

        Put(run, first, Vector3.Up * 0.5f);
        // The first player has left, but the second is still inside and shares the view.
        Assert.Single(Messages);

        // The other marble already rests at the place near the start, so this one leaves in
        // another direction.
        Put(run, second, new Vector3(-8, 0.5f, 0));
        Assert.Empty(Messages);
    }

    [Fact]
    public void In_split_screen_a_hint_does_not_reach_into_the_next_view()
    {
        // The zone reaches from x = 0 to 16, so a marble at x = 1 is inside although the centre is
        // far to its right.
        using var wide = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish, new("HintZone", "8,0,6", "16,2,16"));
        using var run = new LevelRun(wide.Path, Yard.Level, "--players", "2");
        Put(run, run.Race.Players[0], new Vector3(1, 0.5f, 6));
        var message = (RectTransform)Assert.Single(Messages).GetComponentInChildren<CanvasGroup>()!.Transform;
        var screen = (RectTransform)message.GetComponentInParent<Canvas>()!.Root.Transform;

        // The first view is the left half of the screen. The left edge of the hint must be on the screen, too.
        var (width, rightEdge) = (message.Size.x, message.AnchoredPosition.x + message.Size.x / 2);
        // The anchored position is the middle of the box in x, so a right edge of at least the
        // width means a left edge of at least 0.
        Assert.InRange(rightEdge, width, screen.Size.x / 2);
    }

    [Theory]
    [InlineData(-13, 0)]
    [InlineData(13, 1140)]
    public void A_hint_for_a_place_out_of_sight_is_shown_at_the_edge_of_the_view(int side, int height)
    {
        // The zone's centre is diagonally opposite the marble, 26 units away along both x and z,
        // but the zone is 60 wide and still contains it. With a side of 13, the centre is at (-13,
        // 0, 13) and the marble at (13, 0.5, -13).
        using var wide = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish, new("HintZone", $"{-side},0,{side}", "60,2,60"));
        using var run = new LevelRun(wide.Path, Yard.Level);
        Put(run, run.Ball, new Vector3(side, 0.5f, -side));
        Assert.Equal(height, ((RectTransform)Assert.Single(Messages).GetComponentInChildren<CanvasGroup>()!.Transform).AnchoredPosition.y);
    }

    [Theory]
    [InlineData("Roll through the ring and the gate opens, then hurry on to the golden finish")]
    [InlineData(@"5\n4\n3\n2\n1\nand\nthen\nthe\ngate\nis\nshut\nfor\ngood\nas\nlong\nas\nyou\nstay")]
    public void A_long_hint_fits_into_its_box_and_the_box_into_its_view(string hint)
    {
        using var wordy = new TemporaryFolder().WithYard(
            Yard.Start, Yard.Finish, new("HintZone", "8,0,6", "4,2,4", $"\"hitzone_0_hint\":\"{hint}\""));
        using var run = new LevelRun(wordy.Path, Yard.Level, "--players", "4");
        Put(run, run.Race.Players[0], zone);
        // Gives the hint time to settle after the 2.5 seconds in Put.
        run.Host.Step(6);
        var message = Assert.Single(Messages);
        var box = (RectTransform)message.GetComponentInChildren<CanvasGroup>()!.Transform;

        // The view is the upper half of the screen.
        const float screenHeight = 1440, clockHeight = 150;
        // The position is that of the lower edge of the box, measured from the bottom of the
        // screen. It has to be at least 720, and the upper edge at most 1440 - 150 = 1290, below
        // the clock.
        Assert.InRange(box.AnchoredPosition.y, screenHeight / 2, screenHeight - clockHeight - box.Size.y);

        var text = message.GetComponentInChildren<Label>()!;
        // The text must not have been cut to make it fit.
        Assert.Equal(message.Text, text.Text);
        // The caret behind the last letter is on the last line, so the whole text fits if its
        // lower end does.
        Assert.InRange(text.CaretAt(text.Text.Length).Max.y, 0, text.Rect.Size.y);
    }

    [Fact]
    public void Only_a_hint_too_long_for_the_default_box_has_smaller_letters()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        Put(run, run.Ball, zone);
        var message = Assert.Single(Messages);
        var letters = message.GetComponentInChildren<Label>()!;
        var usual = letters.Size;
        // Setting the text has to adapt the letters at once, as no step follows before they are
        // measured.
        message.Text = "Hit it till it is still; it will tilt if it is lit, little fellow"; // Long, but in narrow letters.
        Assert.Equal(usual, letters.Size);
        message.Text = "Roll through the ring and the gate opens, then hurry on to the golden finish";
        Assert.InRange(letters.Size, 1, usual - 1);
    }

    [Theory]
    [InlineData(1.9f)]
    [InlineData(2.1f)]
    [InlineData(4)]
    public void A_long_hint_fades_out_evenly_before_it_is_gone(float secondsInZone)
    {
        using var wordy = new TemporaryFolder().WithYard(
            Yard.Start, Yard.Finish, new("HintZone", "8,0,6", "4,2,4", "\"hitzone_0_hint\":\"Roll through the ring and the gate opens\""));
        using var run = new LevelRun(wordy.Path, Yard.Level);
        var ball = run.Ball.GetComponent<Rigidbody>()!;
        // Moved directly instead of through Put, since the time in the zone is what varies here.
        ball.Position = zone;
        run.Host.Step(secondsInZone);
        ball.Position = Vector3.Up * 0.5f;

        var message = Assert.Single(Messages).GetComponentInChildren<CanvasGroup>()!;
        var alpha = message.Alpha;
        // The group is destroyed together with the hint, which ends the loop.
        while (message.IsAlive)
        {
            // Compared with the step before: the hint may get fainter or stay the same, but never
            // flash up again.
            Assert.InRange(message.Alpha, 0, alpha);
            alpha = message.Alpha;
            run.Host.Step();
        }

        // The last value seen before the hint was gone. A higher one would mean that it vanished
        // abruptly.
        Assert.InRange(alpha, 0, 0.3f);
    }

    [Fact]
    public void A_player_who_comes_back_at_once_sees_the_hint_only_once()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        // One second outside is too short for the old hint to be gone, so coming back must not add
        // another.
        foreach (var position in new[] { zone, Vector3.Up * 0.5f, zone })
        {
            run.Ball.GetComponent<Rigidbody>()!.Position = position;
            run.Host.Step(1);
        }

        Assert.Single(Messages);
    }

    [Fact]
    public void A_rolling_enemy_does_not_trigger_a_hint()
    {
        // The ball starts in the middle of the zone and no player is moved there, so a message
        // could only come from the ball.
        using var alley = new TemporaryFolder().WithYard(
            Yard.Start, Yard.Finish, new("HintZone", "8,0,6", "4,2,4"), new("BowlingBall", "8,0,6", "1,1,1"));
        using var run = new LevelRun(alley.Path, Yard.Level);
        Assert.Empty(Messages);
    }

    /// <summary>
    /// Searches the scene at each use, so a list taken earlier doesn't follow later changes.
    /// </summary>
    private static List<WorldMessage> Messages => SceneManager.FindAll<WorldMessage>();

    private static void Put(LevelRun run, GameEntity ball, Vector3 position)
    {
        ball.GetComponent<Rigidbody>()!.Position = position;
        // Long enough for a hint to appear, or to fade out and be removed.
        run.Host.Step(2.5f);
    }
}
