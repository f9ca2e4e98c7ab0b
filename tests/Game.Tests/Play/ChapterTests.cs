using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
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

    public static TheoryData<string, bool> Levels => [.. Lines.Levels.SelectMany(level => new[] { (level, false), (level, true) })];

    [Theory]
    [MemberData(nameof(Levels))]
    public void Beginners_finish_in_time(string level, bool realistic)
    {
        using var run = new LevelRun(temp.Path, "Colors/" + level);
        Assert.Empty(problems);
        Context.Settings.RealisticHandling = realistic;

        var limit = Context.Instance.LevelManager.GetCampaignLevel(LevelSession.Settings.Campaign, level)!.LevelTimes!.Time;
        var inTime = 0;
        for (var seed = 0; seed < 10; seed++)
        {
            if (seed > 0) run.Again();
            if (run.Finish(limit, StandIn.Skill.Beginner, Lines.Of(level), seed) < limit) inTime++;
        }

        Assert.InRange(inTime, 8, 10);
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

    [Fact]
    public void The_chapter_has_music_of_its_own()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue A");
        var music = SceneManager.FindAll<AudioSource>().Single(source => source.Name == "Theme");
        Assert.NotSame(SoundManager.Instance!.Theme, music.Clip);
        Assert.True(music.IsPlaying);
    }
}
