using System.Text;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Escapes names and values that become parts of a longer text, if they contain one of its separators. All others are written as they
/// are.
/// </summary>
internal static class PartText
{
    private const char Escape = '\\';

    /// <summary>A separator is written as the escape character and the letter at the same index in <see cref="Substitutes"/>.</summary>
    private const string Separators = "|&%:#=";
    private const string Substitutes = "pandhe";

    /// <summary>Returns the text as it can be stored between these separators.</summary>
    public static string Write(string? text, string separators)
    {
        if (string.IsNullOrEmpty(text)) return "";

        // A text that begins with the escape character would be read as an escaped one.
        var isPlain = text[0] != Escape && text.AsSpan().IndexOfAny(separators) < 0;
        if (isPlain) return text;

        var written = new StringBuilder().Append(Escape);
        foreach (var letter in text)
        {
            if (letter == Escape) written.Append(Escape).Append(Escape);
            else if (separators.Contains(letter)) written.Append(Escape).Append(Substitutes[Separators.IndexOf(letter)]);
            else written.Append(letter);
        }

        return written.ToString();
    }

    /// <summary>Turns a stored part back into the text that it stands for.</summary>
    public static string Read(string text)
    {
        if (text.Length == 0 || text[0] != Escape) return text;

        var read = new StringBuilder();
        for (var i = 1; i < text.Length; i++)
        {
            var isEscaped = text[i] == Escape && i + 1 < text.Length;
            if (!isEscaped)
            {
                read.Append(text[i]);
                continue;
            }

            // Two escape characters stand for one.
            i++;
            var separator = Substitutes.IndexOf(text[i]);
            read.Append(separator >= 0 ? Separators[separator] : text[i]);
        }

        return read.ToString();
    }
}
