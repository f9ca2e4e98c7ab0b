using System.Collections;

namespace Rollendra.Game.Core;

/// <summary>Small comparisons and conversions of plain values.</summary>
public static partial class OtherExtensions
{
    /// <summary>Compares two values. Lists are compared by their elements, but arrays by reference.</summary>
    public static bool DynamicEquals<T>(this T? value, T? other)
    {
        if (EqualityComparer<T>.Default.Equals(value, other)) return true;
        if (value is not IEnumerable elements || other is not IEnumerable others) return false;
        if (other is string or Array) return false;
        return elements.Cast<object?>().SequenceEqual(others.Cast<object?>());
    }

    /// <summary>Whether the value is in the range from one bound to the other, both included.</summary>
    public static bool Between<T>(this T value, T from, T to) where T : IComparable<T> =>
        value.CompareTo(from) >= 0 && value.CompareTo(to) <= 0;

    public static V? ValueOrDefault<K, V>(this IDictionary<K, V> dictionary, K? key) =>
        key is null ? default : dictionary.ValueOrDefault(key, default!);

    public static V ValueOrDefault<K, V>(this IDictionary<K, V> dictionary, K key, V defaultValue) =>
        GenericEnumerableExtensions.GetValueOrDefault(dictionary, key, defaultValue);

    public static float Sqr(this float value) => value * value;

    /// <summary>Converts 1 to 32 binary digits, the most significant first, to a number.</summary>
    public static int ToInt(this IEnumerable<bool> digits) => Convert.ToInt32(digits.JoinString("", digit => digit ? "1" : "0"), 2);

    /// <summary>Returns the binary digits, the most significant first.</summary>
    public static bool[] ToBooleanArray(this int number) => [.. Convert.ToString(number, 2).Select(digit => digit == '1')];
}
