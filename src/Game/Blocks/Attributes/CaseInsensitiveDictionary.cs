namespace Rollendra.Game.Blocks;

/// <summary>Finds its entries whatever the letter case of their names.</summary>
public class CaseInsensitiveDictionary<V> : Dictionary<string, V>
{
    public CaseInsensitiveDictionary() : base(StringComparer.OrdinalIgnoreCase)
    {
    }

    public CaseInsensitiveDictionary(IDictionary<string, V> source) : base(source, StringComparer.OrdinalIgnoreCase)
    {
    }
}
