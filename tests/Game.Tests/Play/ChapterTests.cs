/*
 * Lets simulated players race through the levels of the Colors campaign and compares their times
 * with the levels' own limits and medals. A test opens a LevelRun, looks up the limits with
 * TimesOf and races through RaceToFinish, often by way of Manages, which allows several tries. The
 * longest test instead starts the game afresh and clicks its way from level to level, watching
 * skins and music. Other tests hold down keys, throw a marble at stairs or measure memory. Colors,
 * TimesOf and Music read the running game, so they work only while a level is open.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Simulated players race in the game's own levels. "bench" measures them more often.</summary>
public sealed class ChapterTests : IDisposable
{
    private const float GoodTimeInBlueC = 15;
    private const int Tries = 5;

    private readonly TemporaryFolder temp = new();
    private readonly LogRecorder heard = new();

    /// <summary>
    /// Nothing is asserted here, so a test that must run without logged problems checks
    /// heard.Problems itself.
    /// </summary>
    public void Dispose()
    {
        heard.Dispose();
        temp.Dispose();
    }

    public static TheoryData<string> Levels => [.. Lines.Levels];

    private static Campaign Colors => LevelSession.Settings.Campaign!;

    /// <summary>
    /// Looked up anew on each use, because the scene changes with the level. Single also demands
    /// that exactly one source has this name.
    /// </summary>
    private static AudioSource Music => SceneManager.FindAll<AudioSource>().Single(source => source.Name == "Theme");

    private static LevelTimes TimesOf(string level) => Context.Instance.LevelManager.GetCampaignLevel(Colors, level)!.LevelTimes!;

    [Fact]
    public void A_good_player_earns_all_special_medals_and_the_skins_for_them()
    {
        using var run = LevelRun.FirstStart(temp.Path);
        var user = new User(run.Host);
        var skins = Context.Instance.SkinManager;
        var levels = Colors.ChapterLevels.ConvertAll(entry => entry.Name!);
        var songs = new List<AudioClip?>();
        Assert.Equal(24, levels.Count);
        foreach (var level in levels)
        {
            // After the first round, this confirms that Enter led to the next level in the
            // campaign's order.
            Assert.Equal(level, LevelSession.Settings.Level!.Name);
            // Both skins are checked before each race, so they must not appear until the last
            // level has been won.
            Assert.False(skins.HasSkin("Rainbow") || skins.HasSkin("HBall"));
            run.AwaitStart();
            // Medal times run from bronze at index 0 over gold at index 2 to the special medal,
            // which is the last entry.
            Assert.True(Manages(run, level, SimulatedPlayer.Skill.Good, TimesOf(level).MedalTimes[^1]), $"No special medal in {level}.");
            // Works in both directions: the skin must be missing up to the level before Blue C and
            // present from then on.
            Assert.Equal(levels.IndexOf(level) >= levels.IndexOf("Blue C"), skins.HasSkin("Mace")); // For a good time there.
            Assert.True(Music.IsPlaying);
            songs.Add(Music.Clip);
            // The last level has no successor, so its ending is left on the screen for the search
            // below.
            if (level == levels[^1]) break;

            run.Host.Step(2);
            user.Press(KeyCode.Enter);
            run.Host.Step(1);
            run.AwaitLevel();
        }

        user.Find("YOU HAVE COMPLETED ALL LEVELS IN THE CAMPAIGN", maxSeconds: 15);
        Assert.True(skins.HasSkin("Rainbow") && skins.HasSkin("HBall"));

        // A song plays on through the six levels of its chapter. If it began anew in each, only its first half minute would be heard.
        Assert.Equal([6, 6, 6, 6], songs.CountBy(song => song!).Select(song => song.Value));
        Assert.DoesNotContain(SoundManager.Instance!.Theme, songs);
        Assert.Empty(heard.Problems);
    }

    [Theory]
    [MemberData(nameof(Levels))]
    public void A_beginner_with_realistic_handling_finishes_in_time(string level)
    {
        // The settings are written before the run is created, so that the game starts with them.
        using var run = new LevelRun(temp.WithFiles("Settings/App.json={'RealisticHandling':true}").Path, "Colors/" + level);
        Assert.True(Manages(run, level, SimulatedPlayer.Skill.Beginner, TimesOf(level).Time), "The beginner ran out of time.");
        Assert.Empty(heard.Problems);
    }

    [Theory]
    [InlineData("Ink")]
    [InlineData("Moss")]
    [InlineData("Honey")]
    [InlineData("Ember")]
    public void A_good_player_earns_the_special_medal_of_a_secret_level(string level)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        Assert.True(Manages(run, level, SimulatedPlayer.Skill.Good, TimesOf(level).MedalTimes[^1]));
        Assert.NotSame(SoundManager.Instance!.Theme, Music.Clip);
        Assert.Empty(heard.Problems);
    }

    [Theory]
    [InlineData("Blue A", "false")]
    [InlineData("Blue A", "true")]
    [InlineData("Ember", "false")]
    public void Holding_up_and_right_suffices_to_finish_but_not_for_gold(string level, string realistic)
    {
        using var run = new LevelRun(temp.WithFiles($"Settings/App.json={{'RealisticHandling':{realistic}}}").Path, "Colors/" + level);
        var times = TimesOf(level);
        var (bronze, gold) = (times.MedalTimes[0], times.MedalTimes[2]);
        // Both keys stay down for the whole race, as nothing releases them.
        Keyboard.Press(KeyCode.UpArrow);
        Keyboard.Press(KeyCode.RightArrow);
        Assert.True(run.Host.StepUntil(() => run.Race.FinishedBalls.Count > 0, times.Time));
        // Longer times are worse, so the result has to miss gold by at least 0.1 seconds and still
        // be good enough for bronze.
        Assert.InRange(run.Race.FinishedBalls[run.Ball], gold + 0.1f, bronze);
    }

    [Theory]
    [InlineData("Yellow A")]
    [InlineData("Red D")]
    public void The_special_medal_can_be_earned_with_an_instant_start_too(string level)
    {
        using var run = new LevelRun(temp.WithFiles("Settings/App.json={'InstantStart':true}").Path, "Colors/" + level);
        // The clock already stands at the end of the lead time when the level opens.
        Assert.Equal(RaceManager.LeadTime, GameManager.Instance!.Time, 0.1f);
        Assert.True(run.RaceToFinish(60, SimulatedPlayer.Skill.Good, Lines.Read(level), seed: 1) <= TimesOf(level).MedalTimes[^1]);
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void Waving_ground_allocates_hardly_any_memory()
    {
        const int frames = 100, maxBytesPerFrame = 1024;
        using var run = new LevelRun(temp.Path, "Colors/Moss");
        // Starting the level allocates too, so the measurement begins after 6 seconds.
        run.Host.Step(6);
        var before = GC.GetAllocatedBytesForCurrentThread();
        run.Host.Step(frames * run.Host.FrameLength);
        // The counter covers only the current thread. The integer division averages over 100
        // frames, so a single larger allocation is tolerated as long as the total stays below
        // 102,500 bytes.
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / frames, 0, maxBytesPerFrame);
    }

    /// <summary>Whether the player is fast enough in one of a few races, since everybody has a bad run now and then.</summary>
    private static bool Manages(LevelRun run, string level, SimulatedPlayer.Skill skill, float seconds)
    {
        for (var seed = 0; seed < Tries; seed++)
        {
            // The first race uses the run as it was opened, and only later ones need a restart.
            if (seed > 0) run.Restart();
            // The race may last 0.1 seconds longer than allowed, but the result is compared with
            // the exact limit. The seeds from 0 to 4 vary the tries.
            if (run.RaceToFinish(seconds + 0.1f, skill, Lines.Read(level), seed) <= seconds) return true;
        }

        return false;
    }

    [Fact]
    public void Only_good_players_need_less_than_15_seconds_for_Blue_C()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue C");
        var lines = Lines.Read("Blue C");
        Assert.True(run.RaceToFinish(60, SimulatedPlayer.Skill.Good, lines, 1) < GoodTimeInBlueC);
        run.Restart();
        // Lines and seed are the same as before, so only the skill makes the difference.
        Assert.True(run.RaceToFinish(60, SimulatedPlayer.Skill.Average, lines, 1) > GoodTimeInBlueC);
    }

    /// <summary>The position is the middle of the ramp. The stairs are to its left.</summary>
    [Theory]
    [InlineData("Blue E", 1, 9, 45)]
    [InlineData("Blue F", -81, 14, 97.5f)]
    public void A_marble_survives_a_jump_towards_the_stairs(string level, float x, float y, float z)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        var body = run.Ball.GetComponent<Rigidbody>()!;
        // One marble makes seven jumps, each with more speed to the left.
        for (var sideways = 3; sideways <= 9; sideways++)
        {
            body.Position = new Vector3(x - 1, y + 0.5f, z + 1); // Above the end of the ramp, on the side of the stairs.
            // The spin left over from the previous jump would otherwise influence this one.
            body.AngularVelocity = Vector3.Zero;
            body.Velocity = new Vector3(-sideways, 4, 16);
            run.Host.Step(0.8f);
            Assert.True(run.Ball.Alive, $"It broke at {sideways} to the left.");
            Assert.False(run.Ball.HasEffect("dizzy"));
        }
    }
}
