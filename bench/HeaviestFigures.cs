using System.Diagnostics;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Play;

namespace Rollendra.Bench;

/// <summary>How long frames of the built-in races take at medium quality, while simulated players race from start to finish.</summary>
internal static class HeaviestFigures
{
    private const float FrameLength = 1 / 60f;
    private const int FramesInMinute = 3600;

    /// <summary>
    /// Samples are too few to tell which level is the heaviest. So they only select this many levels, whose frames are then all drawn.
    /// </summary>
    private const int Suspects = 3;

    /// <summary>Finds the built-in race, including secret ones, whose frames take longest to draw for that many players.</summary>
    /// <returns>The level and the milliseconds of each of its frames.</returns>
    public static (string Level, List<double> Times) Find(int players) => Lines.Levels
        .OrderByDescending(level => Median(Drive(level, players, every: 150)))
        .Take(Suspects)
        .Select(level => (level, times: Drive(level, players)))
        .MaxBy(run => Median(run.times));

    public static double Median(List<double> times) => times.Order().ElementAt(times.Count / 2);

    /// <summary>The milliseconds of each frame from the end of the countdown on, for a minute or until somebody has finished.</summary>
    /// <param name="every">1 measures all frames, 150 only each 150th.</param>
    private static List<double> Drive(string level, int players, int every = 1)
    {
        List<double> times = [];
        RaceFigures.InWindow($"Colors/{level}", players, (window, loop) =>
        {
            Quality.Level = QualityLevel.Medium;
            var draw = loop.Draw;
            var race = (RaceManager)GameManager.Instance!.GameplayManager!;
            for (var i = 0; race.Players is not [{ Controllable: true }, ..]; i++) Frame(i % every == 0);
            foreach (var (index, ball) in race.Players.Index())
                SimulatedPlayer.Take(ball, SimulatedPlayer.Skill.Beginner, Lines.Read(level), index);

            for (var i = 1; i <= FramesInMinute && race.FinishedBalls.Count == 0; i++)
            {
                // The frame before a sample is drawn too. It updates the shadow maps, which would otherwise add to the sample's time.
                var time = Frame(i % every == 0 || (i + 1) % every == 0);
                if (i % every == 0) times.Add(time);
            }

            double Frame(bool drawn)
            {
                loop.Draw = drawn ? draw : null;
                var start = Stopwatch.GetTimestamp();
                loop.Frame(FrameLength);
                window.Gl.Finish();
                return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            }
        });
        return times;
    }
}
