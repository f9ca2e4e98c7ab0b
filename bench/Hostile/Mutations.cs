using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Limits;
using Rollendra.Game.Tests.Scripting;

namespace Rollendra.Bench;

/// <summary>Sound files with a few things changed by chance; the same seed makes the same changes.</summary>
internal static class Mutations
{
    private static readonly string[] scripts =
    [
        """
        frame:update block:currentgameobject chance:random speed:@float=0.1 part:multiply wave:sin place:newvector3 sum:add
        move:setlocalposition turn:setlocalrotationy frame>move>turn block.gameObject>move.transform block.gameObject>turn.transform
        chance.random>part.a speed.value>part.b part.result>wave.t wave.result>place.y place.result>move.position
        chance.random>sum.a speed.value>sum.b sum.result>turn.rotation
        """,
        """
        frame:update block:currentgameobject a:float=2 b:float=3 part:multiply size:newvector3 grow:setlocalscale frame>grow
        a.value>part.a b.value>part.b part.result>size.x part.result>size.y a.value>size.z size.result>grow.scale
        block.gameObject>grow.transform
        """,
    ];

    public static HostileCase OfLevel(int seed) => HostileCase.Of($"level {seed}", () =>
    {
        var dice = new Random(seed);
        var all = Directory.GetFiles(Path.Combine(Application.AssetsFolder, "Campaigns"), "level.json", SearchOption.AllDirectories);
        var folder = Path.GetDirectoryName(all.Order(StringComparer.Ordinal).ElementAt(dice.Next(all.Length)))!;
        var level = new HostileLevel();
        foreach (var file in Directory.GetFiles(folder, "*.json", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            var changes = Path.GetFileName(file) == "block.json" ? dice.Next(1, 30) : dice.Next(8) / 7;
            level.With(Path.GetRelativePath(folder, file), Mutate(File.ReadAllText(file), changes, dice));
        }

        return level;
    });

    public static HostileCase OfScript(int seed) => HostileCase.Of($"script {seed}", () =>
    {
        using var host = new HeadlessHost();
        var dice = new Random(seed);
        var level = new HostileLevel();
        for (var i = 0; i < 8; i++)
        {
            level.With($"scripts/s{i}.json", Mutate(Sketch.File(Pick(scripts, dice)), dice.Next(1, 4), dice));
            level.Add("Block", $"scriptgraph_0_graph=s{i}");
        }

        return level;
    });

    public static HostileCase OfReplay(int seed) => new($"replay {seed}", data =>
    {
        var dice = new Random(seed);
        var replay = new ReplayFile { Version = Application.Version, Campaign = "Theirs", Level = "Level", WorkshopId = -1 };
        replay.EntityIds = [.. Enumerable.Range(0, Pick([1, 1, 2, 4, 300], dice)).Select(i => $"p{i % 4 + 1}")];
        for (var i = 0; i < 100; i++)
            replay.Snapshots.Add(new Snapshot(i * 0.02f + Number(), Array.ConvertAll(replay.EntityIds, _ => new State(Point(), Point()))));

        var bytes = ReplaySeriliazer.Write(replay);
        for (var changes = dice.Next(3); changes > 0; changes--) bytes[dice.Next(bytes.Length)] = (byte)dice.Next(256);
        new HostileLevel().With("theirs.rpl", dice.Next(10) == 0 ? bytes[..dice.Next(bytes.Length)] : bytes).WriteTo(data);
        return ["--replay", Path.Combine(HostileLevel.FolderIn(data), "theirs.rpl")];

        Vector3 Point() => new(Number(), 1 + Number(), Number());
        float Number() => dice.Next(400) == 0 ? Pick([9e6f, -9e6f, 1e-30f, 5000, -1, 1e38f], dice) : 0;
    });

    private static string Mutate(string json, int changes, Random dice)
    {
        var root = (JContainer)JToken.Parse(json);
        for (; changes > 0 && root.Descendants().OfType<JValue>().ToArray() is { Length: > 0 } values; changes--)
        {
            var value = Pick(values, dice);
            var entry = value.Ancestors().FirstOrDefault(token => token.Parent is JArray);
            switch (dice.Next(10))
            {
                case 0:
                    entry?.Remove();
                    break;
                case 1:
                    for (var copies = Pick([1, 20], dice); copies > 0; copies--) entry?.AddAfterSelf(entry.DeepClone());
                    break;
                case 2 or 3:
                    value.Value = Pick(Array.FindAll(values, other => Key(other) == Key(value)), dice).Value;
                    break;
                case 4:
                    value.Value = dice.Next(3) == 0 ? null : Pick(Extremes.Texts, dice);
                    break;
                default:
                    value.Value = Extremes.Number.Replace($"{value.Value}", old => dice.Next(2) == 0 ? old.Value : Pick(Extremes.Numbers, dice));
                    break;
            }
        }

        return root.ToString();

        static string? Key(JValue value) => (value.Parent as JProperty)?.Name;
    }

    private static T Pick<T>(T[] all, Random dice) => all[dice.Next(all.Length)];
}
