using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using ErrorEventArgs = Newtonsoft.Json.Serialization.ErrorEventArgs;

namespace Rollendra.Game.Data;

/// <summary>A record that may come from another player. It is loaded even if some of its values are invalid.</summary>
internal interface IForgivingRecord
{
    /// <summary>The error messages of the values that couldn't be read.</summary>
    List<string> Problems { get; }

    /// <summary>Whether the file contains data that this record lacks, so that it has to be backed up before the record is saved.</summary>
    bool NeedsBackup { get; set; }
}

/// <summary>Reads an <see cref="IForgivingRecord"/>. Skips invalid values and list entries.</summary>
internal sealed class ForgivingJsonConverter : JsonConverter
{
    /// <summary>If more values are invalid, the record is rejected: each one costs an exception, which slows down every start.</summary>
    private const int MaxProblems = 100;

    /// <summary>Maximum number of JSON tokens, twice that of the longest campaign. Each one takes at least 100 bytes of memory.</summary>
    private const int MaxTokens = 50_000;

    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => typeof(IForgivingRecord).IsAssignableFrom(objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

    /// <summary>Reads a record without its invalid values. Adds an error message for each of them to the record.</summary>
    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null) return null;

        (reader as BoundedJsonReader)?.AllowOnly(MaxTokens);

        // Throws for text that isn't JSON at all.
        using var members = JObject.Load(reader).CreateReader();
        var record = (IForgivingRecord)Activator.CreateInstance(objectType)!;
        void SkipInvalidValue(object? sender, ErrorEventArgs error)
        {
            // An error that isn't marked as handled makes Populate throw.
            if (record.Problems.Count >= MaxProblems) return;
            record.Problems.Add(error.ErrorContext.Error.Message);
            error.ErrorContext.Handled = true;
        }

        serializer.Error += SkipInvalidValue;
        serializer.Populate(members, record);
        serializer.Error -= SkipInvalidValue;
        return record;
    }
}
