using System.Text.RegularExpressions;

namespace Rollendra.Game.Core;

/// <summary>
/// Reads the numbers that people type: "1,000" is a thousand, but a comma that can't separate thousands is the decimal sign.
/// </summary>
public static partial class TypedNumber
{
    /// <summary>Returns null if the text isn't a finite number.</summary>
    public static float? Read(string? text) =>
        WithDecimalPoint(text).ToNullableFloat() is { } number && float.IsFinite(number) ? number : null;

    public static int? ReadWhole(string? text) => WithDecimalPoint(text).ToNullableInt();

    /// <summary>Makes points of commas, unless they separate thousands. Those are skipped when the number is parsed.</summary>
    private static string? WithDecimalPoint(string? text) => text is null || Thousands().IsMatch(text) ? text : text.Replace(',', '.');

    [GeneratedRegex(@"^\D*[1-9]\d{0,2}(,\d{3})+(?![\d,])")]
    private static partial Regex Thousands();
}
