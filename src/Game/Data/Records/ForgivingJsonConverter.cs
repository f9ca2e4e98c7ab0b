using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using ErrorEventArgs = Newtonsoft.Json.Serialization.ErrorEventArgs;

namespace Rollendra.Game.Data;

/// <summary>A record that strangers may have written. It keeps a list of the values that could not be read.</summary>
internal interface IForgivingRecord
{
    List<string> Problems { get; }

    /// <summary>Whether the file holds something that the record lacks.</summary>
    bool IsIncomplete { get; set; }
}

/// <summary>Leaves out a value or list entry of the wrong kind, and reads the rest of the record.</summary>
internal sealed class ForgivingJsonConverter : JsonConverter
{
    /// <summary>If there are more problems, the whole record fails, because each problem costs an exception at every start.</summary>
    private const int MaxProblems = 100;

    /// <summary>Twice what the longest campaign needs. The whole record is in memory for a moment, 100 bytes or more per token.</summary>
    private const int MaxTokens = 50_000;

    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => typeof(IForgivingRecord).IsAssignableFrom(objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

    /// <summary>Reads as much of a record as possible. What can't be read is noted in the record's list of problems.</summary>
    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;

        (reader as BoundedJsonReader)?.AllowOnly(MaxTokens);

        // Throws for text that isn't JSON at all.
        using var members = JObject.Load(reader).CreateReader();
        var record = (IForgivingRecord)Activator.CreateInstance(objectType)!;
        void LeaveOut(object? sender, ErrorEventArgs error)
        {
            if (record.Problems.Count >= MaxProblems) return;
            record.Problems.Add(error.ErrorContext.Error.Message);
            error.ErrorContext.Handled = true;
        }

        serializer.Error += LeaveOut;
        serializer.Populate(members, record);
        serializer.Error -= LeaveOut;
        return record;
    }
}
