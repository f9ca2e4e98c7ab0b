using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>
/// Serializes a node as "Item" and "Children". Replaces the default deserializer, which is recursive: an exception deep inside the tree of
/// a downloaded level could make it overflow the stack.
/// </summary>
internal sealed class TreeNodeJsonConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => typeof(IStoredTree).IsAssignableFrom(objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) =>
        Write(writer, (IStoredTree)value!, serializer);

    /// <summary>Reads the tree with a stack instead of recursion, because malicious files can be deeply nested.</summary>
    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;
        if (reader.TokenType != JsonToken.StartObject) throw Unexpected(reader);

        // ReadProperty reads an "Item" completely, but stops after the opening bracket of "Children". So this loop gets the braces of each
        // child, and then the closing bracket.
        var root = (IStoredTree)Activator.CreateInstance(objectType, [null])!;
        var openNodes = new Stack<IStoredTree>([root]);
        while (openNodes.Count > 0)
        {
            if (!reader.Read()) throw Unexpected(reader);
            switch (reader.TokenType)
            {
                case JsonToken.PropertyName:
                    ReadProperty(reader, openNodes.Peek(), serializer);
                    break;
                case JsonToken.StartObject:
                    openNodes.Push(openNodes.Peek().AddChild());
                    break;
                case JsonToken.EndObject:
                    openNodes.Pop();
                    break;
                case JsonToken.EndArray:
                    break;
                default:
                    throw Unexpected(reader);
            }
        }

        return root;
    }

    private static void Write(JsonWriter writer, IStoredTree node, JsonSerializer serializer)
    {
        writer.WriteStartObject();
        if (!OmitsItem(node, serializer))
        {
            writer.WritePropertyName("Item");
            serializer.Serialize(writer, node.Item, node.ItemType);
        }

        if (node.ShouldSerializeChildren())
        {
            writer.WritePropertyName("Children");
            writer.WriteStartArray();
            foreach (var child in node.Children) Write(writer, child, serializer);
            writer.WriteEndArray();
        }

        writer.WriteEndObject();
    }

    /// <summary>Whether the item is a default value and the settings ignore default values.</summary>
    private static bool OmitsItem(IStoredTree node, JsonSerializer serializer)
    {
        if (!serializer.DefaultValueHandling.HasFlag(DefaultValueHandling.Ignore)) return false;
        if (node.Item is null) return true;
        return node.ItemType.IsValueType && node.Item.Equals(Activator.CreateInstance(node.ItemType));
    }

    /// <summary>Reads "Item", skips unknown properties, and stops after the opening bracket of "Children".</summary>
    private static void ReadProperty(JsonReader reader, IStoredTree node, JsonSerializer serializer)
    {
        var name = (string)reader.Value!;
        reader.Read();
        if (name.Equals("Item", StringComparison.OrdinalIgnoreCase))
        {
            node.Item = serializer.Deserialize(reader, node.ItemType);
        }
        else if (name.Equals("Children", StringComparison.OrdinalIgnoreCase))
        {
            if (reader.TokenType is not (JsonToken.StartArray or JsonToken.Null)) throw Unexpected(reader);
        }
        else
        {
            reader.Skip();
        }
    }

    private static JsonSerializationException Unexpected(JsonReader reader) =>
        new($"Unexpected {reader.TokenType} in a tree. Path '{reader.Path}'.");
}
