using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Data;

/// <summary>A file that contains a JSON object. The constructor throws if the file is incomplete or too large to be migrated.</summary>
internal sealed class RecordFile
{
    /// <summary>Maximum estimated size of a file, in characters. A level with 10,000 blocks needs up to 20 million.</summary>
    private const long MaxSize = 50_000_000;

    /// <summary>Maximum size of "campaign.json". It is much smaller than a level, because it only lists the names of levels.</summary>
    private const long MaxCampaignSize = 1_000_000;

    /// <summary>Estimated length of a JSON token without its indentation, in characters.</summary>
    private const int TokenSize = 16;

    private static readonly JsonSerializerSettings settings = JsonProfiles.Catalogue();

    private readonly HashSet<string> keys = new(StringComparer.OrdinalIgnoreCase);

    public RecordFile(string path, byte[] content)
    {
        Path = path;
        Content = content;
        CheckSizeAndListKeys();
    }

    public string Path { get; }
    public byte[] Content { get; }

    private string Name => System.IO.Path.GetFileName(Path);

    /// <summary>Throws if the file is incomplete or too large to be loaded and saved again.</summary>
    public static void Validate(string path) => _ = new RecordFile(path, PlainFile.Read(path));

    /// <summary>Opens a text file. Detects the encoding from the byte order mark. The default is UTF-8.</summary>
    public static StreamReader Open(byte[] content) => new(new MemoryStream(content));

    public bool HasAnyKey(params string[] candidates) => keys.Overlaps(candidates);

    /// <summary>Whether the file has keys that <typeparamref name="T"/> lacks. Ignores those that only repeat the file's path.</summary>
    public bool HasKeysUnknownTo<T>()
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

    /// <summary>Returns null if the file contains a different kind of record.</summary>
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

    /// <summary>Returns the whole record, including unknown keys, with another version.</summary>
    public JObject WithVersion(Version version)
    {
        var record = As<JObject>();
        var oldVersions = record.Properties().Where(property => property.Name.InvariantIgnore("Version")).ToList();
        foreach (var old in oldVersions) old.Remove();
        record["Version"] = version.ToString();
        return record;
    }

    /// <summary>Collects the top-level keys. Throws if the file is incomplete or too large.</summary>
    private void CheckSizeAndListKeys()
    {
        using var reader = new HandEditedJsonReader(Open(Content))
        {
            MaxDepth = settings.MaxDepth,
            DateParseHandling = DateParseHandling.None,
        };
        var isCampaign = Name.InvariantIgnore("campaign.json");
        var maxSize = isCampaign ? MaxCampaignSize : MaxSize;
        var size = 0L;
        var isComplete = false;
        while (reader.Read())
        {
            // Files are saved with indentation, so a small file with deeply nested objects can become huge.
            size += TokenSize + reader.Depth;
            if (size > maxSize) throw new InvalidDataException($"[{Name}] holds too much.");
            if (reader is { TokenType: JsonToken.PropertyName, Depth: 1 }) keys.Add((string)reader.Value!);
            if (reader is { TokenType: JsonToken.EndObject, Depth: 0 }) isComplete = true;
        }

        if (!isComplete) throw new InvalidDataException($"[{Name}] holds no whole record.");
    }
}
