/*
 * A dictionary whose string keys match regardless of case.
 */
namespace Rollendra.Game.Blocks;

public class CaseInsensitiveDictionary<V> : Dictionary<string, V>
{
    public CaseInsensitiveDictionary() : base(StringComparer.OrdinalIgnoreCase)
    {
    }

    /// <summary>
    /// Throws an ArgumentException if two source keys differ only in case.
    /// </summary>
    public CaseInsensitiveDictionary(IDictionary<string, V> source) : base(source, StringComparer.OrdinalIgnoreCase)
    {
    }
}
