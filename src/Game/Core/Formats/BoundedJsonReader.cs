using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Stops reading a record that would fill the memory: three characters in a file, "{},", can become a whole object.</summary>
/// <param name="mostTokens">How many names, values and brackets may be read.</param>
internal sealed class BoundedJsonReader(TextReader text, int mostTokens) : HandEditedJsonReader(text)
{
    private int tokensLeft = mostTokens;

    /// <summary>Lowers the limit, for a kind of record that is always small.</summary>
    public void AllowOnly(int tokens) => tokensLeft = Math.Min(tokensLeft, tokens);

    /// <summary>Reads a record that a stranger made, and closes the text reader.</summary>
    public static T? Read<T>(TextReader text, JsonSerializerSettings settings, int mostTokens)
    {
        using var reader = new BoundedJsonReader(text, mostTokens) { PropertyNameTable = new DefaultJsonNameTable() };
        return JsonSerializer.Create(settings).Deserialize<T>(reader);
    }

    public override bool Read()
    {
        if (tokensLeft <= 0) throw new InvalidDataException("The file holds too much.");
        tokensLeft--;
        return base.Read();
    }
}
