using Rollendra.Engine.Maths;

namespace Rollendra.Game.Core;

public static partial class GenericEnumerableExtensions
{
    public static T RandomElement<T>(this IList<T> list, SeededRandom? rand = null) => list[(rand ?? Fresh()).Next(list.Count)];

    /// <summary>Shuffles the list itself.</summary>
    public static IList<T> Shuffle<T>(this IList<T> list)
    {
        ShuffleInPlace(list, Fresh());
        return list;
    }

    /// <summary>The elements in random order; the list stays. All numbers are drawn when the first element is asked for.</summary>
    public static IEnumerable<T> Shuffle<T>(this IList<T> list, SeededRandom? rng)
    {
        var order = Enumerable.Range(0, list.Count).ToArray();
        ShuffleInPlace(order, rng ?? Fresh());
        foreach (var at in order) yield return list[at];
    }

    /// <summary>Levels with a fixed seed rely on the number and order of the draws.</summary>
    private static void ShuffleInPlace<T>(IList<T> list, SeededRandom random)
    {
        for (var left = list.Count; left > 1;)
        {
            var drawn = random.Next(left--);
            (list[left], list[drawn]) = (list[drawn], list[left]);
        }
    }

    private static SeededRandom Fresh() => new(Environment.TickCount);
}
