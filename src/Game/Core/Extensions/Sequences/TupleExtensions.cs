namespace Rollendra.Game.Core;

/// <summary>Deconstructs a list into its first elements and the rest. Missing elements get the type's default value.</summary>
public static class TupleExtensions
{
    public static void Deconstruct<T>(this IList<T> list, out T? first, out List<T> rest)
    {
        first = list.ElementAtOrDefault(0);
        rest = [.. list.Skip(1)];
    }

    public static void Deconstruct<T>(this IList<T> list, out T? first, out T? second, out List<T> rest)
    {
        (first, rest) = list;
        (second, rest) = rest;
    }

    public static void Deconstruct<T>(this IList<T> list, out T? first, out T? second, out T? third, out List<T> rest)
    {
        (first, second, rest) = list;
        (third, rest) = rest;
    }

    public static void Deconstruct<T>(this IList<T> list, out T? first, out T? second, out T? third, out T? fourth, out List<T> rest)
    {
        (first, second, third, rest) = list;
        (fourth, rest) = rest;
    }

    public static void Deconstruct<T>(
        this IList<T> list, out T? first, out T? second, out T? third, out T? fourth, out T? fifth, out List<T> rest)
    {
        (first, second, third, fourth, rest) = list;
        (fifth, rest) = rest;
    }
}
