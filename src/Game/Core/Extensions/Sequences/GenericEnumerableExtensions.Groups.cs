namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    /// <summary>Splits the sequence into the matching elements and the others.</summary>
    public static (List<T> Selected, List<T> Others) Partition<T>(this IEnumerable<T> enumerable, Func<T, bool> predicate)
    {
        var sides = enumerable.ToLookup(predicate);
        return ([.. sides[true]], [.. sides[false]]);
    }

    /// <summary>Splits the sequence into the elements before the index and the others.</summary>
    public static (List<T> Selected, List<T> Others) PartitionByIndex<T>(this IEnumerable<T> enumerable, int index)
    {
        var elements = enumerable.ToList();
        return ([.. elements.Take(index)], [.. elements.Skip(index)]);
    }

    /// <summary>
    /// Splits the sequence into groups of any length. The predicate receives two neighbouring elements, and returns true if the second one
    /// starts a new group.
    /// </summary>
    public static IEnumerable<IEnumerable<T>> PartitionByTwo<T>(this IEnumerable<T> enumerable, Func<T, T, bool> predicate)
    {
        var groups = new List<List<T>>();
        foreach (var element in enumerable)
        {
            var startsGroup = groups.Count == 0 || predicate(groups[^1][^1], element);
            if (startsGroup) groups.Add([]);
            groups[^1].Add(element);
        }

        return groups;
    }

    /// <summary>Returns, for each key that occurs more than once, its first element and the indices of all its elements.</summary>
    public static IEnumerable<KeyValuePair<T, int[]>> GetDuplicates<T, TKey>(this IEnumerable<T> e, Func<T, TKey> selector) => e.Index()
        .GroupBy(entry => selector(entry.Item))
        .Where(group => group.Count() > 1)
        .Select(group => KeyValuePair.Create(group.First().Item, group.Select(entry => entry.Index).ToArray()));

    public static IEnumerable<KeyValuePair<T, int[]>> GetDuplicates<T>(this IEnumerable<T> e) => e.GetDuplicates(element => element);

    /// <summary>Returns the elements that all lists contain, in the order of the first list.</summary>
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
