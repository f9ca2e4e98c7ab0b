using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Breaks a text into lines and places its letters. All lengths are multiples of the font size.</summary>
internal sealed class TextLayout
{
    /// <summary>The height of capitals in our fonts. Lines are centred on it, because most texts are in capitals.</summary>
    public const float CapitalHeight = 0.7f;

    private const char Ellipsis = '\u2026';

    /// <summary>A limit is needed because names and descriptions may come from other users.</summary>
    private const int MaxLetters = 20_000;

    /// <summary>A line still fits if it exceeds the available width by less than this.</summary>
    private const float RoundingError = 0.001f;

    /// <summary>Maximum distance by which letters stick out of their line, as a fraction of the font size.</summary>
    private const float MaxOverhang = 0.25f;

    // These buffers are shared, because some texts, such as timers, get a new layout in every frame.
    private static readonly SKTextBlobBuilder builder = new();
    private static readonly List<Color?> colors = [];
    private static ushort[] glyphIds = new ushort[64];
    private static SKPoint[] glyphPositions = new SKPoint[64];

    private readonly List<Letter> letters = [];
    private readonly List<Line> lines = [];
    private readonly List<Run> runs = [];

    /// <summary>The argument of the last <see cref="Arrange"/> call.</summary>
    private Request request;

    /// <summary>The properties of a <see cref="Label"/> that affect its layout.</summary>
    /// <param name="Width">Maximum width of a line. Infinite for no limit.</param>
    internal readonly record struct Request(
        string Text, Font Font, float Width, float LineHeight, TextAlign Align, TextOverflow Overflow,
        bool Wrap, bool EvenLines, bool RichText, bool EvenDigits);

    private struct Letter
    {
        public Font.Glyph Glyph;

        /// <summary>Null for the colour of the whole text.</summary>
        public Color? Color;

        /// <summary>Index in the original text, including its tags.</summary>
        public int Index;
        public int CodePoint;

        /// <summary>1 unless a tag changes it.</summary>
        public float Size;

        /// <summary>Distance to the next letter.</summary>
        public float Advance;

        /// <summary>Distance from the beginning of the line.</summary>
        public float X;
    }

    /// <param name="Size">The size of the largest letter.</param>
    private record struct Line(int First, int End, float Width, float Size)
    {
        /// <summary>
        /// The line's left end, relative to the layout's origin. The origin is at the left edge, the centre or the right edge of the text,
        /// depending on the alignment.
        /// </summary>
        public float Left;
        public float Top;
        public float Baseline;
    }

    /// <summary>Letters of one colour. If the colour is null, they have that of the whole text.</summary>
    internal readonly record struct Run(SKTextBlob Blob, Color? Color);

    public float Width { get; private set; }

    /// <summary>The left end of the longest line, relative to the layout's origin. 0 for text that is aligned to the left.</summary>
    public float Left => LeftOf(Width);

    /// <summary>
    /// Returns the area that the letters are painted on, plus a margin. It's a bit larger than the lines, because some letters stick out
    /// of them.
    /// </summary>
    public SKRect AreaWith(float margin)
    {
        margin += MaxOverhang;
        return new SKRect(Left - margin, -margin, Left + Width + margin, Height + margin);
    }

    /// <summary>Increases with each new layout.</summary>
    public int Version { get; private set; }

    public float Height { get; private set; }

    /// <summary>Creates the layout, unless the request is the same as the last one.</summary>
    public void Arrange(in Request newRequest)
    {
        if (newRequest == request) return;
        request = newRequest;
        Version++;
        ReadLetters();
        BreakLines(request.Wrap ? request.Width : float.PositiveInfinity);
        if (request is { Wrap: true, EvenLines: true } && lines.Count > 1) EvenOut(request.Width);
        if (!request.Wrap && request.Overflow != TextOverflow.Show) CutLines(request.Width);
        PlaceLines();
        ClearRuns();
    }

    /// <summary>Returns the letters in the format that Skia needs. It's created when it's first needed.</summary>
    public List<Run> GetRuns()
    {
        if (runs.Count == 0 && letters.Count > 0) MakeRuns();
        return runs;
    }

    /// <summary>Returns the position of a caret in front of the letter with this index in the text.</summary>
    public (float X, float Top, float Height) CaretAt(int index)
    {
        if (lines.Count == 0) return (0, 0, request.LineHeight);
        var line = LineAt(index);
        var x = 0f;
        for (var i = line.First; i < line.End && letters[i].Index < index; i++)
            if (letters[i].CodePoint != '\n') x = letters[i].X + letters[i].Advance;
        return (line.Left + x, line.Top, request.LineHeight * line.Size);
    }

    /// <summary>The line that holds the letter with this index in the text.</summary>
    private Line LineAt(int index)
    {
        foreach (var line in lines)
        {
            var nextLineBeginsAfter = line.End >= letters.Count || letters[line.End].Index > index;
            if (nextLineBeginsAfter) return line;
        }

        return lines[^1];
    }

    /// <summary>The index in the text that is nearest to a point.</summary>
    public int IndexAt(float x, float y)
    {
        if (lines.Count == 0) return 0;
        var line = lines[0];
        foreach (var candidate in lines)
            if (candidate.Top <= y) line = candidate;
        for (var i = line.First; i < line.End; i++)
        {
            var middleOfLetter = line.Left + letters[i].X + letters[i].Advance / 2;
            if (letters[i].CodePoint == '\n' || x < middleOfLetter) return letters[i].Index;
        }

        // Behind the last letter of a wrapped line, the caret would already be at the start of the next line. So it stays in front of that
        // letter, which is usually a space.
        var isLastLine = line.End >= letters.Count;
        return isLastLine ? request.Text.Length : letters[line.End - 1].Index;
    }

    /// <summary>Reads the letters with their glyph, size, colour and width from the text, without the tags.</summary>
    private void ReadLetters()
    {
        letters.Clear();
        var font = request.Font;
        var tags = new TextTags(request.Text, request.RichText);
        var hasLowerCase = false;
        while (letters.Count < MaxLetters && tags.ReadLetter())
        {
            // Line breaks have no glyph, and tabs are shown as spaces.
            var codePoint = tags.CodePoint;
            var weightedFont = font.WithWeight(tags.Weight);
            var glyph = codePoint is '\n' or '\r' ? default : weightedFont.GlyphFor(codePoint == '\t' ? ' ' : codePoint);
            if (codePoint < char.MaxValue && char.IsLower((char)codePoint)) hasLowerCase = true;
            letters.Add(new Letter
            {
                Glyph = glyph,
                Color = tags.Color,
                Index = tags.Index,
                CodePoint = codePoint,
                Size = tags.Size,
                Advance = (IsFixedWidthDigit(codePoint) ? font.DigitWidth : glyph.Advance) * tags.Size,
            });
        }

        // Text that is all capitals gets wider letter spacing.
        if (hasLowerCase || font.CapitalSpacing == 0) return;
        for (var i = 0; i < letters.Count; i++)
            if (letters[i].Glyph.Font is not null)
                letters[i] = letters[i] with { Advance = letters[i].Advance + font.CapitalSpacing * letters[i].Size };
    }

    /// <summary>Whether the character is a digit, and all digits get the same width.</summary>
    private bool IsFixedWidthDigit(int codePoint) => request.EvenDigits && codePoint is >= '0' and <= '9';

    /// <summary>Returns the space that was added to a letter: the letter spacing of capitals, or the padding of narrow digits.</summary>
    private static float AddedSpace(in Letter letter) => letter.Advance - letter.Glyph.Advance * letter.Size;

    /// <summary>Divides the letters into lines that are no longer than the width.</summary>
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

    /// <summary>
    /// The index after the last letter of a line. A line ends between two words, unless a single word is too long for it.
    /// </summary>
    private int EndOfLine(int first, float width)
    {
        var x = 0f;
        var wordEnd = -1;
        for (var i = first; i < letters.Count; i++)
        {
            var letter = letters[i];
            if (letter.CodePoint == '\n') return i + 1;
            x += letter.Advance;

            // Spaces at the end of a line may exceed the width, and so may the space that was added to the last letter.
            var isSpace = letter.CodePoint is ' ' or '\t';
            var sticksOut = !isSpace && x - AddedSpace(letter) > width + RoundingError;
            if (sticksOut && i > first) return wordEnd > 0 ? wordEnd : i;
            if (isSpace || letter.CodePoint is '-' or '/') wordEnd = i + 1;
        }

        return letters.Count;
    }

    /// <summary>Adds a line, and places its letters side by side from the line's beginning.</summary>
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

            // The width ends at the last visible letter, without the space that was added to it. Only texts with fixed-width digits keep
            // that space: otherwise, the width would depend on the last digit, and a number that changes quickly would jitter.
            var isVisible = letter.CodePoint is not (' ' or '\t' or '\n' or '\r');
            if (isVisible) width = x - (request.EvenDigits ? 0 : AddedSpace(letter));
        }

        lines.Add(new Line(first, end, width, size == 0 ? 1 : size));
    }

    /// <summary>Wraps the text at the smallest width that needs no additional lines, so that all lines get a similar length.</summary>
    private void EvenOut(float width)
    {
        // Halves the range of possible widths until it's small enough.
        var lineCount = lines.Count;
        var (low, high) = (width / lineCount, width);
        for (var i = 0; i < 8; i++)
        {
            var middle = (low + high) / 2;
            BreakLines(middle);
            if (lines.Count > lineCount) low = middle;
            else high = middle;
        }

        BreakLines(high);
    }

    /// <summary>Puts an ellipsis in place of letters at the start or end of lines that are too long.</summary>
    private void CutLines(float width)
    {
        var cutsStart = request.Overflow == TextOverflow.CutStart;
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            if (line.Width <= width + RoundingError) continue;
            var ellipsis = letters[line.First] with { Glyph = request.Font.GlyphFor(Ellipsis), CodePoint = Ellipsis };
            ellipsis.Advance = ellipsis.Glyph.Advance * ellipsis.Size;

            // Remove letters until the line fits, but keep at least one.
            var newWidth = line.Width + ellipsis.Advance;
            var cutLetters = 0;
            while (cutLetters < line.End - line.First - 1 && newWidth > width)
            {
                var next = cutsStart ? line.First + cutLetters : line.End - 1 - cutLetters;
                newWidth -= letters[next].Advance;
                cutLetters++;
            }

            var firstCut = cutsStart ? line.First : line.End - cutLetters;
            letters.RemoveRange(firstCut, cutLetters);
            if (cutsStart) ellipsis.Index = letters[line.First].Index;
            letters.Insert(firstCut, ellipsis);

            // The lines contain indices of letters, which have changed. This only updates them, and breaks no lines because of their width.
            BreakLines(float.PositiveInfinity);
        }
    }

    /// <summary>Returns the left end of a line or text of this width; see <see cref="Line.Left"/>.</summary>
    private float LeftOf(float width) => request.Align switch { TextAlign.Left => 0, TextAlign.Center => -width / 2, _ => -width };

    /// <summary>Places the lines below each other, and calculates the size of the whole text.</summary>
    private void PlaceLines()
    {
        Width = 0;
        Height = 0;
        for (var i = 0; i < lines.Count; i++)
        {
            var line = lines[i];
            var lineHeight = request.LineHeight * line.Size;
            line.Left = LeftOf(line.Width);
            line.Top = Height;

            // Capitals are centred in the line.
            line.Baseline = line.Top + lineHeight / 2 + CapitalHeight / 2 * line.Size;
            lines[i] = line;
            Width = MathF.Max(Width, line.Width);
            Height += lineHeight;
        }

        if (lines.Count == 0) Height = request.LineHeight;
    }

    /// <summary>Creates a run for each colour that occurs in the text.</summary>
    private void MakeRuns()
    {
        if (glyphIds.Length < letters.Count)
        {
            glyphIds = new ushort[letters.Count * 2];
            glyphPositions = new SKPoint[letters.Count * 2];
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

    /// <summary>
    /// Adds a line's letters of one colour to the builder. Letters are collected in the glyph buffers until one with another font or size
    /// follows.
    /// </summary>
    private void AddLetters(Line line, Color? color)
    {
        var count = 0;
        Font? font = null;
        var size = 0f;
        for (var i = line.First; i < line.End; i++)
        {
            var letter = letters[i];
            var isVisible = letter.Glyph.Font is not null && letter.CodePoint is not (' ' or '\t');
            if (!isVisible || letter.Color != color) continue;

            var letterSize = letter.Size * letter.Glyph.Scale;
            var hasSameFont = ReferenceEquals(letter.Glyph.Font, font) && letterSize == size;
            if (count > 0 && !hasSameFont)
            {
                AddGlyphs(font!, size, count);
                count = 0;
            }

            font = letter.Glyph.Font;
            size = letterSize;

            // Narrow digits are centred in the fixed width.
            var indent = IsFixedWidthDigit(letter.CodePoint) ? (request.Font.DigitWidth - letter.Glyph.Advance) * letter.Size / 2 : 0;
            glyphIds[count] = letter.Glyph.Id;
            glyphPositions[count] = new SKPoint(
                (line.Left + letter.X + indent) * Font.MeasuredSize,
                (line.Baseline + letter.Glyph.Drop * letter.Size) * Font.MeasuredSize);
            count++;
        }

        if (count > 0) AddGlyphs(font!, size, count);
    }

    /// <summary>Adds the first <c>count</c> glyphs of the buffers to the builder.</summary>
    private static void AddGlyphs(Font font, float size, int count)
    {
        var skiaFont = font.SkiaFont;
        skiaFont.Size = Font.MeasuredSize * size;
        builder.AddPositionedRun(glyphIds.AsSpan(0, count), skiaFont, glyphPositions.AsSpan(0, count));
        skiaFont.Size = Font.MeasuredSize;
    }

    private void ClearRuns()
    {
        foreach (var run in runs) run.Blob.Dispose();
        runs.Clear();
    }
}
