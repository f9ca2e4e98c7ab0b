/*
 * Builds test cases from sound levels, models, packages, replays and web replies by changing a few
 * bytes or JSON values. Each case method seeds its own Random and draws from it in a fixed order,
 * so adding, removing or moving a draw changes what the existing seeds produce. Mutate keeps JSON
 * readable and alters its values, MutateModel does so inside a model file, and Damage overwrites
 * raw bytes. Most case methods only describe the case; the files are made when its write step
 * runs.
 */
using System.Buffers.Binary;
using System.Text;
using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>Intact files with a few things changed by chance; the same seed makes the same changes.</summary>
internal static class Mutations
{
    /// <summary>
    /// The members lack their outer braces, because OfOldData joins them to one of the headers
    /// below and adds the braces. Json.NET also accepts the single quotes.
    /// </summary>
    private const string OldGroups = """
        'BlockGroups':{'root':{'Children':[{'Item':{'Name':'Placed','ID':'Wall','Group':true}},{'Item':{'ID':'Start'}}]},
        'Wall':{'Children':[{'Item':{'Name':'Brick','GUID':'b1','ID':'Block','Attributes':{'Transform_3_Scale':'2, 1, 2'}}}]}}
        """;

    private static readonly string[] oldLevels =
    [
        "'Author':'Ada','Version':3,'MediumColor':'0x102030','Thumbnail':'cGljdHVyZQ==',"
            + "'Materials':[{'Name':'Floor','Texture':1,'Color':'0x123456'}]",
        "'Version':'1.3.0','RngSeed':7,'Materials':[{'Name':'Glass','Color':'0x11223380','Texture':'a.png','Emission':true}]",
        "'Version':'1.4.1','ThemePath':'a.ogg','UiColor':'0x102030FF','Effects':{'fog_0_enabled':'True'}",
    ];

    /// <summary>
    /// Replacements in the workshop's replies: names and addresses that lead out of the item's folder, and entries of wrong types in lists.
    /// </summary>
    private static readonly (string Old, string Odd)[] oddReplies =
    [
        ("Tower", "../../../bait.json"), ("Tower", ".."), ("Tower", "Theirs"), ("Tower", "Misc"), ("Tower", "a\\u0000"),
        ("/1/", "/1/../../../../bait.json/../"), ("/1/", "/1/%2e%2e/%2e%2e/%2e%2e/"), ("http://", "file://"),
        ("[{", "[null,{"), ("[\"a\"", "[null"), ("[{", "[[[{"),
    ];

    /// <summary>The tests' levels: one for each kind of object, with models, sounds and scripts.</summary>
    private static string Showcase => Path.Combine(AppContext.BaseDirectory, "Showcase");

    /// <summary>
    /// The Random is made inside the lambda, so writing the case twice gives the same level twice.
    /// </summary>
    public static HostileCase OfLevel(int seed) =>
        HostileCase.Of($"level {seed}", () => OneOf(Path.Combine(Application.AssetsFolder, "Campaigns"), new Random(seed)));

    /// <summary>
    /// Even seeds choose from the whole showcase, odd ones only from its Scripts folder, so
    /// scripted levels get more than their share.
    /// </summary>
    public static HostileCase OfShowcase(int seed) =>
        HostileCase.Of($"showcase {seed}", () => OneOf(seed % 2 == 0 ? Showcase : Path.Combine(Showcase, "Scripts"), new Random(seed)));

    public static HostileCase OfModel(int seed) => HostileCase.Of($"model {seed}", () =>
    {
        var random = new Random(seed);
        var level = new HostileLevel();
        for (var i = 0; i < 8; i++)
        {
            var glb = File.ReadAllBytes(Path.Combine(Showcase, "Models", Pick(["bridge.glb", "sign.glb"], random)));
            // A third of the models get random bytes, which may break the file's structure. The
            // others keep a sound structure with odd numbers in it.
            level.With($"{i}.glb", random.Next(3) == 0 ? Damage(glb, random) : MutateModel(glb, random));
            level.Add("Model", $"model_0_path={i}.glb");
        }

        return level;
    });

    public static HostileCase OfPackage(int seed) => Deliveries.Beside($"package {seed}", data =>
    {
        var random = new Random(seed);
        string[] odd =
            ["../../bait.json", "Packed/../../../bait.png", "..\\..\\bait.ogg", Path.Combine(data, "../bait.glb"), "Theirs", "", "a\0"];
        const string campaign = """{"Author":"A","Chapters":[{"Name":"One","Levels":[{"Name":"A"}]}],"Other":[{"Name":"B"}]}""";
        (string Name, string Text)[] sound =
            [("campaign.json", campaign), ("A/level.json", """{"Version":"1.5.0"}"""), ("A/block.json", "{}")];
        // The query is lazy and draws from random while it is enumerated, so a second pass over it
        // would give other files.
        var files = sound.Select(file =>
        {
            // One file in eight gets an odd path, and each text gets zero to two changes.
            var path = random.Next(8) == 0 ? Pick(odd, random) : "Packed/" + file.Name;
            return (path, Encoding.UTF8.GetBytes(Mutate(file.Text, random.Next(3), random)));
        });
        var package = Deliveries.Package(files);
        Deliveries.Unpack(data, random.Next(2) == 0 ? Damage(package, random) : package);
    });

    public static HostileCase OfOldData(int seed) => new($"old {seed}", data =>
    {
        var random = new Random(seed);
        var old = Mutate($"{{{Pick(oldLevels, random)},{OldGroups}}}", random.Next(1, 5), random);
        new HostileLevel().WriteTo(data);
        Deliveries.Write(data, "Level.json", old);
        // The last file written gets one change for odd seeds and none for even ones.
        Deliveries.Write(data, "meta.json",
            Mutate("{'Thumbnail':'cGljdHVyZQ==','Chapters':[{'Name':'One','Levels':[{'Name':'Level'}]}]}", seed % 2, random));
        return ["--level", "Other/Level"];
    });

    private static HostileLevel OneOf(string campaigns, Random random)
    {
        var all = Directory.GetFiles(campaigns, "level.json", SearchOption.AllDirectories);
        // The file system promises no order, so the paths are sorted before one is picked by
        // number. Otherwise a seed could mean another level on another machine.
        var folder = Path.GetDirectoryName(all.Order(StringComparer.Ordinal).ElementAt(random.Next(all.Length)))!;
        var level = new HostileLevel();
        foreach (var file in Directory.GetFiles(folder, "*.json", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            // A block.json gets 1 to 29 changes. For other files the integer division gives 1 only
            // if 7 is drawn, so one in eight gets a single change.
            var changes = Path.GetFileName(file) == "block.json" ? random.Next(1, 30) : random.Next(8) / 7;
            level.With(Path.GetRelativePath(folder, file), Mutate(File.ReadAllText(file), changes, random));
        }

        foreach (var file in Directory.GetFiles(folder, "*.ogg"))
            level.With(Path.GetFileName(file), Damage(File.ReadAllBytes(file), random));
        return level;
    }

    public static HostileCase OfScript(int seed) => HostileCase.Of($"script {seed}", () =>
    {
        using var host = new HeadlessHost();
        var random = new Random(seed);
        var level = new HostileLevel();
        level.With(RandomScript.Sound, File.ReadAllBytes(Path.Combine(Showcase, "Scripts", RandomScript.Sound)));
        var written = Directory.GetFiles(Path.Combine(Showcase, "Scripts", "scripts")).Order(StringComparer.Ordinal).ToArray();
        for (var i = 0; i < 8; i++)
        {
            // The first two scripts are written ones, the other six are generated. Their numbers
            // run on from seed to seed: seed 3 uses 18 to 23 and seed 4 begins at 24, so that
            // successive seeds go through all first actions.
            var script = i < 2 ? File.ReadAllText(Pick(written, random)) : new RandomScript(random).Write(seed * 6 + i - 2);
            // Scripts 0 to 3 are mutated. The last four stay as generated, so that their nodes run
            // as they were linked.
            level.With($"scripts/s{i}.json", Mutate(script, i < 4 ? random.Next(1, 4) : 0, random));

            // The volumes lie round the ball, so that the contact triggers fire.
            if (i % 2 == 0) level.Add("Block", $"scriptgraph_0_graph=s{i}", $"transform_0_position={i - 4},1,3");
            else level.Add("Trigger", $"scriptgraph_0_graph=s{i}", "transform_0_position=-1,2,1", "transform_0_scale=4,4,4");
        }

        return level;
    });

    /// <summary>Changes most of the replies that are lists, but only some of those that are an item's files.</summary>
    public static byte[] OfReply(string request, byte[] body, int seed)
    {
        // The seed depends on the path without its query, not on the order of the requests, so a
        // repeated request for the same body gets the same changes. Seed 2 gives values from 2000
        // to 2999, which no other seed shares.
        var random = new Random(seed * 1000 + request.Split('?')[0].Sum(letter => letter) % 1000);
        var isList = request.StartsWith("/api", StringComparison.Ordinal);
        // An empty body has to leave here, because Damage needs at least one byte.
        if (body.Length == 0 || random.Next(4) < (isList ? 1 : 3)) return body;
        // Only a body that begins like a JSON list or object can go to Mutate. One in six of those
        // is damaged as bytes all the same.
        if (body[0] is not ((byte)'[' or (byte)'{') || random.Next(6) == 0) return Damage(body, random);
        if (isList && random.Next(5) == 0)
        {
            var (old, odd) = Pick(oddReplies, random);
            return Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(body).Replace(old, odd));
        }

        return Encoding.UTF8.GetBytes(Mutate(Encoding.UTF8.GetString(body), random.Next(1, 4), random));
    }

    public static HostileCase OfReplay(int seed) => new($"replay {seed}", data =>
    {
        var random = new Random(seed);
        var replay = new ReplayFile { Version = Application.Version, Campaign = "Theirs", Level = "Level", WorkshopId = -1 };
        // Only four different IDs exist, so with 300 entities each of them occurs 75 times.
        replay.EntityIds = [.. Enumerable.Range(0, Pick([1, 1, 2, 4, 300], random)).Select(i => $"p{i % 4 + 1}")];
        for (var i = 0; i < 100; i++)
            replay.Snapshots.Add(new Snapshot(i * 0.02f + Number(), Array.ConvertAll(replay.EntityIds, _ => new State(Point(), Point()))));

        var bytes = ReplaySeriliazer.Write(replay);
        for (var changes = random.Next(3); changes > 0; changes--) bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
        new HostileLevel().With("theirs.rpl", random.Next(10) == 0 ? bytes[..random.Next(bytes.Length)] : bytes).WriteTo(data);
        return ["--replay", Path.Combine(HostileLevel.FolderIn(data), "theirs.rpl")];

        Vector3 Point() => new(Number(), 1 + Number(), Number());
        // One number in 400 is odd. A snapshot takes one for its time and six for each entity, so
        // a replay with one entity draws 700 and gets about two odd ones.
        float Number() => random.Next(400) == 0 ? Pick([9e6f, -9e6f, 1e-30f, 5000, -1, 1e38f], random) : 0;
    });

    private static byte[] Damage(byte[] bytes, Random random)
    {
        // Overwrites one to seven bytes in the caller's own array, which must not be empty. One
        // result in ten is also cut off at a random length, possibly to nothing.
        for (var changes = random.Next(1, 8); changes > 0; changes--) bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
        return random.Next(10) == 0 ? bytes[..random.Next(bytes.Length)] : bytes;
    }

    /// <summary>Changes numbers in the model's JSON and adjusts the lengths, so that the file as a whole stays valid.</summary>
    private static byte[] MutateModel(byte[] glb, Random random)
    {
        // A GLB file has a header of 12 bytes, then the length of the JSON chunk at 12, its type
        // at 16 and its text from 20 on.
        var length = BinaryPrimitives.ReadInt32LittleEndian(glb.AsSpan(12));
        var root = JObject.Parse(Encoding.UTF8.GetString(glb, 20, length));
        var numbers = root.Descendants().OfType<JValue>().Where(value => value.Type is JTokenType.Integer or JTokenType.Float).ToArray();
        for (var changes = random.Next(1, 4); changes > 0; changes--)
        {
            var number = Pick(numbers, random);
            // Half of the new values are 0 to 5, which can still pass for an index in the model;
            // the others are extreme.
            number.Value = random.Next(2) == 0 ? random.Next(6) : ((JValue)JToken.Parse(Pick(Extremes.Numbers, random))).Value;
        }

        // Chunks must have a length divisible by four. Three spaces are added and the excess is
        // cut, so only spaces are lost: 102 bytes become 105 and then 104.
        var text = Encoding.UTF8.GetBytes(root + "   ");
        text = text[..(text.Length / 4 * 4)];
        var size = BitConverter.GetBytes(glb.Length - length + text.Length);
        // Keeps the magic number and version, then puts in both new lengths, the old chunk type,
        // the new text and whatever followed the JSON chunk.
        return [.. glb[..8], .. size, .. BitConverter.GetBytes(text.Length), .. glb[16..20], .. text, .. glb[(20 + length)..]];
    }

    private static string Mutate(string json, int changes, Random random)
    {
        // The text must hold an object or a list, because the cast fails for a bare value.
        var root = (JContainer)JToken.Parse(json);
        // The values are collected anew each time, since the previous change may have removed or
        // copied some. The loop ends early when none are left.
        for (; changes > 0 && root.Descendants().OfType<JValue>().ToArray() is { Length: > 0 } values; changes--)
        {
            var value = Pick(values, random);
            // The nearest list entry around the value: for "A" in [{"Name":"A"}] it is the whole
            // object. Outside a list it is null, and cases 0 and 1 then change nothing.
            var entry = value.Ancestors().FirstOrDefault(token => token.Parent is JArray);
            switch (random.Next(10))
            {
                case 0:
                    entry?.Remove();
                    break;
                case 1:
                    for (var copies = Pick([1, 20], random); copies > 0; copies--) entry?.AddAfterSelf(entry.DeepClone());
                    break;
                case 2 or 3:
                    // Takes the value of a random property with the same name, which fits in type
                    // more often than an arbitrary one. The value itself is among the choices, so
                    // the list is never empty.
                    value.Value = Pick(Array.FindAll(values, other => Key(other) == Key(value)), random).Value;
                    break;
                case 4:
                    value.Value = random.Next(3) == 0 ? null : Pick(Extremes.Texts, random);
                    break;
                default:
                    // Replaces about half of the numbers within the text, so "2, 1, 2" may become
                    // "2, 1e38, 2". The result is stored as a string, even where the value was a
                    // JSON number.
                    value.Value =
                        Extremes.Number.Replace($"{value.Value}", old => random.Next(2) == 0 ? old.Value : Pick(Extremes.Numbers, random));
                    break;
            }
        }

        return root.ToString();

        static string? Key(JValue value) => (value.Parent as JProperty)?.Name;
    }

    /// <summary>
    /// The array must not be empty, or the index is out of range.
    /// </summary>
    private static T Pick<T>(T[] all, Random random) => all[random.Next(all.Length)];
}
