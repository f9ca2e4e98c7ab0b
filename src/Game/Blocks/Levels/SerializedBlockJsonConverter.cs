using System.Globalization;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Rollendra.Game.Blocks;

/// <summary>Reads stored blocks faster than the library's own converter, since levels contain thousands of them.</summary>
internal sealed class SerializedBlockJsonConverter : JsonConverter<SerializedBlock>
{
    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, SerializedBlock? value, JsonSerializer serializer) =>
        throw new NotSupportedException();

    public override SerializedBlock? ReadJson(
        JsonReader reader, Type objectType, SerializedBlock? existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected(reader);

        var attributes = new List<KeyValuePair<string, string>>(16);
        string? name = null, guid = null, id = null;
        var group = false;
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            switch ((string)reader.Value!)
            {
                case "Name": name = ReadText(reader); break;
                case "GUID": guid = ReadText(reader); break;
                case "ID": id = ReadText(reader); break;
                case "Group": group = bool.TryParse(ReadText(reader), out var isGroup) && isGroup; break;
                case "Attributes": ReadAttributes(reader, attributes); break;
                default: reader.Skip(); break;
            }
        }

        var block = SerializedBlock.FromPairs(attributes);
        block.Name = name;
        block.GUID = guid;
        block.ID = id;
        block.Group = group;
        return block;
    }

    /// <summary>Reads the attributes of a block, and leaves out those whose value is null.</summary>
    private static void ReadAttributes(JsonReader reader, List<KeyValuePair<string, string>> attributes)
    {
        if (!reader.Read() || reader.TokenType == JsonToken.Null) return;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected(reader);

        // Levels repeat the same few keys, so the reader can reuse their strings.
        var names = (reader as JsonTextReader)?.PropertyNameTable as DefaultJsonNameTable;
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            var key = (string)reader.Value!;
            names?.Add(key);
            if (ReadText(reader) is { } value) attributes.Add(new(key, value));
        }
    }

    /// <summary>Turns values of other types into text, so that one wrong value doesn't make the whole level unreadable.</summary>
    private static string? ReadText(JsonReader reader)
    {
        reader.Read();
        return reader.TokenType switch
        {
            JsonToken.StartObject or JsonToken.StartArray => JToken.Load(reader).ToString(Formatting.None),
            JsonToken.Null => null,
            _ => Convert.ToString(reader.Value, CultureInfo.InvariantCulture),
        };
    }

    private static JsonSerializationException Unexpected(JsonReader reader) =>
        new($"Unexpected {reader.TokenType} in a block. Path '{reader.Path}'.");
}
