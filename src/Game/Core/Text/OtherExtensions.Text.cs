/*
 * Wraps framework calls for numbers, streams, text and string builders without keeping state;
 * WriteAtLine swaps one line lazily and leaves the writing to WriteAllLines.
 */
using System.Diagnostics.CodeAnalysis;
using System.Text;

namespace Rollendra.Game.Core;

public static partial class OtherExtensions
{
    public static string ToRoman(this int number) => Utils.ToRoman(number);

    /// <summary>
    /// Truncating to 0 also moves the position back to 0, but keeps the buffer's capacity for
    /// reuse.
    /// </summary>
    public static void Reset(this MemoryStream stream) => stream.SetLength(0);

    /// <summary>
    /// An empty line still returns true; only the end of the input gives null and false.
    /// </summary>
    public static bool TryReadLine(this TextReader reader, [NotNullWhen(true)] out string? line) => (line = reader.ReadLine()) != null;

    public static void WriteAllLines(this TextWriter writer, IEnumerable<string> lines) => lines.ForEach(writer.WriteLine);

    /// <summary>Writes all lines, but replaces the line with the index `line` by the value.</summary>
    public static void WriteAtLine(this TextWriter writer, IEnumerable<string> lines, int line, string value) =>
        writer.WriteAllLines(lines.Select((text, index) => index == line ? value : text));

    public static StringBuilder AppendLineIf(this StringBuilder builder, bool @if, string line) => @if ? builder.AppendLine(line) : builder;

    // These aren't extension methods, because StringBuilder and string have methods with the same names.
    public static StringBuilder Clear(StringBuilder builder) => builder.Clear();

    public static string Replace(string str, string oldValue, string? newValue, StringComparison comparisonType)
    {
        ArgumentNullException.ThrowIfNull(str);
        // Returns before oldValue is checked, so an empty oldValue throws only if the text isn't
        // empty. A null newValue removes the matches.
        if (str == "") return str;
        if (oldValue == "") throw new ArgumentException("String cannot be of zero length.");
        return str.Replace(oldValue, newValue, comparisonType);
    }
}
