using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

/// <summary>Comparisons for generic code, in which == doesn't call the operator of the actual type.</summary>
public static class SystemObjectExtensions
{
    public static bool GenericEquals<T>(this T x, T y) => x is null ? y.IsObjectNull() : x.Equals(y);

    /// <summary>Whether the object is null or a destroyed scene object, for which Equals(null) returns true.</summary>
    public static bool IsObjectNull([NotNullWhen(false)] this object? obj) => obj is null || obj.Equals(null);
}
