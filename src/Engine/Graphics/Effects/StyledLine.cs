using System.Text;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>One line of a <see cref="WorldText"/>, split into runs of the same size and colour. Tags in the text set both.</summary>
internal sealed class StyledLine
{
    /// <param name="Size">Relative to the size of the font.</param>
    public readonly record struct Run(string Text, float Size, Color? Color)
    {
        public float Width(SKFont font) => font.MeasureText(Text) * Size;
    }

    public List<Run> Runs { get; } = [];

    /// <summary>The size of the line's largest letters.</summary>
    public float Size => Runs.Count == 0 ? 1 : Runs.Max(run => run.Size);

    public float Width(SKFont font) => Runs.Sum(run => run.Width(font));

    /// <summary>Splits a text into lines: at each line break, and before words that would exceed the width.</summary>
    public static List<StyledLine> Break(string text, SKFont font, float width)
    {
        List<StyledLine> lines = [new()];
        var word = new StyledLine();
        Run? blankBeforeWord = null;
        var tags = new TextTags(text, richText: true);
        while (tags.ReadLetter())
        {
            var character = Rune.TryCreate(tags.CodePoint, out var rune) ? rune : Rune.ReplacementChar;
            var run = new Run(character.ToString(), tags.Size, tags.Color);
            if (character.Value == ' ')
            {
                PlaceWord();
                blankBeforeWord = run;
            }
            else if (character.Value == '\n')
            {
                PlaceWord();
                blankBeforeWord = null;
                lines.Add(new StyledLine());
            }
            else
            {
                word.Add(run);
            }
        }

        PlaceWord();
        return lines;

        // Appends the current word to the last line, or to a new one if it doesn't fit.
        void PlaceWord()
        {
            if (blankBeforeWord is { } blank && lines[^1].Runs.Count > 0)
            {
                var isTooLong = lines[^1].Width(font) + blank.Width(font) + word.Width(font) > width;
                if (isTooLong) lines.Add(new StyledLine());
                else lines[^1].Add(blank);
            }

            foreach (var run in word.Runs) lines[^1].Add(run);
            word.Runs.Clear();
        }
    }

    /// <summary>Appends a run. If it has the same style as the last one, they are merged.</summary>
    private void Add(Run run)
    {
        var looksLikeLast = Runs.Count > 0 && Runs[^1].Size.Equals(run.Size) && Nullable.Equals(Runs[^1].Color, run.Color);
        if (looksLikeLast) Runs[^1] = run with { Text = Runs[^1].Text + run.Text };
        else Runs.Add(run);
    }
}
