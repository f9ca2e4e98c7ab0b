using System.Text;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Escapes texts that are stored in a list with separators, such as "a|b|c". Escaped texts begin with "\". All others are stored
/// unchanged.
/// </summary>
internal static class PartText
{
    private const char EscapeCharacter = '\\';

    /// <summary>Written as "\" and the letter at the same index in Substitutes, so that lists can be split at every separator.</summary>
    private const string Escapable = "|&%:#=";
    private const string Substitutes = "pandhe";

    /// <param name="separators">The separators of the list that will contain the text.</param>
    public static string Escape(string? text, string separators)
    {
        if (string.IsNullOrEmpty(text)) return "";

        // A text that begins with the escape character must be escaped too. Otherwise, it would be unescaped when it is read.
        var isPlain = text[0] != EscapeCharacter && text.AsSpan().IndexOfAny(separators) < 0;
        if (isPlain) return text;

        var written = new StringBuilder().Append(EscapeCharacter);
        foreach (var letter in text)
        {
            if (letter == EscapeCharacter) written.Append(EscapeCharacter).Append(EscapeCharacter);
            else if (separators.Contains(letter)) written.Append(EscapeCharacter).Append(Substitutes[Escapable.IndexOf(letter)]);
            else written.Append(letter);
        }

        return written.ToString();
    }

    /// <summary>Reverses <see cref="Escape"/>. Returns texts that aren't escaped unchanged.</summary>
    public static string Unescape(string text)
    {
        if (text.Length == 0 || text[0] != EscapeCharacter) return text;

        // Skips the first character, which only marks the text as escaped.
        var read = new StringBuilder();
        for (var i = 1; i < text.Length; i++)
        {
            var isEscaped = text[i] == EscapeCharacter && i + 1 < text.Length;
            if (!isEscaped)
            {
                read.Append(text[i]);
                continue;
            }

            // Either a substitute follows or, if the text itself contained "\", a second "\".
            i++;
            var index = Substitutes.IndexOf(text[i]);
            read.Append(index >= 0 ? Escapable[index] : text[i]);
        }

        return read.ToString();
    }
}
