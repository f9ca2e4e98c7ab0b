using System.Text;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>One line of a <see cref="WorldText"/>, split where the tags in the text change size or colour.</summary>
internal sealed class MarkedLine
{
    /// <param name="Size">Relative to the font's.</param>
    public readonly record struct Run(string Text, float Size, Color? Color)
    {
        public float Width(SKFont font) => font.MeasureText(Text) * Size;
    }

    public List<Run> Runs { get; } = [];

    /// <summary>The size of its largest letters.</summary>
    public float Size => Runs.Count == 0 ? 1 : Runs.Max(run => run.Size);

    public float Width(SKFont font) => Runs.Sum(run => run.Width(font));

    /// <summary>Lines end where the text says so, and before a word that no longer fits.</summary>
    public static List<MarkedLine> Break(string text, SKFont font, float width)
    {
        List<MarkedLine> lines = [new()];
        var word = new MarkedLine();
        Run? blank = null;
        for (var tags = new TextTags(text, rich: true); tags.Next();)
        {
            var sign = Rune.TryCreate(tags.CodePoint, out var rune) ? rune : Rune.ReplacementChar;
            var letter = new Run(sign.ToString(), tags.Size, tags.Color);
            if (sign.Value is not (' ' or '\n'))
            {
                word.Add(letter);
                continue;
            }

            PlaceWord();
            blank = sign.Value == ' ' ? letter : null;
            if (blank is null) lines.Add(new MarkedLine());
        }

        PlaceWord();
        return lines;

        void PlaceWord()
        {
            if (blank is { } gap && lines[^1].Runs.Count > 0)
            {
                if (lines[^1].Width(font) + gap.Width(font) + word.Width(font) > width) lines.Add(new MarkedLine());
                else lines[^1].Add(gap);
            }

            word.Runs.ForEach(lines[^1].Add);
            word.Runs.Clear();
        }
    }

    private void Add(Run run)
    {
        if (Runs is [.., var last] && last with { Text = run.Text } == run) Runs[^1] = last with { Text = last.Text + run.Text };
        else Runs.Add(run);
    }
}
