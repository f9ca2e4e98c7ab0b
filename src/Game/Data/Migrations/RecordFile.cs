using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Data;

/// <summary>A file that holds one whole JSON object of a size that can be converted, and whose keys tell which form it has.</summary>
internal sealed class RecordFile
{
    /// <summary>
    /// What a file may cost. Each token weighs the memory it takes and the indentation it will be written with, so a small file that
    /// nests deeply is heavy too. A level of 10,000 blocks with all their attributes weighs about 20 million.
    /// </summary>
    private const long Heaviest = 50_000_000;
    private const int TokenWeight = 16;

    /// <summary>It only lists names.</summary>
    private const long HeaviestCampaign = 1_000_000;

    private static readonly JsonSerializerSettings settings = JsonProfiles.Catalogue();

    private readonly HashSet<string> keys = new(StringComparer.OrdinalIgnoreCase);

    public RecordFile(string path, byte[] content)
    {
        Path = path;
        Content = content;
        Survey();
    }

    public string Path { get; }
    public byte[] Content { get; }

    private string Name => System.IO.Path.GetFileName(Path);

    /// <summary>Throws for a file that ends too early, or that could grow beyond measure when it is written anew.</summary>
    public static void Check(string path) => _ = new RecordFile(path, PlainFile.Read(path));

    /// <summary>In whichever encoding the file names at its start.</summary>
    public static StreamReader Open(byte[] content) => new(new MemoryStream(content));

    public bool Has(params string[] anyOf) => keys.Overlaps(anyOf);

    /// <summary>Reading it as that record would leave something out. A name and a type are told by the file's place as well.</summary>
    public bool HoldsMoreThan<T>()
    {
        var known = ((JsonObjectContract)settings.ContractResolver!.ResolveContract(typeof(T))).Properties;
        return keys.Any(key => key is not ("Name" or "Type") && known.GetClosestMatchProperty(key) is not { Ignored: false });
    }

    public T As<T>()
    {
        using var reader = new HandEditedJsonReader(Open(Content));
        return JsonSerializer.Create(settings).Deserialize<T>(reader)!;
    }

    /// <summary>None when it is another kind of record.</summary>
    public T? AsOrNone<T>() where T : class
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

    /// <summary>All that it holds, known or not, with another version.</summary>
    public JObject WithVersion(Version version)
    {
        var record = As<JObject>();
        foreach (var old in record.Properties().Where(property => property.Name.InvariantIgnore("Version")).ToList()) old.Remove();
        record["Version"] = version.ToString();
        return record;
    }

    private void Survey()
    {
        using var reader = new HandEditedJsonReader(Open(Content))
        {
            MaxDepth = settings.MaxDepth,
            DateParseHandling = DateParseHandling.None,
        };
        var heaviest = Name.InvariantIgnore("campaign.json") ? HeaviestCampaign : Heaviest;
        var weight = 0L;
        var closed = false;
        while (reader.Read())
        {
            weight += TokenWeight + reader.Depth;
            if (weight > heaviest) throw new InvalidDataException($"[{Name}] holds too much.");
            if (reader is { TokenType: JsonToken.PropertyName, Depth: 1 }) keys.Add((string)reader.Value!);
            closed |= reader is { TokenType: JsonToken.EndObject, Depth: 0 };
        }

        if (!closed) throw new InvalidDataException($"[{Name}] holds no whole record.");
    }
}
