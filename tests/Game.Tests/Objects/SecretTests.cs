/*
 * Checks how secrets in levels are found, what they unlock and whether that lasts. Tests of play
 * open a level from a temporary folder, bring the ball to the secret by steering or by placing it,
 * step the host and ask the shared Context for the progress. Those about permanence close the
 * first run and open a second one in the same folder. Others edit a block file before loading it,
 * or build a lone block to look at its steps and its stored attributes.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class SecretTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();

    public void Dispose() => temp.Dispose();

    private LevelRun Open(string level, params string[] switches) => new(temp.Path, "Showcase/" + level, switches);

    private static bool IsUnlocked(string level = "Prize") => Context.Instance.GameProgressManager.Current!.GetUnlocked(level);

    /// <summary>The level "Gift" got its name after the secret had been made for it.</summary>
    [Theory]
    [InlineData("Secret Area", -6.5f, 6)]
    [InlineData("Secret Pads", -9, 6)]
    [InlineData("Secret Path", -9, 13)]
    [InlineData("Secret Area", -6.5f, 6, "Gift")]
    [InlineData("Secret Path", -9, 13, "Gift")]
    public void A_secret_that_was_found_is_still_found_after_a_restart(string level, float x, float z, string prize = "Prize")
    {
        // Has to come before the level is opened. The secret's block still says "Prize", but the
        // level under its new name must be unlocked.
        if (prize != "Prize") RenamePrize(prize);
        // Ends the first run before the second one opens in the same folder, as in a restart.
        using (var run = Open(level))
        {
            Assert.False(IsUnlocked(prize));
            // For the areas and pads the last two points are the same, such as (-6.5, 6) twice.
            // Distinct removes the duplicate below.
            Vector2[] points = [new(0, 1), new(0, 6), new(x, 6), new(x, z)];
            // The condition is never met, so the ball waits at the secret instead of driving on
            // before the prize is unlocked.
            var stayAtEnd = new Pilot.Stop(points[^1], Until: _ => false);
            Pilot.Take(run.Ball, points.Distinct(), stayAtEnd).TopSpeed = 5;

            Assert.True(run.Host.StepUntil(() => IsUnlocked(prize), 20));
            Assert.Equal(0, run.Ball.Deahts);
            new User(run.Host).Find($"LEVEL {prize.ToUpperInvariant()} HAS BEEN UNLOCKED");
        }

        using var again = Open(level);
        Assert.True(IsUnlocked(prize));
        // A prize that the player already has isn't offered again.
        Assert.Null(SceneManager.Find<PrizeToken>());
    }

    [Fact]
    public void The_secret_area_in_Blue_D_unlocks_Ink_after_half_a_second()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue D");
        Put(run.Ball, run.Find("Secret area").Position);
        // The ball has been inside for 0.4 seconds here and for 0.7 at the second check, so the
        // unlocking must fall in between.
        run.Host.Step(0.4f);
        Assert.False(IsUnlocked("Ink"));
        run.Host.Step(0.3f);
        Assert.True(IsUnlocked("Ink"));
    }

    [Theory]
    [InlineData("Yellow E", "christmas")]
    [InlineData("Red E", "jackolantern")]
    public void A_trail_in_the_games_own_campaign_unlocks_its_skin_permanently(string level, string skin)
    {
        using (var run = new LevelRun(temp.Path, "Colors/" + level))
        {
            Assert.False(Context.Instance.SkinManager.HasSkin(skin));
            // Sets the ball on each step in turn, in the order in which the search returns them,
            // and gives each 0.2 seconds to notice it.
            foreach (var step in SceneManager.Find<SecretPath>()!.GetComponentsInChildren<SecretPathBlock>())
            {
                Put(run.Ball, step.Transform.Position);
                run.Host.Step(0.2f);
            }

            new User(run.Host).Find($"SKIN {skin.ToUpperInvariant()} HAS BEEN UNLOCKED");
        }

        using var again = new LevelRun(temp.Path, "Colors/" + level);
        Assert.True(Context.Instance.SkinManager.HasSkin(skin));
        Assert.Null(SceneManager.Find<SecretPath>());
    }

    [Fact]
    public void A_secret_area_for_a_missing_level_unlocks_nothing()
    {
        var file = temp["Campaigns/Showcase/Secret Area/block.json"];
        File.WriteAllText(file, File.ReadAllText(file).Replace("\"Prize\"", "\"Nowhere\""));
        using var run = Open("Secret Area");
        Put(run.Ball, run.Find("Secret").Position);
        run.Host.Step(1);

        // The token exists but shows no toy, as there is no level to win.
        Assert.False(SceneManager.Find<PrizeToken>()!.toy.SceneObject.Active);
        Assert.False(IsUnlocked("Nowhere"));
        Assert.DoesNotContain(new User(run.Host).Texts, text => text.Contains("UNLOCKED"));
    }

    [Fact]
    public void A_secret_area_unlocks_its_level_even_if_it_vanishes()
    {
        using var run = Open("Secret Area");
        Put(run.Ball, run.Find("Secret").Position);
        run.Host.Step(0.1f);
        // The area vanishes 0.1 seconds after the touch, while the unlocking is still pending. It
        // must not depend on the area being active.
        run.Find("Secret").SceneObject.Active = false;
        run.Host.Step(0.6f);
        Assert.True(IsUnlocked());
    }

    [Fact]
    public void Two_balls_in_a_secret_area_reveal_it_once()
    {
        using var run = Open("Secret Area", "--players", "2");
        // The balls are placed 1 unit apart so that they don't push each other away. The second
        // enters 0.1 seconds later, before the first one's half second is over.
        Put(run.Race.Players[0], new Vector3(-6.5f, 0, 5.5f));
        run.Host.Step(0.1f);
        Put(run.Race.Players[1], new Vector3(-6.5f, 0, 6.5f));
        run.Host.Step(0.8f);

        // Confetti for one celebration.
        Assert.Equal(400, SceneManager.Find<PrizeToken>()!.startEffect.Particles.Length);
    }

    [Theory]
    [InlineData("Secret Pads", -7)]
    [InlineData("Secret Path", -9)]
    public void Hidden_steps_carry_only_marbles_that_came_over_the_first_step(string level, float farStepX)
    {
        using var run = Open(level);
        var steps = run.Find("Secret").GetComponentsInChildren<PreciseTrigger<GameEntity>>();
        // A step has two separate states: its renderer decides whether it is seen, and its
        // collider whether it carries a ball.
        Assert.All(steps, step => Assert.False(step.GetComponentInChildren<MeshRenderer>()!.Enabled));

        // Here, the marble is also near enough to the second step to show it.
        var firstStep = new Vector3(-3, 0, 6);
        Put(run.Ball, firstStep);
        run.Host.Step(0.5f);
        Assert.All(steps, step => Assert.True(step.GetComponent<Collider>()!.Enabled));
        // Touching the first step makes every step solid, but only those near the ball visible.
        Assert.Equal([true, true, false], steps.Take(3).Select(step => step.GetComponentInChildren<MeshRenderer>()!.Enabled));

        var onTrack = new Vector3(0, 0, 2);
        Put(run.Ball, onTrack);
        run.Host.Step(0.5f);
        // Back on the track, the trail is reset: only the first step is solid, so the way has to
        // begin there again.
        Assert.Equal([steps[0]], steps.FindAll(step => step.GetComponent<Collider>()!.Enabled));
        Assert.All(steps, step => Assert.False(step.GetComponentInChildren<MeshRenderer>()!.Enabled));

        // Placed straight on a far step, the ball finds no solid ground, falls and dies.
        Put(run.Ball, new Vector3(farStepX, 0, 6));
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 3));
    }

    [Theory]
    [InlineData("\"secretpath_0_id\": \"Drop\"")] // This level isn't locked.
    [InlineData("\"secretpath_0_type\": \"Skin\", \"secretpath_0_id\": \"Soccer\"")] // Only the built-in campaign has skins as prizes.
    public void Secret_paths_to_unavailable_prizes_are_reported_and_removed(string prize)
    {
        LoggedErrors.Expect("Failed to deserialize");
        var file = temp["Campaigns/Showcase/Secret Path/block.json"];
        File.WriteAllText(file, File.ReadAllText(file).Replace("\"secretpath_0_id\": \"Prize\"", prize));
        using var run = Open("Secret Path");

        Assert.Null(SceneManager.Find<SecretPath>());
        // The faulty block is left out and reported in one log entry, while the level itself still
        // opens.
        Assert.Contains("] is not valid", Assert.Single(Game.Race.GameManager.Instance!.Logs).Exception);
    }

    /// <summary>Lines run along x or z, and fractions of coordinates are cut off. The end piece lies 3 units after the last step.</summary>
    [Theory]
    [InlineData("0,0,0 5.7,0,0.4 5.2,0,6.9", "0,0 2,0 4,0 5,0 5,2 5,4 5,7")]
    [InlineData("0,3,0 0,0,5", "0,0 0,2 0,4 0,7")]
    [InlineData("0,0,0 -4,0,1", "0,0 -2,0 -5,0")]
    [InlineData("0,0,0", "")]
    [InlineData("0,0,0 1e30,0,0", "")]
    public void The_editor_shows_a_trail_with_a_step_every_two_units(string points, string expectedSteps)
    {
        // Meant for the case with a point at 1e30, which gives no steps at all.
        LoggedErrors.Allow("too large");
        var curve = "False|" + string.Join('|', points.Split(' ').Select(point => point + "& 0,0,0& 0,0,0& Connected& 0"));
        using var level = new TestLevel().WithBlocks(
            $$""" "GUID": "a", "ID": "SecretPath", "Attributes": { "secretpath_0_path": "{{curve}}" } """);
        level.Build(forEditor: true);
        var steps = level.Find("a").GetComponentsInChildren<SecretPathBlock>();

        // In the third case the line runs along x from 0 to -4. It has steps at 0 and -2, and the
        // end piece replaces the one at -4 and lies at -2 - 3 = -5. In the first case the line
        // turns at (5, 0), and the corner gets a step although it is only 1 unit from the last.
        Assert.Equal(expectedSteps, string.Join(' ', steps.Select(step => $"{step.Transform.Position.x},{step.Transform.Position.z}")));
        Assert.All(steps, step => Assert.True(step.GetComponentInChildren<MeshRenderer>()!.Enabled));
        // The steps are made from the path when the block is built. Stored as children, they would
        // be there twice after loading.
        Assert.Empty(new LevelSerializer().Serialize(level.Find("a"), ignoreRoot: false)!.Children);
    }

    [Fact]
    public void A_secret_area_reads_its_level_from_the_older_attribute_too()
    {
        using var level = new TestLevel().WithBlocks(
            """ "GUID": "a", "ID": "SecretArea", "Attributes": { "secretarea_0_unlocklevelname": "Ink" } """);
        level.Build();

        var stored = new LevelSerializer().CreateBlock(level.Find("a").Transform).Attributes;
        // The value is read under the old name but written only under the new one.
        Assert.Equal("Ink", stored["secretarea_0_levelname"]);
        Assert.DoesNotContain("secretarea_0_unlocklevelname", stored.Keys);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    [InlineData(true, true)]
    public void A_touched_present_unlocks_its_skin_unless_the_ball_dies_at_once(bool lives, bool presentVanishes = false)
    {
        using (var run = Open("Skins"))
        {
            Put(run.Ball, run.Find("Present").Position);
            run.Host.Step(0.2f);
            // The ball dies 0.2 seconds after the touch, before the half second is over, and so
            // loses the skin. A present that vanishes at the same moment still gives it.
            if (!lives) run.Ball.Kill();
            if (presentVanishes) run.Find("Present").SceneObject.Active = false;
            run.Host.Step(1); // The skin is unlocked half a second after the touch.
        }

        using var again = Open("Skins");
        // Asks only after a restart, so this checks the stored state and not just the running
        // game.
        Assert.Equal(lives, Context.Instance.SkinManager.HasSkin("soccer"));
    }

    private void RenamePrize(string name)
    {
        // Opens a level only to get at the level catalogue, and closes it again before the caller
        // opens its own.
        using var run = Open("Prize");
        var catalogue = Context.Instance.LevelManager;
        catalogue.RenameLevel(catalogue.GetCampaignLevel(catalogue.GetCampaign("Showcase"), "Prize")!.Level!, name, refresh: true);
    }

    /// <summary>
    /// Takes a point on the floor and lifts the ball by 0.42, so that it rests on the floor instead
    /// of sticking in it. Nothing reacts until the host steps.
    /// </summary>
    private static void Put(GameEntity ball, Vector3 floor) => ball.GetComponent<Rigidbody>()!.Position = floor + Vector3.Up * 0.42f;
}
