using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static bool IsNullOrEmpty<T>([NotNullWhen(false)] this ICollection<T>? list) => list == null || list.Count == 0;
    public static bool IsEmpty<T>(this ICollection<T> list) => list.Count == 0;
    public static bool IsNotEmpty<T>(this ICollection<T> list) => list.Count != 0;
    public static bool Empty<T>(this ICollection<T> list) => list.Count == 0;
    public static bool InBounds<T>(this IList<T> list, int i) => i >= 0 && i < list.Count;
    public static int LastIndex<T>(this IList<T> list) => list.Count - 1;

    public static bool IsInBounds<T>(this T[,] array, int x, int y) =>
        x >= 0 && x < array.GetLength(0) && y >= 0 && y < array.GetLength(1);

    /// <summary>Enumerates the elements row by row: [0, 0], [0, 1] and so on.</summary>
    public static IEnumerable<T> ToEnumerable<T>(this T[,] array) => array.Cast<T>();

    public static void AddMultiple<T>(this IList<T> list, params T[] items) => items.ForEach(list.Add);

    /// <summary>Adds the matching elements. The predicate is called just before each element is added, so it can check the list.</summary>
    public static void AddRange<T>(this IList<T> list, IEnumerable<T> collection, Func<T, bool> predicate) =>
        collection.Where(predicate).ForEach(list.Add);

    public static void AddUniqueRange<T>(this IList<T> list, IEnumerable<T> collection) =>
        list.AddRange(collection, element => !list.Contains(element));

    public static bool AddIfNotExists<T>(this IList<T> list, T value)
    {
        if (list.Contains(value)) return false;
        list.Add(value);
        return true;
    }

    /// <summary>Treats destroyed objects like null.</summary>
    public static bool AddIfNotNull<T>(this IList<T> list, T? value, bool throwNull = false, string? msg = null)
    {
        if (value.IsObjectNull())
        {
            if (throwNull) throw new NullReferenceException(msg);
            return false;
        }

        list.Add(value);
        return true;
    }

    public static void ClearAndAdd<T>(this IList<T> list, T value) => list.ClearAndGet().Add(value);

    public static void Push<T>(this IList<T> list, T value) => list.Insert(0, value);

    public static void InsertAtIndex<T>(this IList<T> list, T item) => list.Push(item);

    public static void BatchRemove<T>(this IList<T> list, IEnumerable<T> items) => items.ForEach(item => list.Remove(item));

    public static IList<T> RemoveAllExcept<T>(this IList<T> list, int except)
    {
        for (var i = list.Count - 1; i >= 0; i--)
            if (i != except) list.RemoveAt(i);
        return list;
    }

    /// <summary>Returns a new list without null and without destroyed objects.</summary>
    public static List<T> ClearNulls<T>(this IList<T> list) => list.Filter(element => !element.IsObjectNull());

    public static List<T> Filter<T>(this IList<T> list, Func<T, bool> filterPredicate) => [.. list.Where(filterPredicate)];

    /// <summary>Calls `add` for each missing element, or `remove` with the index of each surplus element, starting with the last.</summary>
    public static void AdjustSize<T>(this IList<T> list, int newSize, Action<int> remove, Action add)
    {
        var count = list.Count;
        for (var i = count; i < newSize; i++) add();
        for (var i = count - 1; i >= newSize; i--) remove(i);
    }

    public static IList<T> ClearAndGet<T>(this IList<T> list)
    {
        list.Clear();
        return list;
    }

    public static IList<T> AddAndGet<T>(this IList<T> list, T item) => list.InsertAndGet(list.Count, item);

    public static IList<T> InsertAndGet<T>(this IList<T> list, int index, T item)
    {
        list.Insert(index, item);
        return list;
    }

    public static IList<T> RemoveAtAndGet<T>(this IList<T> list, int atIndex)
    {
        list.RemoveAt(atIndex);
        return list;
    }

    public static T RemoveAtAndReturn<T>(this IList<T> list, int atIndex)
    {
        var removed = list[atIndex];
        list.RemoveAt(atIndex);
        return removed;
    }

    public static void SetLast<T>(this IList<T> list, T value) => list[^1] = value;

    public static IList<T> Swap<T>(this IList<T> list, int i, int j)
    {
        (list[i], list[j]) = (list[j], list[i]);
        return list;
    }

    /// <summary>Swaps an element with the previous one. Swaps the first element with the last one.</summary>
    public static void MoveElementUp<T>(this IList<T> list, int elementIndex) =>
        list.Swap(elementIndex, (elementIndex + list.Count - 1) % list.Count);

    /// <summary>Swaps an element with the next one. Swaps the last element with the first one.</summary>
    public static void MoveElementDown<T>(this IList<T> list, int elementIndex) => list.Swap(elementIndex, (elementIndex + 1) % list.Count);

    /// <summary>Rotates the list by one position. If `forward` is set, the last element becomes the first one.</summary>
    public static IList<T> Shift<T>(this IList<T> list, bool forward)
    {
        List<T> shifted = forward ? [list[^1], .. list.Drop(1)] : [.. list.Skip(1), list[0]];
        return list.Populate(index => shifted[index]);
    }

    /// <summary>Replaces all elements by the results of `get`, which receives the index.</summary>
    public static IList<T> Populate<T>(this IList<T> list, Func<int, T> get)
    {
        list.For(index => list[index] = get(index));
        return list;
    }

    public static void SetToDefault<T>(this IList<T> list) => list.Populate(_ => default!);

    public static void SetToValueDisincluding(this IList<bool> list, int disinclude, bool value) =>
        list.Populate(index => index == disinclude ? list[index] : value);

    /// <summary>Calls the action with each index. The action may add or remove elements.</summary>
    public static void For<T>(this IList<T> sequence, Action<int> act) => sequence.For(0, index => index < sequence.Count, 1, act);

    public static void For<T>(this IList<T> sequence, int start, Func<int, bool> predicate, int increment, Action<int> act)
    {
        for (var index = start; predicate(index); index += increment) act(index);
    }

    /// <summary>Appends a number to all names that occur more than once. Doesn't check whether the new names are unique.</summary>
    /// <param name="postfix">Appended to the name. "$" is replaced by the number.</param>
    public static IEnumerable<T> Uniqify<T>(this IList<T> list, string postfix, Func<T, string> selector, Action<IList<T>, int, string> set)
    {
        foreach (var (_, indices) in list.GetDuplicates(selector).ToList())
        {
            for (var i = 0; i < indices.Length; i++)
            {
                var name = selector(list[indices[i]]);
                set(list, indices[i], name + postfix.Replace("$", $"{i + 1}"));
            }
        }

        return list;
    }

    public static IList<string> Uniqify(this IList<string> list, string postfix = " ($)")
    {
        list.Uniqify(postfix, name => name, (names, index, name) => names[index] = name);
        return list;
    }
}
