using System.Text.RegularExpressions;

namespace Rollendra.Game.Core;

/// <summary>
/// Parses numbers that users enter. A comma can separate thousands, as in "1,000". Otherwise, it's treated as a decimal point, as in "0,5".
/// </summary>
public static partial class TypedNumber
{
    /// <summary>Returns null if the text isn't a finite number.</summary>
    public static float? Read(string? text) =>
        WithDecimalPoint(text).ToNullableFloat() is { } number && float.IsFinite(number) ? number : null;

    public static int? ReadWhole(string? text) => WithDecimalPoint(text).ToNullableInt();

    /// <summary>Replaces decimal commas by points. Doesn't change commas between thousands, because the parser ignores them.</summary>
    private static string? WithDecimalPoint(string? text) => text is null || Thousands().IsMatch(text) ? text : text.Replace(',', '.');

    [GeneratedRegex(@"^\D*[1-9]\d{0,2}(,\d{3})+(?![\d,])")]
    private static partial Regex Thousands();
}
