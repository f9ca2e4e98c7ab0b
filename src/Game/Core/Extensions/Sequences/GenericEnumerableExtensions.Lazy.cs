namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static IEnumerable<T> Yield<T>(this T item) => [item];

    public static IEnumerable<T> concatIterator<T>(T extraElement, IEnumerable<T> source, bool insertAtStart) =>
        insertAtStart ? source.Prepend(extraElement) : source.Append(extraElement);

    public static IEnumerable<T> Disinclude<T>(this IEnumerable<T> e, T value) =>
        e.Where(element => !EqualityComparer<T>.Default.Equals(element, value));

    public static IEnumerable<T> OfType<T>(this IEnumerable<T> items, Type ofType) => items.Where(item => ofType.IsInstanceOfType(item));

    /// <summary>Skips the last elements. Enumerates a copy, so the source may change during the enumeration.</summary>
    public static IEnumerable<T> Drop<T>(this IEnumerable<T> source, int count)
    {
        foreach (var element in source.ToList().SkipLast(count)) yield return element;
    }

    /// <summary>Inserts the element at the index. Does nothing if the index is behind the last element.</summary>
    public static IEnumerable<T> InsertAtIndex<T>(this IEnumerable<T> source, T element, int index)
    {
        ArgumentNullException.ThrowIfNull(source);
        var position = 0;
        foreach (var present in source)
        {
            if (position == index) yield return element;
            yield return present;
            position++;
        }
    }

    public static IEnumerable<T> RemoveAtIndex<T>(this IEnumerable<T> source, int index)
    {
        ArgumentNullException.ThrowIfNull(source);
        foreach (var element in source.Where((_, position) => position != index)) yield return element;
    }

    /// <summary>Returns exactly `length` elements. Adds default values to a shorter sequence, and truncates a longer one.</summary>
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

    /// <summary>For each element of <paramref name="except"/>, removes only one equal element, not all of them.</summary>
    public static IEnumerable<T> ExceptWithDuplicates<T>(this IEnumerable<T> original, IEnumerable<T> except)
    {
        var rest = original.ToList();
        foreach (var element in except) rest.Remove(element);
        foreach (var element in rest) yield return element;
    }

    // These aren't extension methods, because LINQ has some with the same names.
    public static IEnumerable<T> DistinctBy<T, TKey>(IEnumerable<T> source, Func<T, TKey> keySelector) =>
        Enumerable.DistinctBy(source, keySelector);

    /// <summary>Counts the elements immediately, not when the result is enumerated.</summary>
    public static IEnumerable<T> SkipLast<T>(IEnumerable<T> source, int N) => source.Take(source.Count() - Math.Max(N, 0));

    /// <summary>Counts the elements immediately, not when the result is enumerated.</summary>
    public static IEnumerable<T> TakeLast<T>(IEnumerable<T> source, int N) => source.Skip(source.Count() - Math.Max(N, 0));
}
