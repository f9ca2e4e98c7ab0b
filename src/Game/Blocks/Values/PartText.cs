using System.Text;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Names and values that are parts of a longer text. Those that hold a separator of that text are written with other signs in its
/// place, all others as they are.
/// </summary>
internal static class PartText
{
    private const char Mark = '\\';

    /// <summary>What stands for a separator behind a mark; the place in the list decides.</summary>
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
