using System.Text;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Escapes texts that are stored as a part of a longer text, if they contain one of its separators. An escaped text begins with "\", and
/// all others are stored unchanged.
/// </summary>
internal static class PartText
{
    private const char Escape = '\\';

    /// <summary>The characters that can be escaped. Each is written as "\" and the letter at the same index in Substitutes.</summary>
    private const string Escapable = "|&%:#=";
    private const string Substitutes = "pandhe";

    /// <param name="separators">The characters that separate the parts of the longer text.</param>
    public static string Write(string? text, string separators)
    {
        if (string.IsNullOrEmpty(text)) return "";

        // A text that begins with the escape character must be escaped too. Otherwise, it would be unescaped when it is read.
        var isPlain = text[0] != Escape && text.AsSpan().IndexOfAny(separators) < 0;
        if (isPlain) return text;

        var written = new StringBuilder().Append(Escape);
        foreach (var letter in text)
        {
            if (letter == Escape) written.Append(Escape).Append(Escape);
            else if (separators.Contains(letter)) written.Append(Escape).Append(Substitutes[Escapable.IndexOf(letter)]);
            else written.Append(letter);
        }

        return written.ToString();
    }

    /// <summary>Returns the original text.</summary>
    public static string Read(string text)
    {
        if (text.Length == 0 || text[0] != Escape) return text;

        // Skips the first character, which only marks the text as escaped.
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
            var index = Substitutes.IndexOf(text[i]);
            read.Append(index >= 0 ? Escapable[index] : text[i]);
        }

        return read.ToString();
    }
}
