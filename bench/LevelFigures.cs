using Rollendra.Game.Tests.Play;

namespace Rollendra.Bench;

/// <summary>How long players need for the built-in levels, and the time limit and medal times that follow.</summary>
internal static class LevelFigures
{
    private const int Runs = 20;
    private const float LongestRun = 150;

    /// <param name="levels">Those that have lines beside the tests.</param>
    public static void Print(string[] levels)
    {
        var data = Directory.CreateTempSubdirectory("rollendra");
        Console.WriteLine($"{"",-12}{"beginner",9}{"average",9}{"good",9}{"falls",7}{"limit",7}   medals, from bronze to special");
        foreach (var level in levels.Length > 0 ? levels : Lines.Levels)
        {
            var (beginner, falls) = Measure(data.FullName, level, StandIn.Skill.Beginner);
            var (average, _) = Measure(data.FullName, level, StandIn.Skill.Average);
            var (good, _) = Measure(data.FullName, level, StandIn.Skill.Good);
            var limit = MathF.Ceiling((1.5f * beginner + 15) / 5) * 5;
            var medals = new[] { beginner, (beginner + average) / 2, average, good + (average - good) / 3, good }.Select(time => MathF.Ceiling(time * 2) / 2);
            Console.WriteLine($"{level,-12}{beginner,9:0.0}{average,9:0.0}{good,9:0.0}{falls,7:0.0}{limit,7:0}   {string.Join(", ", medals.Select(time => time.ToString("0.0")))}");
        }

        data.Delete(recursive: true);
    }

    /// <summary>The median time, and how often one falls in a race.</summary>
    private static (float Time, float Falls) Measure(string data, string level, StandIn.Skill skill)
    {
        var times = new List<float>();
        var falls = 0;
        using var run = new LevelRun(data, "Colors/" + level);
        for (var seed = 0; seed < Runs; seed++)
        {
            if (seed > 0) run.Again();
            times.Add(run.Finish(LongestRun, skill, Lines.Of(level), seed) ?? LongestRun);
            falls += run.Ball.Deahts;
        }

        times.Sort();
        return ((times[Runs / 2 - 1] + times[Runs / 2]) / 2, falls / (float)Runs);
    }
}
