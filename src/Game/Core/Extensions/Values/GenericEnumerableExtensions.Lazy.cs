namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    /// <summary>Puts the element before the one at the position. There has to be one: nothing is appended.</summary>
    public static IEnumerable<T> InsertAtIndex<T>(this IEnumerable<T> source, T element, int index)
    {
        ArgumentNullException.ThrowIfNull(source);
        var at = 0;
        foreach (var present in source)
        {
            if (at++ == index) yield return element;
            yield return present;
        }
    }

    public static IEnumerable<T> RemoveAtIndex<T>(this IEnumerable<T> source, int index)
    {
        ArgumentNullException.ThrowIfNull(source);
        foreach (var element in source.Where((_, at) => at != index)) yield return element;
    }

    /// <summary>Exactly so many elements: cut off, or filled up with zeros or nulls.</summary>
    public static IEnumerable<T?> PadRight<T>(this IEnumerable<T> source, int length)
    {
        var count = 0;
        foreach (var element in source.Take(length))
        {
            count++;
            yield return element;
        }

        for (; count < length; count++) yield return default;
    }

    /// <summary>Takes away one equal element for each excepted one; further ones stay.</summary>
    public static IEnumerable<T> ExceptWithDuplicates<T>(this IEnumerable<T> original, IEnumerable<T> except)
    {
        var rest = original.ToList();
        foreach (var element in except) rest.Remove(element);
        foreach (var element in rest) yield return element;
    }

    // Not an extension, as the base library has one of this name.
    public static IEnumerable<T> DistinctBy<T, TKey>(IEnumerable<T> source, Func<T, TKey> keySelector) =>
        Enumerable.DistinctBy(source, keySelector);
}
