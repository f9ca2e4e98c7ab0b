using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Breaks a text into lines and places its letters. All lengths are multiples of the font size.</summary>
internal sealed class TextLayout
{
    /// <summary>Of the capitals of our fonts. Lines are centred on them, since most texts are capitals.</summary>
    public const float CapitalHeight = 0.7f;

    private const char Ellipsis = '\u2026';

    /// <summary>A limit is needed because names and descriptions may come from strangers.</summary>
    private const int MostLetters = 20_000;

    // Counting numbers are laid out many times a second, so these buffers are made once and used again.
    private static readonly SKTextBlobBuilder builder = new();
    private static readonly List<Color?> colors = [];
    private static ushort[] ids = new ushort[64];
    private static SKPoint[] places = new SKPoint[64];

    private readonly List<Letter> letters = [];
    private readonly List<Line> lines = [];
    private readonly List<Run> runs = [];
    private Request done;

    /// <param name="Width">How long a line may be; infinite for no limit.</param>
    internal readonly record struct Request(
        string Text, Font Font, float Width, float LineHeight, TextAlign Align, TextOverflow Overflow,
        bool Wrap, bool Even, bool Rich, bool Cells);

    private struct Letter
    {
        public Font.Glyph Glyph;
        public Color? Color;
        public int Index;
        public int CodePoint;
        public float Size;
        public float Advance;

        /// <summary>From the line's beginning.</summary>
        public float X;
    }

    private record struct Line(int First, int End, float Width, float Size)
    {
        /// <summary>
        /// Where the line begins, measured from the left edge, the middle or the right edge of the text, depending on its alignment.
        /// </summary>
        public float Left;
        public float Top;
        public float Baseline;
    }

    /// <summary>Letters of one colour. If the colour is null, they have that of the whole text.</summary>
    internal readonly record struct Run(SKTextBlob Blob, Color? Color);

    public float Width { get; private set; }

    /// <summary>Where the longest line begins, measured like <see cref="Line.Left"/>.</summary>
    public float Left => done.Align switch { TextAlign.Left => 0, TextAlign.Center => -Width / 2, _ => -Width };

    /// <summary>
    /// The area that the letters are painted on, with a margin around them. It's a bit larger than the lines, because some letters stick
    /// out.
    /// </summary>
    public SKRect AreaWith(float margin)
    {
        margin += 0.25f;
        return new SKRect(Left - margin, -margin, Left + Width + margin, Height + margin);
    }

    /// <summary>Grows when the letters change.</summary>
    public int Version { get; private set; }

    public float Height { get; private set; }

    /// <summary>Does nothing if the request is the same as the last one.</summary>
    public void Arrange(in Request request)
    {
        if (request == done) return;
        done = request;
        Version++;
        ReadLetters();
        BreakLines(request.Wrap ? request.Width : float.PositiveInfinity);
        if (request is { Wrap: true, Even: true } && lines.Count > 1) EvenOut(request.Width);
        if (!request.Wrap && request.Overflow != TextOverflow.Show) CutLines(request.Width);
        PlaceLines();
        ClearRuns();
    }

    /// <summary>The letters in the form in which Skia paints them, made when they are first painted.</summary>
    public List<Run> MakeRuns()
    {
        if (runs.Count == 0 && letters.Count > 0) BuildRuns();
        return runs;
    }

    /// <summary>The caret's place in front of the letter with this index in the text.</summary>
    public (float X, float Top, float Height) CaretAt(int index)
    {
        if (lines.Count == 0) return (0, 0, done.LineHeight);
        var line = lines[^1];
        foreach (var candidate in lines)
        {
            if (candidate.End < letters.Count && letters[candidate.End].Index <= index) continue;
            line = candidate;
            break;
        }

        var x = 0f;
        for (var i = line.First; i < line.End && letters[i].Index < index; i++)
            if (letters[i].CodePoint != '\n') x = letters[i].X + letters[i].Advance;
        return (line.Left + x, line.Top, done.LineHeight * line.Size);
    }

    /// <summary>The index in the text that is nearest to a point.</summary>
    public int IndexAt(float x, float y)
    {
        if (lines.Count == 0) return 0;
        var line = lines[0];
        foreach (var candidate in lines)
            if (candidate.Top <= y) line = candidate;
        for (var i = line.First; i < line.End; i++)
            if (letters[i].CodePoint == '\n' || x < line.Left + letters[i].X + letters[i].Advance / 2) return letters[i].Index;
        if (line.End < letters.Count) return letters[line.End - 1].Index;
        return done.Text.Length;
    }

    private void ReadLetters()
    {
        letters.Clear();
        var font = done.Font;
        var tags = new TextTags(done.Text, done.Rich);
        var capitals = true;
        while (letters.Count < MostLetters && tags.Next())
        {
            var cut = font.WithWeight(tags.Weight);
            var glyph = tags.CodePoint is '\n' or '\r' ? default : cut.Find(tags.CodePoint == '\t' ? ' ' : tags.CodePoint);
            if (tags.CodePoint < 0xFFFF && char.IsLower((char)tags.CodePoint)) capitals = false;
            letters.Add(new Letter
            {
                Glyph = glyph,
                Color = tags.Color,
                Index = tags.Index,
                CodePoint = tags.CodePoint,
                Size = tags.Size,
                Advance = (done.Cells && tags.CodePoint is >= '0' and <= '9' ? font.DigitWidth : glyph.Advance) * tags.Size,
            });
        }

        if (!capitals || font.CapitalSpacing == 0) return;
        for (var i = 0; i < letters.Count; i++)
            if (letters[i].Glyph.Font is not null)
                letters[i] = letters[i] with { Advance = letters[i].Advance + font.CapitalSpacing * letters[i].Size };
    }

    private void BreakLines(float width)
    {
        lines.Clear();
        for (var first = 0; first < letters.Count;)
        {
            var end = EndOfLine(first, width);
            AddLine(first, end);
            first = end;
        }

        // If the text ends with a line break, the caret needs an empty line after it.
        if (letters.Count > 0 && letters[^1].CodePoint == '\n') AddLine(letters.Count, letters.Count);
    }

    private int EndOfLine(int first, float width)
    {
        var x = 0f;
        var wordEnd = -1;
        for (var i = first; i < letters.Count; i++)
        {
            var letter = letters[i];
            if (letter.CodePoint == '\n') return i + 1;
            x += letter.Advance;
            var space = letter.CodePoint is ' ' or '\t';

            // The space before a line break may stick out of the width, and so may the extra room after the last letter.
            var gap = letter.Advance - letter.Glyph.Advance * letter.Size;
            if (!space && x - gap > width + 0.001f && i > first) return wordEnd > 0 ? wordEnd : i;
            if (space || letter.CodePoint is '-' or '/') wordEnd = i + 1;
        }

        return letters.Count;
    }

    private void AddLine(int first, int end)
    {
        var x = 0f;
        var width = 0f;
        var size = 0f;
        for (var i = first; i < end; i++)
        {
            var letter = letters[i];
            letters[i] = letter with { X = x };
            size = MathF.Max(size, letter.Size);
            x += letter.Advance;
            if (letter.CodePoint is not (' ' or '\t' or '\n' or '\r'))
                width = x - (done.Cells ? 0 : letter.Advance - letter.Glyph.Advance * letter.Size);
        }

        lines.Add(new Line(first, end, width, size == 0 ? 1 : size));
    }

    /// <summary>Wraps the text at the narrowest width that needs no more lines, so that the last line doesn't hold a lonely word.</summary>
    private void EvenOut(float width)
    {
        var count = lines.Count;
        var (low, high) = (width / count, width);
        for (var i = 0; i < 8; i++)
        {
            var middle = (low + high) / 2;
            BreakLines(middle);
            if (lines.Count > count) low = middle;
            else high = middle;
        }

        BreakLines(high);
    }

    private void CutLines(float width)
    {
        for (var i = 0; i < lines.Count; i++)
        {
            if (lines[i].Width <= width + 0.001f) continue;
            var (first, end) = (lines[i].First, lines[i].End);
            var dots = letters[first] with { Glyph = done.Font.Find(Ellipsis), CodePoint = Ellipsis };
            dots.Advance = dots.Glyph.Advance * dots.Size;
            var start = done.Overflow == TextOverflow.CutStart;
            var rest = lines[i].Width + dots.Advance;
            var cut = 0;
            while (cut < end - first - 1 && rest > width) rest -= letters[start ? first + cut++ : end - 1 - cut++].Advance;

            letters.RemoveRange(start ? first : end - cut, cut);
            letters.Insert(start ? first : end - cut, dots with { Index = start ? letters[first].Index : dots.Index });
            BreakLines(float.PositiveInfinity);
        }
    }

    private void PlaceLines()
    {
        Width = 0;
        Height = 0;
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var height = done.LineHeight * line.Size;
            line.Left = done.Align switch { TextAlign.Left => 0, TextAlign.Center => -line.Width / 2, _ => -line.Width };
            line.Top = Height;
            line.Baseline = Height + height / 2 + CapitalHeight / 2 * line.Size;
            lines[i] = line;
            Width = MathF.Max(Width, line.Width);
            Height += height;
        }

        if (lines.Count == 0) Height = done.LineHeight;
    }

    private void BuildRuns()
    {
        if (ids.Length < letters.Count)
        {
            ids = new ushort[letters.Count * 2];
            places = new SKPoint[letters.Count * 2];
        }

        colors.Clear();
        foreach (var letter in letters)
            if (!colors.Contains(letter.Color)) colors.Add(letter.Color);

        foreach (var color in colors)
        {
            foreach (var line in lines) AddLetters(line, color);
            if (builder.Build() is { } blob) runs.Add(new Run(blob, color));
        }
    }

    private void AddLetters(Line line, Color? color)
    {
        var count = 0;
        Font? font = null;
        var size = 0f;
        for (var i = line.First; i <= line.End; i++)
        {
            var letter = i < line.End ? letters[i] : default;
            var letterSize = letter.Size * letter.Glyph.Scale;
            if (count > 0 && (letter.Glyph.Font is null || !ReferenceEquals(letter.Glyph.Font, font) || letterSize != size))
            {
                AddRun(font!, size, ids.AsSpan(0, count), places.AsSpan(0, count));
                count = 0;
            }

            if (letter.Glyph.Font is null || letter.CodePoint is ' ' or '\t' || letter.Color != color) continue;
            font = letter.Glyph.Font;
            size = letterSize;
            var inCell = done.Cells && letter.CodePoint is >= '0' and <= '9'
                ? (done.Font.DigitWidth - letter.Glyph.Advance) * letter.Size / 2
                : 0;
            ids[count] = letter.Glyph.Id;
            places[count++] = new SKPoint(
                (line.Left + letter.X + inCell) * Font.MeasuredSize,
                (line.Baseline + letter.Glyph.Drop * letter.Size) * Font.MeasuredSize);
        }
    }

    private static void AddRun(Font font, float size, ReadOnlySpan<ushort> ids, ReadOnlySpan<SKPoint> places)
    {
        var drawn = font.Drawn;
        drawn.Size = Font.MeasuredSize * size;
        builder.AddPositionedRun(ids, drawn, places);
        drawn.Size = Font.MeasuredSize;
    }

    private void ClearRuns()
    {
        foreach (var run in runs) run.Blob.Dispose();
        runs.Clear();
    }
}
