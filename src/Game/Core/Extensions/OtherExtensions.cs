using System.Collections;

namespace Rollendra.Game.Core;

/// <summary>Whatever has no better home.</summary>
public static partial class OtherExtensions
{
    /// <summary>Also true for two lists with equal elements in the same order, but not for two arrays.</summary>
    public static bool DynamicEquals<T>(this T? value, T? other)
    {
        if (EqualityComparer<T>.Default.Equals(value, other)) return true;
        return value is IEnumerable elements && other is IEnumerable others and not (string or Array)
            && elements.Cast<object?>().SequenceEqual(others.Cast<object?>());
    }
}
