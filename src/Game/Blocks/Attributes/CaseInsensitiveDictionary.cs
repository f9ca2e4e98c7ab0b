namespace Rollendra.Game.Blocks;

/// <summary>A dictionary that ignores the case of its keys.</summary>
public class CaseInsensitiveDictionary<V> : Dictionary<string, V>
{
    public CaseInsensitiveDictionary() : base(StringComparer.OrdinalIgnoreCase)
    {
    }

    public CaseInsensitiveDictionary(IDictionary<string, V> source) : base(source, StringComparer.OrdinalIgnoreCase)
    {
    }
}
