using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Rollendra.Game.Core;

/// <summary>Labels, names and paths as text.</summary>
public static partial class StringExtensions
{
    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? str) => string.IsNullOrEmpty(str);

    /// <summary>Equal but for upper and lower case.</summary>
    public static bool InvariantIgnore(this string? str, string? other) =>
        string.Equals(str, other, StringComparison.InvariantCultureIgnoreCase);

    public static bool Contains(string source, string toCheck, StringComparison comp) => source.Contains(toCheck, comp);

    /// <summary>A capital at each word; words in capitals stay as they are.</summary>
    public static string ToProperCase(this string text) => CultureInfo.CurrentCulture.TextInfo.ToTitleCase(text);

    /// <summary>From snake_case to camelCase.</summary>
    public static string ToTitleCase(this string input)
    {
        var result = new StringBuilder(input.Length);
        for (var i = 0; i < input.Length; i++)
            result.Append(input[i] == '_' && i + 1 < input.Length ? char.ToUpperInvariant(input[++i]) : input[i]);
        return result.ToString();
    }

    /// <summary>"maxSpeed" becomes "max Speed", "MyXMLFile" becomes "My XML File".</summary>
    public static string SplitCamelCase(this string input) => WordEnd().Replace(input, "$1 ");

    /// <summary>As before, and with a capital at the start.</summary>
    [return: NotNullIfNotNull(nameof(input))]
    public static string? SplitPascalCase(this string? input) =>
        input.IsNullOrEmpty() ? input : (char.ToUpper(input[0]) + input[1..]).SplitCamelCase();

    public static string ReplaceAllWhiteSpace(this string str, string replaceWith) => WhiteSpace().Replace(str, _ => replaceWith);

    /// <summary>The end of a long text, with dots for what is missing.</summary>
    public static string TruncateLast(this string value, int maxChars) =>
        value.Length <= maxChars ? value : "..." + value[^maxChars..];

    public static string RemoveFromEnd(this string s, string suffix) =>
        s.EndsWith(suffix, StringComparison.Ordinal) ? s[..^suffix.Length] : s;

    public static string NormalizePath(this string input, char from, char to) => input.Replace(from, to);

    /// <summary>The full path, whichever slashes it was written with.</summary>
    public static string NormalizePath(this string path) => Path.GetFullPath(path.Replace('\\', '/'));

    /// <summary>Whether the path lies within the folder, at any depth.</summary>
    public static bool IsSubPathOf(this string path, string baseDirPath)
    {
        var folder = Path.TrimEndingDirectorySeparator(baseDirPath.NormalizePath()) + Path.DirectorySeparatorChar;
        var inner = path.NormalizePath();
        return inner.Length > folder.Length && inner.StartsWith(folder, StringComparison.OrdinalIgnoreCase);
    }

    [GeneratedRegex("([a-z](?=[A-Z])|[A-Z](?=[A-Z][a-z]))")]
    private static partial Regex WordEnd();

    [GeneratedRegex(@"\s+")]
    private static partial Regex WhiteSpace();
}
