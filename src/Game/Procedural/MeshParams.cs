namespace Rollendra.Game.Procedural;

/// <summary>The parameters of a piece by their names, in the order in which they were given.</summary>
public sealed class MeshParams(IReadOnlyDictionary<string, object> values)
{
    public Pair[] Pairs = [.. values.Select(entry => new Pair(entry.Key, entry.Value))];

    public sealed record Pair(string key, object value);
}
