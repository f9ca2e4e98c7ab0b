using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Play;

/// <summary>Plays the levels that ship with the game. <c>bench times</c> measures the same players more often.</summary>
public sealed class ChapterTests : IDisposable
{
    private const float GoodTimeInBlueC = 15;
    private const int Tries = 5;

    private readonly TemporaryFolder temp = new();
    private readonly List<string> problems = [];

    public ChapterTests() => EngineLog.Written += Note;

    public void Dispose()
    {
        EngineLog.Written -= Note;
        temp.Dispose();
    }

    private void Note(LogLevel level, string text, Exception? error)
    {
        if (level != LogLevel.Info) problems.Add(text);
    }

    public static TheoryData<string> Levels => [.. Lines.Levels];

    [Theory]
    [MemberData(nameof(Levels))]
    public void A_good_player_earns_the_special_medal_and_a_beginner_with_realistic_handling_is_in_time(string level)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        var times = Context.Instance.LevelManager.GetCampaignLevel(LevelSession.Settings.Campaign, level)!.LevelTimes!;
        Assert.True(Manages(run, level, StandIn.Skill.Good, times.MedalTimes[^1]), "The special time was not reached.");

        Context.Settings.RealisticHandling = true;
        run.Again();
        Assert.True(Manages(run, level, StandIn.Skill.Beginner, times.Time), "The beginner ran out of time.");
        Assert.Empty(problems);
    }

    /// <summary>Mostly at the first try; but everybody has a bad run now and then.</summary>
    private static bool Manages(LevelRun run, string level, StandIn.Skill skill, float seconds)
    {
        for (var seed = 0; seed < Tries; seed++)
        {
            if (seed > 0) run.Again();
            if (run.Finish(seconds + 0.1f, skill, Lines.Of(level), seed) <= seconds) return true;
        }

        return false;
    }

    [Fact]
    public void Only_good_players_stay_below_a_quarter_of_a_minute()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue C");
        var lines = Lines.Of("Blue C");
        Assert.True(run.Finish(60, StandIn.Skill.Good, lines, 1) < GoodTimeInBlueC);
        run.Again();
        Assert.True(run.Finish(60, StandIn.Skill.Average, lines, 1) > GoodTimeInBlueC);
    }

    [Theory]
    [InlineData("Blue E", 1, 9, 45)]
    [InlineData("Blue F", -81, 14, 97.5f)]
    public void Who_leaves_the_ski_jump_towards_the_stairs_stays_whole(string level, float x, float y, float z)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        var body = run.Ball.GetComponent<Rigidbody>()!;
        foreach (var sideways in new[] { 3, 5, 7, 9 })
        {
            body.Position = new Vector3(x - 1, y + 0.5f, z + 1);
            body.Velocity = new Vector3(-sideways, 4, 16);
            run.Host.Step(0.8f);
            Assert.True(run.Ball.Alive, $"It broke at {sideways} to the left.");
        }
    }

    [Fact]
    public void The_chapter_has_music_of_its_own()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue A");
        var music = SceneManager.FindAll<AudioSource>().Single(source => source.Name == "Theme");
        Assert.NotSame(SoundManager.Instance!.Theme, music.Clip);
        Assert.True(music.IsPlaying);
    }
}
