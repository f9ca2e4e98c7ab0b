namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static T RandomElement<T>(this IList<T> list, SeededRandom? rand = null)
    {
        rand ??= NewRandom();
        return list[rand.Next(list.Count)];
    }

    /// <summary>Enumerates the sequence only once, but draws a random number for each element.</summary>
    public static T RandomElement<T>(this IEnumerable<T> source, SeededRandom? rng = null)
    {
        rng ??= NewRandom();
        var count = 0;
        T? chosen = default;
        foreach (var element in source)
        {
            // The second element replaces the first in half of all cases, the third in a third, and so on. That makes all equally likely.
            count++;
            if (rng.Next(count) == 0) chosen = element;
        }

        return count > 0 ? chosen! : throw new InvalidOperationException("Sequence was empty");
    }

    /// <summary>Shuffles the list itself.</summary>
    public static IList<T> Shuffle<T>(this IList<T> list)
    {
        ShuffleInPlace(list, NewRandom());
        return list;
    }

    /// <summary>A shuffled copy. Not an extension method, because the base library has one with the same name.</summary>
    public static IEnumerable<T> Shuffle<T>(IEnumerable<T> enumerable) => enumerable.ToList().Shuffle();

    /// <summary>The elements in random order; the list itself doesn't change. All random numbers are drawn at the first element.</summary>
    public static IEnumerable<T> Shuffle<T>(this IList<T> list, SeededRandom? rng)
    {
        var order = Enumerable.Range(0, list.Count).ToArray();
        ShuffleInPlace(order, rng ?? NewRandom());
        foreach (var index in order) yield return list[index];
    }

    /// <summary>Levels with a fixed seed depend on how many random numbers are drawn here, and in which order.</summary>
    public static void ShuffleInPlace<T>(this IList<T> list, SeededRandom random)
    {
        for (var last = list.Count - 1; last > 0; last--)
        {
            var drawn = random.Next(last + 1);
            list.Swap(last, drawn);
        }
    }

    private static SeededRandom NewRandom() => new(Environment.TickCount);
}
