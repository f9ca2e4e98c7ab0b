/*
 * Parses text without throwing: null, empty or malformed input gives `def`. The nullable versions
 * do the parsing, numbers by the invariant culture whatever the system's language, and the others
 * replace their null.
 */
using System.Globalization;

namespace Rollendra.Game.Core;

public static partial class Extensions
{
    public static int ToInt(this string? s, int def = 0) => s.ToNullableInt() ?? def;

    public static int? ToNullableInt(this string? s, int? def = null) =>
        int.TryParse(s, NumberStyles.Any, CultureInfo.InvariantCulture, out var number) ? number : def;

    public static float ToFloat(this string? s, float def = 0) => s.ToNullableFloat() ?? def;

    /// <summary>
    /// A comma counts as a thousands separator, so "1,5" gives 15.
    /// </summary>
    public static float? ToNullableFloat(this string? s, float? def = null) =>
        float.TryParse(s, NumberStyles.Any, CultureInfo.InvariantCulture, out var number) ? number : def;

    public static bool? ToNullableBool(this string? s, bool? def = null) => bool.TryParse(s, out var value) ? value : def;

    public static bool ToBool(this string? s, bool def = false) => s.ToNullableBool() ?? def;
}
