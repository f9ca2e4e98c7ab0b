/*
 * Lets simulated players race through one level and prints a log of it. Print parses the words,
 * opens the level, gives each ball a simulated player, and then alternates between printing a row
 * and stepping the host until all balls have finished or the time is up. Falls and breaks print
 * their own rows through an event. Snapshots adds a picture to each regular row if a folder is
 * given.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Play;

namespace Rollendra.Bench;

/// <summary>Prints how a simulated player's race goes, for authors who want to know why somebody falls in their level.</summary>
internal static class TestDrive
{
    private const string Usage =
        "drive LEVEL [skill=beginner|average|good] [seed=0] [players=1] [handling=realistic] [every=1] [seconds=90] [pictures=FOLDER]";

    public static void Print(string[] words)
    {
        if (words is not [var level, .. var rest] || rest.Any(word => !word.Contains('=')))
        {
            Console.WriteLine(Usage);
            return;
        }

        // Splits at the first equals sign only, so pictures=a=b gives the folder a=b. A repeated
        // name throws.
        var options = rest.Select(word => word.Split('=', 2)).ToDictionary(pair => pair[0], pair => pair[1]);
        using var data = new RaceFigures.DataFolder();
        using var camera = options.TryGetValue("pictures", out var folder) ? new Snapshots(folder) : null;
        using var run = LevelFigures.Open(Context.UserRootPath, level, (int)Number("players", 1), options.ContainsKey("handling"));
        // A missing or unknown skill falls back to good.
        var skill = new[] { SimulatedPlayer.Skill.Beginner, SimulatedPlayer.Skill.Average }.FirstOrDefault(
            known => known.Name == options.GetValueOrDefault("skill"), SimulatedPlayer.Skill.Good);
        foreach (var (index, ball) in run.Race.Players.Index())
        {
            // Each ball gets its own seed: seed=5 with three players gives 5, 6 and 7.
            SimulatedPlayer.Take(ball, skill, Lines.Read(level), (int)Number("seed", 0) + index);
            ball.OnEntityKilled += force => Tell(ball, force == default ? "FELL" : "BROKE");
        }

        // The limit is checked only between rows, so from time 0 with seconds=90 and every=4 the
        // race stops at about 92.
        var end = GameManager.Instance!.Time + Number("seconds", 90);
        while (GameManager.Instance.Time < end && run.Race.FinishedBalls.Count < run.Race.Players.Count)
        {
            // Only this ball gets regular rows; the others show up when they fall or break.
            Tell(run.Ball, run.Ball.GetComponent<Ball>()!.GroundedObject?.Name ?? "air");
            // Padded with zeros, so that the names sort by time: 007.0 comes before 012.5.
            camera?.Take($"{GameManager.Instance.Time:000.0}");
            run.Host.StepUntil(() => run.Race.FinishedBalls.Count == run.Race.Players.Count, Number("every", 1) - 0.001f);
        }

        camera?.Take("end");
        Console.WriteLine($"finished: {string.Join(", ", run.Race.FinishedBalls.Values.Select(time => time.ToString("0.00")))}");

        float Number(string name, float usual) => options.TryGetValue(name, out var text) ? float.Parse(text) : usual;
    }

    /// <summary>Prints the level's time rather than the race's, because the level's machines move by it.</summary>
    private static void Tell(GameEntity ball, string what)
    {
        var position = ball.Transform.Position;
        var speed = ball.GetComponent<Rigidbody>()!.Velocity.Length;
        var dizzy = ball.HasEffect("dizzy") ? ", dizzy" : "";
        var coordinates = $"({position.x:0.0}, {position.y:0.0}, {position.z:0.0})";
        Console.WriteLine($"{GameManager.Instance!.Time,6:0.00} {coordinates} {speed:0.0} {what}{dizzy}");
    }

    /// <summary>Saves pictures of what the players see, if the option "pictures" is given.</summary>
    private sealed class Snapshots(string folder) : IDisposable
    {
        /// <summary>
        /// This initializer reads the constructor's parameter, while Take uses the field with the
        /// full path.
        /// </summary>
        private readonly string folder = Directory.CreateDirectory(folder).FullName;
        private readonly UnseenWindow window = new();

        public void Take(string name)
        {
            Quality.Level = QualityLevel.Medium;
            window.Draw();
            File.WriteAllBytes(Path.Combine(folder, name + ".jpg"), window.World.ReadScreen().ToJpg());
        }

        public void Dispose() => window.Dispose();
    }
}
