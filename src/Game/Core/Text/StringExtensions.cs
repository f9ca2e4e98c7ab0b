using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.RegularExpressions;

namespace Rollendra.Game.Core;

/// <summary>Helpers for labels, names and paths.</summary>
public static partial class StringExtensions
{
    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? str) => string.IsNullOrEmpty(str);

    /// <summary>Whether the texts are equal, ignoring upper and lower case.</summary>
    public static bool InvariantIgnore(this string? str, string? other) =>
        string.Equals(str, other, StringComparison.InvariantCultureIgnoreCase);

    public static bool Contains(string source, string toCheck, StringComparison comp) => source.Contains(toCheck, comp);

    public static bool IsPrefix(this string input, string prefix) =>
        Required(input).StartsWith(Required(prefix), StringComparison.Ordinal);

    public static bool IsPostfix(this string input, string postfix) =>
        Required(input).EndsWith(Required(postfix), StringComparison.Ordinal);

    /// <summary>The index of the nth occurrence, where n counts from 1, or -1 if there are fewer.</summary>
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

    /// <summary>Begins each word with a capital letter. Words that are all capitals stay unchanged.</summary>
    public static string ToProperCase(this string text) => CultureInfo.CurrentCulture.TextInfo.ToTitleCase(text);

    /// <summary>From snake_case to camelCase.</summary>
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

    /// <summary>"maxSpeed" becomes "max Speed", "MyXMLFile" becomes "My XML File".</summary>
    public static string SplitCamelCase(this string input) => WordEnd().Replace(input, "$1 ");

    /// <summary>Like <see cref="SplitCamelCase"/>, but also begins with a capital letter.</summary>
    [return: NotNullIfNotNull(nameof(input))]
    public static string? SplitPascalCase(this string? input) =>
        input.IsNullOrEmpty() ? input : input.ToUpperAt(0).SplitCamelCase();

    public static string ToUpperAt(this string input, int index) => input.ReplaceAt(index, char.ToUpper(Required(input)[index]));

    public static string ReplaceAt(this string input, int index, char newChar) =>
        Required(input).Remove(index, 1).Insert(index, newChar.ToString());

    public static string ReplaceAllWhiteSpace(this string str, string replaceWith) => WhiteSpace().Replace(str, _ => replaceWith);

    public static string Repeat(this string str, int count) => string.Concat(Enumerable.Repeat(str, Math.Max(count, 0)));

    /// <summary>Appends the ending, or only the part of it that the text doesn't end with already.</summary>
    public static string WithEnding(this string? str, string ending)
    {
        for (var missing = 0; missing < ending.Length; missing++)
        {
            var text = str + ending.Right(missing);
            if (text.IsPostfix(ending)) return text;
        }

        return str + ending;
    }

    /// <summary>The last characters, or the whole text if it is shorter than that.</summary>
    public static string Right(this string value, int length)
    {
        ArgumentNullException.ThrowIfNull(value);
        if (length < 0) throw new ArgumentOutOfRangeException(nameof(length), length, "Length is less than zero");
        return value[Math.Max(value.Length - length, 0)..];
    }

    /// <summary>The start of a long text, with dots for what is missing.</summary>
    public static string Truncate(this string value, int maxChars) => value.Length <= maxChars ? value : value[..maxChars] + "...";

    /// <summary>The end of a long text, with dots for what is missing.</summary>
    public static string TruncateLast(this string value, int maxChars) =>
        value.Length <= maxChars ? value : "..." + value[^maxChars..];

    public static string RemoveFromEnd(this string s, string suffix) =>
        s.EndsWith(suffix, StringComparison.Ordinal) ? s[..^suffix.Length] : s;

    /// <summary>The text before the last occurrence. Throws if there is none.</summary>
    public static string RemoveLastOccurance(this string s, string what) => s[..s.LastIndexOf(what, StringComparison.Ordinal)];

    public static string RemoveExtension(this string s) => s.RemoveLastOccurance(".");

    /// <summary>The last chunk may be shorter. The list may grow or shrink during the enumeration.</summary>
    public static IEnumerable<List<T>> SplitToChunks<T>(this IList<T> str, int maxChunkSize)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(maxChunkSize, 1);
        for (var i = 0; i < str.Count; i += maxChunkSize) yield return [.. str.Skip(i).Take(maxChunkSize)];
    }

    public static string NormalizePath(this string input, char from, char to) => input.Replace(from, to);

    /// <summary>The full path. The given path may contain "/" and "\".</summary>
    public static string NormalizePath(this string path) => Path.GetFullPath(path.Replace('\\', '/'));

    /// <summary>Whether the path lies within the folder, at any depth.</summary>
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
