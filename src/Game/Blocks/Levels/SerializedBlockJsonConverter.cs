using Newtonsoft.Json;

namespace Rollendra.Game.Blocks;

/// <summary>Reads stored blocks without the detours that the library makes for classes with a constructor: levels hold thousands.</summary>
internal sealed class SerializedBlockJsonConverter : JsonConverter<SerializedBlock>
{
    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, SerializedBlock? value, JsonSerializer serializer) => throw new NotSupportedException();

    public override SerializedBlock? ReadJson(
        JsonReader reader, Type objectType, SerializedBlock? existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected(reader);

        var attributes = new List<KeyValuePair<string, string>>(16);
        var (name, guid, id, group) = ((string?)null, (string?)null, (string?)null, false);
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            switch ((string)reader.Value!)
            {
                case "Name": name = reader.ReadAsString(); break;
                case "GUID": guid = reader.ReadAsString(); break;
                case "ID": id = reader.ReadAsString(); break;
                case "Group": group = reader.ReadAsBoolean() ?? false; break;
                case "Attributes": ReadAttributes(reader, attributes); break;
                default: reader.Skip(); break;
            }
        }

        var block = SerializedBlock.FromPairs(attributes);
        (block.Name, block.GUID, block.ID, block.Group) = (name, guid, id, group);
        return block;
    }

    private static void ReadAttributes(JsonReader reader, List<KeyValuePair<string, string>> attributes)
    {
        if (!reader.Read() || reader.TokenType == JsonToken.Null) return;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected(reader);

        // The same few keys stand in every block; the reader then needn't make them anew.
        var names = (reader as JsonTextReader)?.PropertyNameTable as DefaultJsonNameTable;
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            var key = (string)reader.Value!;
            names?.Add(key);
            if (reader.ReadAsString() is { } value) attributes.Add(new(key, value));
        }
    }

    private static JsonSerializationException Unexpected(JsonReader reader) =>
        new($"Unexpected {reader.TokenType} in a block. Path '{reader.Path}'.");
}
