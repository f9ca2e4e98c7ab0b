using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using ErrorEventArgs = Newtonsoft.Json.Serialization.ErrorEventArgs;

namespace Rollendra.Game.Data;

/// <summary>A record that strangers write; it remembers what of it made no sense.</summary>
internal interface IForgivingRecord
{
    List<string> Problems { get; }

    /// <summary>The file holds more than the record.</summary>
    bool IsIncomplete { get; set; }
}

/// <summary>Leaves out a value or list entry of the wrong kind, and reads the rest of the record.</summary>
internal sealed class ForgivingJsonConverter : JsonConverter
{
    /// <summary>With more the record fails as a whole: each costs an exception, at every start.</summary>
    private const int MostProblems = 100;

    /// <summary>Twice what the longest campaign needs. The record is held whole for a moment, at some hundred bytes a token.</summary>
    private const int MostTokens = 50_000;

    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => typeof(IForgivingRecord).IsAssignableFrom(objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;

        (reader as BoundedJsonReader)?.AllowOnly(MostTokens);

        // A text that is no JSON at all still fails here, as a whole.
        using var members = JObject.Load(reader).CreateReader();
        var record = (IForgivingRecord)Activator.CreateInstance(objectType)!;
        void LeaveOut(object? sender, ErrorEventArgs error)
        {
            if (record.Problems.Count >= MostProblems) return;
            record.Problems.Add(error.ErrorContext.Error.Message);
            error.ErrorContext.Handled = true;
        }

        serializer.Error += LeaveOut;
        serializer.Populate(members, record);
        serializer.Error -= LeaveOut;
        return record;
    }
}
