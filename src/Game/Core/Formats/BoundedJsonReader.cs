using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>JSON reader with a limit for untrusted files. A small file could otherwise fill the memory with empty objects.</summary>
/// <param name="maxTokens">Maximum number of JSON tokens: names, values and brackets.</param>
internal sealed class BoundedJsonReader(TextReader text, int maxTokens) : HandEditedJsonReader(text)
{
    private int tokensLeft = maxTokens;

    /// <summary>Lowers the limit for the rest of the file. For records that are always small.</summary>
    public void AllowOnly(int tokens) => tokensLeft = Math.Min(tokensLeft, tokens);

    /// <summary>Deserializes an untrusted record and closes the text reader. Throws if the record exceeds the limit.</summary>
    public static T? Read<T>(TextReader text, JsonSerializerSettings settings, int maxTokens)
    {
        using var reader = new BoundedJsonReader(text, maxTokens) { PropertyNameTable = new DefaultJsonNameTable() };
        return JsonSerializer.Create(settings).Deserialize<T>(reader);
    }

    public override bool Read()
    {
        if (tokensLeft <= 0) throw new InvalidDataException("The file holds too much.");
        tokensLeft--;
        return base.Read();
    }
}
