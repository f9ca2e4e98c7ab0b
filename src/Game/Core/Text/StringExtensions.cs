using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.RegularExpressions;

namespace Rollendra.Game.Core;

/// <summary>Extension methods for strings, names and paths.</summary>
public static partial class StringExtensions
{
    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? str) => string.IsNullOrEmpty(str);

    /// <summary>Whether the strings are equal, ignoring case.</summary>
    public static bool InvariantIgnore(this string? str, string? other) =>
        string.Equals(str, other, StringComparison.InvariantCultureIgnoreCase);

    public static bool Contains(string source, string toCheck, StringComparison comp) => source.Contains(toCheck, comp);

    public static bool IsPrefix(this string input, string prefix) =>
        Required(input).StartsWith(Required(prefix), StringComparison.Ordinal);

    public static bool IsPostfix(this string input, string postfix) =>
        Required(input).EndsWith(Required(postfix), StringComparison.Ordinal);

    /// <summary>Returns the index of the nth occurrence, starting with n = 1. Returns -1 if there are fewer.</summary>
    public static int IndexOfNth(this string str, char c, int n)
    {
        var count = 0;
        for (var i = 0; i < str.Length; i++)
        {
            if (str[i] != c) continue;
            count++;
            if (count == n) return i;
        }

        return -1;
    }

    public static string FormatWith(this string str, params object?[] args) => string.Format(str, args);

    public static Enum ToEnum(this string str, Type enumType) => (Enum)Enum.Parse(enumType, str);
    public static T ToEnum<T>(this string str) where T : struct, Enum => Enum.Parse<T>(str);
    public static Enum ParseEnum(this string value, Type enumType) => value.ToEnum(enumType);
    public static T ParseEnum<T>(this string value) where T : struct, Enum => value.ToEnum<T>();

    /// <summary>Capitalizes the first letter of each word. Doesn't change words in upper case.</summary>
    public static string ToProperCase(this string text) => CultureInfo.CurrentCulture.TextInfo.ToTitleCase(text);

    /// <summary>Converts snake_case to camelCase, despite its name. For title case, see <see cref="ToProperCase"/>.</summary>
    public static string ToTitleCase(this string input)
    {
        var result = new StringBuilder(input.Length);
        for (var i = 0; i < input.Length; i++)
        {
            var separatesWords = input[i] == '_' && i + 1 < input.Length;
            if (separatesWords)
            {
                i++;
                result.Append(char.ToUpperInvariant(input[i]));
            }
            else
            {
                result.Append(input[i]);
            }
        }

        return result.ToString();
    }

    /// <summary>Inserts spaces between words: "maxSpeed" becomes "max Speed", and "MyXMLFile" becomes "My XML File".</summary>
    public static string SplitCamelCase(this string input) => WordEnd().Replace(input, "$1 ");

    /// <summary>Like <see cref="SplitCamelCase"/>, but also capitalizes the first letter.</summary>
    [return: NotNullIfNotNull(nameof(input))]
    public static string? SplitPascalCase(this string? input) =>
        input.IsNullOrEmpty() ? input : input.ToUpperAt(0).SplitCamelCase();

    public static string ToUpperAt(this string input, int index) => input.ReplaceAt(index, char.ToUpper(Required(input)[index]));

    public static string ReplaceAt(this string input, int index, char newChar) =>
        Required(input).Remove(index, 1).Insert(index, newChar.ToString());

    public static string ReplaceAllWhiteSpace(this string str, string replaceWith) => WhiteSpace().Replace(str, _ => replaceWith);

    public static string Repeat(this string str, int count) => string.Concat(Enumerable.Repeat(str, Math.Max(count, 0)));

    /// <summary>
    /// Makes the text end with `ending`. Only appends the missing part: with the ending "...", "Loading" and "Loading." both become
    /// "Loading...".
    /// </summary>
    public static string WithEnding(this string? str, string ending)
    {
        // Try to append nothing, then the last character of the ending, then the last two and so on.
        for (var length = 0; length < ending.Length; length++)
        {
            var candidate = str + ending.Right(length);
            if (candidate.EndsWith(ending, StringComparison.Ordinal)) return candidate;
        }

        return str + ending;
    }

    /// <summary>Returns the last characters, or the whole text if it's shorter.</summary>
    public static string Right(this string value, int length)
    {
        ArgumentNullException.ThrowIfNull(value);
        if (length < 0) throw new ArgumentOutOfRangeException(nameof(length), length, "Length is less than zero");
        return value[Math.Max(value.Length - length, 0)..];
    }

    /// <summary>Shortens a long text to its first characters and appends "...".</summary>
    public static string Truncate(this string value, int maxChars) => value.Length <= maxChars ? value : value[..maxChars] + "...";

    /// <summary>Shortens a long text to its last characters, after "...".</summary>
    public static string TruncateLast(this string value, int maxChars) =>
        value.Length <= maxChars ? value : "..." + value[^maxChars..];

    public static string RemoveFromEnd(this string s, string suffix) =>
        s.EndsWith(suffix, StringComparison.Ordinal) ? s[..^suffix.Length] : s;

    /// <summary>Returns the text before the last occurrence of `what`. Throws if there is none.</summary>
    public static string RemoveLastOccurance(this string s, string what) => s[..s.LastIndexOf(what, StringComparison.Ordinal)];

    public static string RemoveExtension(this string s) => s.RemoveLastOccurance(".");

    /// <summary>Splits the list into chunks of the same size. The last chunk can be shorter.</summary>
    public static IEnumerable<List<T>> SplitToChunks<T>(this IList<T> str, int maxChunkSize)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(maxChunkSize, 1);
        for (var i = 0; i < str.Count; i += maxChunkSize) yield return [.. str.Skip(i).Take(maxChunkSize)];
    }

    public static string NormalizePath(this string input, char from, char to) => input.Replace(from, to);

    /// <summary>Returns the full path. Accepts "/" and "\" as separators on all platforms.</summary>
    public static string NormalizePath(this string path) => Path.GetFullPath(path.Replace('\\', '/'));

    /// <summary>Whether the path is inside the folder or one of its subfolders.</summary>
    public static bool IsSubPathOf(this string path, string baseDirPath)
    {
        var folder = baseDirPath.NormalizePath().WithEnding($"{Path.DirectorySeparatorChar}");
        var inner = path.NormalizePath();
        return inner.Length > folder.Length && inner.StartsWith(folder, StringComparison.OrdinalIgnoreCase);
    }

    private static string Required(string text, [CallerArgumentExpression(nameof(text))] string? name = null) =>
        text ?? throw new ArgumentNullException(name);

    [GeneratedRegex("([a-z](?=[A-Z])|[A-Z](?=[A-Z][a-z]))")]
    private static partial Regex WordEnd();

    [GeneratedRegex(@"\s+")]
    private static partial Regex WhiteSpace();
}
