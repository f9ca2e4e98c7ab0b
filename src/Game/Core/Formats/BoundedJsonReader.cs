using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Gives up on a record that would fill the memory: three letters in a file make a whole object.</summary>
internal sealed class BoundedJsonReader(TextReader text) : JsonTextReader(text)
{
    /// <summary>Enough for the most blocks that a level can have.</summary>
    private const int MostTokens = 2_000_000;

    private int tokens;

    /// <summary>Reads a stranger's record and closes the text.</summary>
    public static T? Read<T>(TextReader text, JsonSerializerSettings settings)
    {
        using var reader = new BoundedJsonReader(text) { PropertyNameTable = new DefaultJsonNameTable() };
        return JsonSerializer.Create(settings).Deserialize<T>(reader);
    }

    public override bool Read() => ++tokens <= MostTokens ? base.Read() : throw new InvalidDataException("The file holds too much.");
}
