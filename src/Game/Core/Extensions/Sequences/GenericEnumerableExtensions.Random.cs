namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static T RandomElement<T>(this IList<T> list, SeededRandom? rand = null)
    {
        rand ??= NewRandom();
        return list[rand.Next(list.Count)];
    }

    /// <summary>Chooses a random element with a single enumeration. Draws a random number for each element.</summary>
    public static T RandomElement<T>(this IEnumerable<T> source, SeededRandom? rng = null)
    {
        rng ??= NewRandom();
        var count = 0;
        T? chosen = default;
        foreach (var element in source)
        {
            // Reservoir sampling: element n replaces the current choice with a probability of 1 / n, so all elements are equally likely.
            count++;
            if (rng.Next(count) == 0) chosen = element;
        }

        return count > 0 ? chosen! : throw new InvalidOperationException("Sequence was empty");
    }

    /// <summary>Shuffles the list in place and returns it.</summary>
    public static IList<T> Shuffle<T>(this IList<T> list)
    {
        ShuffleInPlace(list, NewRandom());
        return list;
    }

    /// <summary>Returns a shuffled copy. Not an extension method, because LINQ has one with the same name.</summary>
    public static IEnumerable<T> Shuffle<T>(IEnumerable<T> enumerable) => enumerable.ToList().Shuffle();

    /// <summary>Enumerates the elements in random order, without changing the list. All random numbers are drawn at the start.</summary>
    public static IEnumerable<T> Shuffle<T>(this IList<T> list, SeededRandom? rng)
    {
        var order = Enumerable.Range(0, list.Count).ToArray();
        ShuffleInPlace(order, rng ?? NewRandom());
        foreach (var index in order) yield return list[index];
    }

    /// <summary>Levels with a fixed seed depend on the number and the order of the random numbers that are drawn here.</summary>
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
