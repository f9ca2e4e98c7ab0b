namespace Rollendra.Game.Core;

/// <summary>Extension methods for sequences and lists.</summary>
public static partial class GenericEnumerableExtensions
{
    public static bool None<T>(this IEnumerable<T> enumerable) => !enumerable.Any();

    public static bool None<T>(this IEnumerable<T> enumerable, Func<T, bool> predicate) => !enumerable.Any(predicate);

    public static bool AnyIs<T>(this IEnumerable<object?> items) => items.OfType<T>().Any();

    public static bool IsUnique<T>(this IList<T> list) => list.Distinct().Count() == list.Count;

    public static bool EqualElements<T>(this IList<T> source, IList<T> other) => source.SequenceEqual(other);

    public static bool IsEqualTo<T>(this IList<T> left, IList<T> right)
    {
        ArgumentNullException.ThrowIfNull(left);
        ArgumentNullException.ThrowIfNull(right);
        return left.EqualElements(right);
    }

    /// <summary>Returns the index of the first match, or -1 if there is none.</summary>
    public static int IndexOf<T>(this IEnumerable<T> e, Func<T, bool> match)
    {
        var index = 0;
        foreach (var element in e)
        {
            if (match(element)) return index;
            index++;
        }

        return -1;
    }

    public static int IndexOf<T>(this IEnumerable<T> e, T item) => e.IndexOf(element => EqualityComparer<T>.Default.Equals(element, item));

    public static int FindIndex<T>(this T[] array, T value) => Array.IndexOf(array, value);

    public static int IndexOfZeroIfNotFound<T>(this IEnumerable<T> list, Func<T, bool> match) => Math.Max(list.IndexOf(match), 0);
    public static int IndexOfZeroIfNotFound<T>(this IEnumerable<T> list, T value) => Math.Max(list.IndexOf(value), 0);

    public static bool Contains<T>(this IEnumerable<T> e, Func<T, bool> match) => e.Any(match);
    public static bool Contains<T>(this IEnumerable<T> e, Func<T, bool> match, out int index) => (index = e.IndexOf(match)) >= 0;
    public static bool Contains<T>(this IList<T> list, T item, out int index) => (index = list.IndexOf(item)) >= 0;

    public static bool ContainsValue<T>(this IEnumerable<T> e, T wanted) => e.IndexOf(wanted) >= 0;
    public static bool ContainsValue<T>(this IEnumerable<T> e, T wanted, out int index) => (index = e.IndexOf(wanted)) >= 0;

    /// <summary>
    /// Counts the matching elements at the start of the sequence, and returns the index of the last one, or -1. Ignores matches after the
    /// first element that doesn't match.
    /// </summary>
    public static int LastIndexOf<T>(this IEnumerable<T> e, Func<T, bool> match) => e.TakeWhile(match).Count() - 1;

    /// <summary>Returns the first element with the smallest value, or the type's default value for an empty sequence.</summary>
    /// <param name="compare">Returns the value of an element.</param>
    public static T? Smallest<T>(this IEnumerable<T> source, Func<T, float> compare)
    {
        var smallest = float.MaxValue;
        T? result = default;
        foreach (var element in source)
        {
            var value = compare(element);
            if (value < smallest)
            {
                smallest = value;
                result = element;
            }
        }

        return result;
    }

    /// <summary>Returns the first element with the largest key. Not an extension method, because LINQ has one with the same name.</summary>
    public static T MaxBy<T, TKey>(IEnumerable<T> source, Func<T, TKey> comparator) where TKey : IComparable<TKey>
    {
        var elements = source.ToList();
        return elements.Count > 0 ? Enumerable.MaxBy(elements, comparator)! : throw new ArgumentException("Container is empty!");
    }

    /// <summary>Returns the next element. At the end, returns the first element if `loop` is set, otherwise the last one again.</summary>
    public static T Next<T>(this IEnumerable<T>? source, T current, bool loop) => source.Neighbour(current, 1, loop);

    /// <summary>Returns the previous element. At the start, returns the last element if `loop` is set, otherwise the first again.</summary>
    public static T Previous<T>(this IEnumerable<T>? source, T current, bool loop) => source.Neighbour(current, -1, loop);

    public static void ForEach<T>(this IEnumerable<T> source, Action<T> action)
    {
        foreach (var element in source) action(element);
    }

    /// <summary>Like ForEach, but returns the sequence for method chaining.</summary>
    public static IEnumerable<T> Foreach<T>(this IEnumerable<T> enumerable, Action<T> action)
    {
        enumerable.ForEach(action);
        return enumerable;
    }

    /// <summary>Calls the action with each element and its index.</summary>
    public static IEnumerable<T> Foreach<T>(this IEnumerable<T> enumerable, Action<T, int> action)
    {
        var index = 0;
        foreach (var element in enumerable) action(element, index++);
        return enumerable;
    }

    public static void Print<T>(this IEnumerable<T> enumerable, Action<string> output) =>
        enumerable.ForEach(element => output($"{element}"));

    public static string Join(this IEnumerable<string?> enumerable, string? delimiter) => string.Join(delimiter, enumerable);

    public static string JoinString(this IEnumerable<string?> sequence, string? seperator) => string.Join(seperator, sequence);

    public static string JoinString(this string?[] sequence, string? seperator, int start, int count) =>
        string.Join(seperator, sequence, start, count);

    public static string JoinString<T>(this IEnumerable<T> sequence, string? seperator, Func<T, string?> selector) =>
        string.Join(seperator, sequence.Select(selector));

    public static HashSet<T> ToSet<T>(this IEnumerable<T> iEnumerable) => [.. iEnumerable];

    // Not an extension method, because .NET has one with the same name.
    public static TValue GetValueOrDefault<TKey, TValue>(IDictionary<TKey, TValue> dictionary, TKey key, TValue defaultValue) =>
        dictionary.TryGetValue(key, out var value) ? value : defaultValue;

    public static TValue GetValueOrDefault<TKey, TValue>(
        this IDictionary<TKey, TValue> dictionary, TKey key, Func<TValue> defaultValueProvider) =>
        dictionary.TryGetValue(key, out var value) ? value : defaultValueProvider();

    /// <param name="step">1 for the next element, -1 for the previous one.</param>
    private static T Neighbour<T>(this IEnumerable<T>? source, T current, int step, bool loop)
    {
        if (source == null) return current;
        var list = source.ToList();
        var index = list.IndexOf(current);
        if (index < 0) return current;

        index += step;
        if (list.InBounds(index)) return list[index];
        if (!loop) return current;
        return index < 0 ? list[^1] : list[0];
    }
}
