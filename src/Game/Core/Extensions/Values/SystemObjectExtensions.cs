using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

/// <summary>Comparisons for generic code, where == doesn't use a type's own operator.</summary>
public static class SystemObjectExtensions
{
    public static bool GenericEquals<T>(this T x, T y) => x is null ? y.IsObjectNull() : x.Equals(y);

    /// <summary>Whether the object is null or destroyed. A destroyed object says that it equals null.</summary>
    public static bool IsObjectNull([NotNullWhen(false)] this object? obj) => obj is null || obj.Equals(null);
}
