/*
 * Passes colours to the hexadecimal conversions in Extensions, which keep 8 bits per channel.
 */
using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Serializes a colour as a hexadecimal string, such as "0xFF8000FF".</summary>
public sealed class ColorJsonConverter : JsonConverter
{
    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) =>
        writer.WriteValue(((Color)value!).colorToHex());

    /// <summary>
    /// A JSON null becomes opaque black, and a number fails at the cast to string.
    /// </summary>
    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) =>
        Extensions.hexToColor((string?)reader.Value);

    public override bool CanConvert(Type objectType) => objectType == typeof(Color);
}
