namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    /// <summary>Returns the elements that match, and the others.</summary>
    public static (List<T> Selected, List<T> Others) Partition<T>(this IEnumerable<T> enumerable, Func<T, bool> predicate)
    {
        var sides = enumerable.ToLookup(predicate);
        return ([.. sides[true]], [.. sides[false]]);
    }

    /// <summary>The elements before the index, and the others.</summary>
    public static (List<T> Selected, List<T> Others) PartitionByIndex<T>(this IEnumerable<T> enumerable, int index)
    {
        var elements = enumerable.ToList();
        return ([.. elements.Take(index)], [.. elements.Skip(index)]);
    }

    /// <summary>Splits the sequence between all neighbours for which the predicate is true.</summary>
    public static IEnumerable<IEnumerable<T>> PartitionByTwo<T>(this IEnumerable<T> enumerable, Func<T, T, bool> predicate)
    {
        var runs = new List<List<T>>();
        foreach (var element in enumerable)
        {
            if (runs.Count == 0 || predicate(runs[^1][^1], element)) runs.Add([]);
            runs[^1].Add(element);
        }

        return runs;
    }

    /// <summary>For each key that occurs more than once: the first element with this key, and the indices of all of them.</summary>
    public static IEnumerable<KeyValuePair<T, int[]>> GetDuplicates<T, TKey>(this IEnumerable<T> e, Func<T, TKey> selector) => e.Index()
        .GroupBy(entry => selector(entry.Item))
        .Where(group => group.Count() > 1)
        .Select(group => KeyValuePair.Create(group.First().Item, group.Select(entry => entry.Index).ToArray()));

    public static IEnumerable<KeyValuePair<T, int[]>> GetDuplicates<T>(this IEnumerable<T> e) => e.GetDuplicates(element => element);

    /// <summary>The elements that all lists contain, in the order of the first list.</summary>
    public static List<T> IntersectAll<T>(this IEnumerable<IEnumerable<T>> lists, IEqualityComparer<T>? comparer = null)
    {
        List<T>? common = null;
        foreach (var list in lists)
        {
            var shared = common is null ? list.Distinct(comparer) : common.Intersect(list, comparer);
            common = [.. shared];
        }

        return common ?? [];
    }

    public static IEnumerable<T> UnionAll<T>(this IEnumerable<IEnumerable<T>> lists, IEqualityComparer<T>? comparer = null) =>
        lists.SelectMany(list => list).Distinct(comparer);
}
