using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Play;

namespace Rollendra.Bench;

/// <summary>How long players need for the built-in levels, and the time limit and medal times that follow.</summary>
internal static class LevelFigures
{
    private const int Runs = 10;
    private const float LongestRun = 150;

    /// <param name="Times">In seconds, in ascending order.</param>
    /// <param name="Falls">The average per race.</param>
    private sealed record Series(float[] Times, float Falls)
    {
        public float Median => (Times[Runs / 2 - 1] + Times[Runs / 2]) / 2;

        public int Within(float seconds) => Times.Count(time => time <= seconds && time < LongestRun);
    }

    /// <summary>Reads levels and the simulated players' routes from the source folders, so that a change to them needs no build.</summary>
    /// <returns>Whether these folders were found.</returns>
    public static bool UseSources()
    {
        Environment.SetEnvironmentVariable("ROLLENDRA_ASSETS", "assets");
        Lines.Folder = Path.Combine("tests", "Game.Tests", "Play", "Lines");
        return Directory.Exists(Lines.Folder);
    }

    /// <summary>Opens a level without its time limit: the clock counts upwards, as it does once a player has finished the level.</summary>
    public static LevelRun Open(string data, string level, int players = 1, bool realistic = false)
    {
        var run = new LevelRun(data, "Colors/" + level, "--players", players.ToString());
        Entry(level).LevelTimes = null;
        Context.Settings.RealisticHandling = realistic;
        run.Restart();
        return run;
    }

    private static CampaignLevel Entry(string level) =>
        Context.Instance.LevelManager.GetCampaignLevel(LevelSession.Settings.Campaign, level)!;

    /// <param name="levels">If empty, all levels that have a file in "tests/Game.Tests/Play/Lines".</param>
    /// <param name="write">Whether the calculated times are stored in the campaign.</param>
    public static void Print(string[] levels, bool write)
    {
        Console.WriteLine("Median seconds (falls a race); of ten runs, those in time: beginners, the same with realistic handling, good");
        Console.WriteLine("players for the special medal; of four average players in one race, those in time; limit; medals from bronze.");
        Console.WriteLine($"{"",-10}{"beginner",12}{"average",12}{"good",12}  in time real. special four limit");
        foreach (var level in levels.Length > 0 ? levels : Lines.Levels) Print(level, write);
    }

    private static void Print(string level, bool write)
    {
        var beginner = Measure(level, SimulatedPlayer.Skill.Beginner);
        var realistic = Measure(level, SimulatedPlayer.Skill.Beginner, realistic: true);
        var average = Measure(level, SimulatedPlayer.Skill.Average);
        var good = Measure(level, SimulatedPlayer.Skill.Good);
        var times = TimesFor(beginner.Median, average.Median, good.Median);
        Console.WriteLine(
            $"{level,-10}{Tell(beginner)}{Tell(average)}{Tell(good)}{beginner.Within(times.Time),9}{realistic.Within(times.Time),6}"
            + $"{good.Within(times.MedalTimes[^1]),8}{RaceOfFour(level, times.Time),5}{times.Time,6:0}   "
            + string.Join(", ", times.MedalTimes.Select(time => time.ToString("0.0"))));
        if (write) Store(level, times);

        static string Tell(Series series) => $"{series.Median,6:0.0} ({series.Falls:0.0})";
    }

    private static LevelTimes TimesFor(float beginner, float average, float good)
    {
        float[] medals = [beginner, (beginner + average) / 2, average, good + (average - good) / 3, good];
        medals = [.. medals.Select(time => MathF.Ceiling(time * 2) / 2)];

        // If everybody has to wait for the same ferry, beginners and good players are equally fast. The medal times must still differ.
        for (var i = medals.Length - 2; i >= 0; i--) medals[i] = MathF.Max(medals[i], medals[i + 1] + 1);
        return new LevelTimes { Time = MathF.Ceiling((1.5f * beginner + 15) / 5) * 5, MedalTimes = [.. medals] };
    }

    private static Series Measure(string level, SimulatedPlayer.Skill skill, bool realistic = false)
    {
        using var data = new RaceFigures.DataFolder();
        using var run = Open(Context.UserRootPath, level, realistic: realistic);
        var times = new List<float>();
        var falls = 0;
        for (var seed = 0; seed < Runs; seed++)
        {
            if (seed > 0) run.Restart();
            times.Add(run.RaceToFinish(LongestRun, skill, Lines.Read(level), seed) ?? LongestRun);
            falls += run.Ball.Deahts;
        }

        return new Series([.. times.Order()], falls / (float)Runs);
    }

    private static int RaceOfFour(string level, float limit)
    {
        using var data = new RaceFigures.DataFolder();
        using var run = Open(Context.UserRootPath, level, players: 4);
        foreach (var (seed, ball) in run.Race.Players.Index())
            SimulatedPlayer.Take(ball, SimulatedPlayer.Skill.Average, Lines.Read(level), seed);
        run.Host.StepUntil(() => run.Race.FinishedBalls.Count == 4, limit);
        return run.Race.FinishedBalls.Count;
    }

    private static void Store(string level, LevelTimes times)
    {
        using var data = new RaceFigures.DataFolder();
        using var run = LevelRun.LoadUntilCountdown(Context.UserRootPath, "Colors/" + level);
        Entry(level).LevelTimes = times;
        Context.Instance.LevelManager.Save(LevelSession.Settings.Campaign!, refresh: false);
    }
}
