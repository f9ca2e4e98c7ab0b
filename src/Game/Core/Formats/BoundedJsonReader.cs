using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Gives up on a record that would fill the memory: three letters in a file make a whole object.</summary>
/// <param name="mostTokens">Names, values and brackets.</param>
internal sealed class BoundedJsonReader(TextReader text, int mostTokens) : HandEditedJsonReader(text)
{
    private int tokensLeft = mostTokens;

    /// <summary>For a kind of record that is never as large as the file could be.</summary>
    public void AllowOnly(int tokens) => tokensLeft = Math.Min(tokensLeft, tokens);

    /// <summary>Reads a stranger's record and closes the text.</summary>
    public static T? Read<T>(TextReader text, JsonSerializerSettings settings, int mostTokens)
    {
        using var reader = new BoundedJsonReader(text, mostTokens) { PropertyNameTable = new DefaultJsonNameTable() };
        return JsonSerializer.Create(settings).Deserialize<T>(reader);
    }

    public override bool Read() => tokensLeft-- > 0 ? base.Read() : throw new InvalidDataException("The file holds too much.");
}
