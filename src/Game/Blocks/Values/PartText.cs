using System.Text;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Escapes names and values that become parts of a longer text, if they contain one of its separators. All others are written as they
/// are.
/// </summary>
internal static class PartText
{
    private const char Mark = '\\';

    /// <summary>A separator is written as the escape character and the letter at the same index in <see cref="Substitutes"/>.</summary>
    private const string Separators = "|&%:#=";
    private const string Substitutes = "pandhe";

    public static string Write(string? text, string separators)
    {
        if (string.IsNullOrEmpty(text) || (text[0] != Mark && text.AsSpan().IndexOfAny(separators) < 0)) return text ?? "";

        var written = new StringBuilder().Append(Mark);
        foreach (var sign in text)
        {
            if (sign == Mark) written.Append(Mark).Append(Mark);
            else if (separators.Contains(sign)) written.Append(Mark).Append(Substitutes[Separators.IndexOf(sign)]);
            else written.Append(sign);
        }

        return written.ToString();
    }

    public static string Read(string text)
    {
        if (text.Length == 0 || text[0] != Mark) return text;

        var read = new StringBuilder();
        for (var i = 1; i < text.Length; i++)
        {
            var isMarked = text[i] == Mark && i + 1 < text.Length;
            if (!isMarked) read.Append(text[i]);
            else if (Substitutes.IndexOf(text[++i]) is var place and >= 0) read.Append(Separators[place]);
            else read.Append(text[i]);
        }

        return read.ToString();
    }
}
