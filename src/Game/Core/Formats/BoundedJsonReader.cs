using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Stops reading a record that would fill the memory: three characters in a file, "{},", can become a whole object.</summary>
/// <param name="maxTokens">How many names, values and brackets may be read.</param>
internal sealed class BoundedJsonReader(TextReader text, int maxTokens) : HandEditedJsonReader(text)
{
    private int tokensLeft = maxTokens;

    /// <summary>Lowers the limit, for a kind of record that is always small.</summary>
    public void AllowOnly(int tokens) => tokensLeft = Math.Min(tokensLeft, tokens);

    /// <summary>Reads a record that a stranger made, and closes the text reader.</summary>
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
