using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Data;

/// <summary>A file with one JSON object, complete and not too large to be converted. Its keys tell which form it has.</summary>
internal sealed class RecordFile
{
    /// <summary>
    /// The limit for a file's weight. Each token weighs the memory it takes, plus its depth, because it will be written with indentation:
    /// so a small file that nests deeply is heavy too. A level of 10,000 blocks with all their attributes weighs about 20 million.
    /// </summary>
    private const long MaxWeight = 50_000_000;
    private const int TokenWeight = 16;

    /// <summary>Much lower, since a campaign only lists names.</summary>
    private const long MaxCampaignWeight = 1_000_000;

    private static readonly JsonSerializerSettings settings = JsonProfiles.Catalogue();

    private readonly HashSet<string> keys = new(StringComparer.OrdinalIgnoreCase);

    public RecordFile(string path, byte[] content)
    {
        Path = path;
        Content = content;
        CheckAndListKeys();
    }

    public string Path { get; }
    public byte[] Content { get; }

    private string Name => System.IO.Path.GetFileName(Path);

    /// <summary>Throws if the file is incomplete, or if it could become far too large when it is written again.</summary>
    public static void Check(string path) => _ = new RecordFile(path, PlainFile.Read(path));

    /// <summary>Uses the encoding that the file's first bytes name, or else UTF-8.</summary>
    public static StreamReader Open(byte[] content) => new(new MemoryStream(content));

    public bool Has(params string[] anyOf) => keys.Overlaps(anyOf);

    /// <summary>Whether the record type lacks any of the file's keys. Name and type don't count: the file's path tells them.</summary>
    public bool HoldsMoreThan<T>()
    {
        var properties = ((JsonObjectContract)settings.ContractResolver!.ResolveContract(typeof(T))).Properties;
        return !keys.All(IsKnown);

        bool IsKnown(string key) => key is "Name" or "Type" || properties.GetClosestMatchProperty(key) is { Ignored: false };
    }

    public T As<T>()
    {
        using var reader = new HandEditedJsonReader(Open(Content));
        return JsonSerializer.Create(settings).Deserialize<T>(reader)!;
    }

    /// <summary>Null if the file holds another kind of record.</summary>
    public T? AsOrNull<T>() where T : class
    {
        try
        {
            return As<T>();
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>The whole record, including unknown keys, but with another version.</summary>
    public JObject WithVersion(Version version)
    {
        var record = As<JObject>();
        var oldVersions = record.Properties().Where(property => property.Name.InvariantIgnore("Version")).ToList();
        foreach (var old in oldVersions) old.Remove();
        record["Version"] = version.ToString();
        return record;
    }

    /// <summary>Reads the whole file once, to learn its outermost keys and to refuse it if it is incomplete or too large.</summary>
    private void CheckAndListKeys()
    {
        using var reader = new HandEditedJsonReader(Open(Content))
        {
            MaxDepth = settings.MaxDepth,
            DateParseHandling = DateParseHandling.None,
        };
        var heaviest = Name.InvariantIgnore("campaign.json") ? MaxCampaignWeight : MaxWeight;
        var weight = 0L;
        var isComplete = false;
        while (reader.Read())
        {
            weight += TokenWeight + reader.Depth;
            if (weight > heaviest) throw new InvalidDataException($"[{Name}] holds too much.");
            if (reader is { TokenType: JsonToken.PropertyName, Depth: 1 }) keys.Add((string)reader.Value!);
            if (reader is { TokenType: JsonToken.EndObject, Depth: 0 }) isComplete = true;
        }

        if (!isComplete) throw new InvalidDataException($"[{Name}] holds no whole record.");
    }
}
