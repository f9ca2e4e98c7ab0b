using System.Diagnostics;
using Newtonsoft.Json;
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Scripting;

namespace Rollendra.Bench;

/// <summary>How much time and memory a frame takes in a level full of enemies and moving blocks, with four marbles.</summary>
internal static class CrowdFigures
{
    private const int Frames = 1000;
    private const int Columns = 10, Spacing = 10;

    /// <summary>
    /// A fixed seed makes the enemies meet equally often in every run. Only the time for which slime stains stay is still random.
    /// </summary>
    private const int Seed = 1;

    private static readonly string[] kinds = ["BowlingBall", "SawBlade", "ConeEnemy", "Blocker", "Slime", "Vacuum", "Mace", "Knife"];
    private static readonly (string Place, string Size)[] pen =
        [("-15,3,-12", "30,4,1"), ("-15,3,-28", "30,4,1"), ("-15,3,-12", "1,4,17"), ("14,3,-12", "1,4,17")];

    /// <summary>
    /// The median time of a frame in milliseconds, the bytes that 99 of 100 frames don't exceed, and the mean bytes of all frames. In the
    /// few frames above that, enemies meet: a bowling ball that rolls into slime, for example, gets a stain, which allocates memory.
    /// </summary>
    public static (double Time, double Bytes, double MeanBytes) Step(int enemies, int movers)
    {
        using var data = new RaceFigures.DataFolder();
        WriteLevel(LevelType.Sandbox, enemies, movers, scripted: 0);
        using var host = new HeadlessHost();
        Open(host);
        host.Step(60);

        var times = new double[Frames];
        var bytes = new long[Frames];
        for (var i = 0; i < Frames; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            host.Step();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            bytes[i] = GC.GetAllocatedBytesForCurrentThread() - before;
        }

        Array.Sort(bytes);
        Array.Sort(times);
        return (times[Frames / 2], bytes[Frames * 99 / 100], bytes.Average());
    }

    /// <summary>The mean bytes that a frame allocates while four rolling balls are recorded, with enemies and scripts at work.</summary>
    public static double BytesOfRace()
    {
        using var data = new RaceFigures.DataFolder();
        WriteLevel(LevelType.Race, kinds.Length, movers: 10, scripted: 10);
        using var host = new HeadlessHost();
        Open(host);
        host.Step(10);
        RaceFigures.RollAbout();

        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Frames; i++) host.Step();
        var bytes = GC.GetAllocatedBytesForCurrentThread() - before;
        return SceneManager.Find<RecordReplaySystem>()!.Record.Running && SceneManager.Find<RuntimeGraphBlock>() is { Running: true }
            ? bytes / (double)Frames
            : throw new InvalidOperationException("The race was not recorded, or ran no script.");
    }

    private static void Open(HeadlessHost host)
    {
        RaceFigures.Start(players: 4, "Bench/Crowd");
        if (!host.StepUntil(() => GameManager.Instance is { Loaded: true }, 60) || GameManager.Instance!.Logs.Count > 0)
            throw new InvalidOperationException("The crowded level did not load as it was written.");
    }

    private static void WriteLevel(LevelType type, int enemies, int movers, int scripted)
    {
        List<object> blocks = [Block("Block", "-20,0,100", ("transform_0_scale", "130,1,130")), Block("Start", "0,0,-20")];
        for (var i = 0; i < enemies; i++) blocks.Add(Block(kinds[i % kinds.Length], $"{i % Columns * Spacing},0,{i / Columns * Spacing}"));
        for (var i = 0; i < movers; i++)
        {
            var motion = i % 2 == 0 ? ("move_0_distance", "0,2,0") : ("rotate_0_distance", "0,360,0");
            blocks.Add(Block("Block", $"{i % 20 * 3},2,{110 + i / 20 * 3}", motion));
        }

        // Walls keep racing balls near the start, since a ball that breaks allocates memory and would distort the figures.
        if (type == LevelType.Race) blocks.AddRange(pen.Select(wall => Block("Block", wall.Place, ("transform_0_scale", wall.Size))));
        for (var i = 0; i < scripted; i++)
            blocks.Add(Holder($"{i * 3},2,120", Block("Block", "0,0,0", ("scriptgraph_0_graph", "Bob"))));

        var level = Directory.CreateDirectory(Path.Combine(Application.DataFolder, "Campaigns", "Bench", "Crowd")).FullName;
        File.WriteAllText(Path.Combine(level, "..", "campaign.json"), """{"Chapters":[{"Name":"One","Levels":[{"Name":"Crowd"}]}]}""");
        File.WriteAllText(Path.Combine(level, "level.json"), $$"""{"Version":"1.5.0","LevelType":"{{type}}","RngSeed":{{Seed}}}""");
        SafeFile.Write(Path.Combine(level, "scripts", "Bob.json"), ScriptNotation.ToFileContent(ScriptFigures.Script));
        File.WriteAllText(Path.Combine(level, "block.json"), JsonConvert.SerializeObject(new { Children = blocks }));
    }

    private static object Holder(string position, object block) =>
        new { Item = new { Name = "Holder", Attributes = new { transform_0_position = position } }, Children = new[] { block } };

    private static object Block(string id, string position, params (string Key, string Value)[] more) =>
        new { Item = new { Name = id, ID = id, Attributes = more.Append(("transform_0_position", position)).ToDictionary() } };
}
