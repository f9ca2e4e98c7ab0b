using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

/// <summary>Comparisons that work in generic code, where operators aren't looked up.</summary>
public static class SystemObjectExtensions
{
    public static bool GenericEquals<T>(this T x, T y) => x is null ? y.IsObjectNull() : x.Equals(y);

    /// <summary>Also true for what was destroyed.</summary>
    public static bool IsObjectNull([NotNullWhen(false)] this object? obj) => obj is null || obj.Equals(null);
}
