namespace Rollendra.Game.Core;

/// <summary>Takes a list apart into its first elements and the rest. Missing elements are null.</summary>
public static class TupleExtensions
{
    public static void Deconstruct<T>(this IList<T> list, out T? first, out T? second, out List<T> rest)
    {
        first = list.ElementAtOrDefault(0);
        second = list.ElementAtOrDefault(1);
        rest = [.. list.Skip(2)];
    }

    public static void Deconstruct<T>(this IList<T> list, out T? first, out T? second, out T? third, out List<T> rest)
    {
        (first, second, rest) = list;
        third = rest.FirstOrDefault();
        rest = [.. rest.Skip(1)];
    }
}
