namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static IEnumerable<T> Yield<T>(this T item) => [item];

    public static IEnumerable<T> concatIterator<T>(T extraElement, IEnumerable<T> source, bool insertAtStart) =>
        insertAtStart ? source.Prepend(extraElement) : source.Append(extraElement);

    public static IEnumerable<T> Disinclude<T>(this IEnumerable<T> e, T value) =>
        e.Where(element => !EqualityComparer<T>.Default.Equals(element, value));

    public static IEnumerable<T> OfType<T>(this IEnumerable<T> items, Type ofType) => items.Where(item => ofType.IsInstanceOfType(item));

    /// <summary>All but the last few. The source is read whole at the first step, so it may change afterwards.</summary>
    public static IEnumerable<T> Drop<T>(this IEnumerable<T> source, int count)
    {
        foreach (var element in source.ToList().SkipLast(count)) yield return element;
    }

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

    // These are no extensions, as the base library has some of their names.
    public static IEnumerable<T> DistinctBy<T, TKey>(IEnumerable<T> source, Func<T, TKey> keySelector) =>
        Enumerable.DistinctBy(source, keySelector);

    /// <summary>The length is counted at the call.</summary>
    public static IEnumerable<T> SkipLast<T>(IEnumerable<T> source, int N) => source.Take(source.Count() - Math.Max(N, 0));

    /// <summary>The length is counted at the call.</summary>
    public static IEnumerable<T> TakeLast<T>(IEnumerable<T> source, int N) => source.Skip(source.Count() - Math.Max(N, 0));
}
