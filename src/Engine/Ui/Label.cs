/*
 * Lays out a text and paints it with an optional outline and shadow, and tells layouts how much
 * room it would like. Arrangements are in units of the text size, so room is divided by the size
 * before a request, and the resulting widths and heights are multiplied by it. Painting picks a
 * size, arranges the text for it and draws the runs on a scaled canvas. Setters that can alter the
 * arrangement go through ChangeText, which outdates the fitted size and marks the layout; the
 * others only cause a repaint.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Shows a text. Icons are letters too, by their code points.</summary>
public sealed class Label : Graphic, ILayoutSized
{
    /// <summary>What <see cref="Size"/> and <see cref="LineHeight"/> start with.</summary>
    private const float NormalSize = 28;
    private const float NormalLineHeight = 1.375f;

    private readonly TextLayout layout = new();
    /// <summary>
    /// Kept apart from the layout for painting, so that asking for a size doesn't replace the
    /// arrangement that Paint made.
    /// </summary>
    private readonly TextLayout measure = new();
    private float fittedSize;
    /// <summary>
    /// The area and text version that the fitted size belongs to. Fit searches again as soon as
    /// either differs.
    /// </summary>
    private (Vector2 Area, int Version) fitted;
    private int version;

    [field: Stored]
    public string Text
    {
        get;
        set => ChangeText(ref field, value ?? "");
    } = "";

    /// <summary>The default font when there is none.</summary>
    [field: Stored]
    public Font? Font
    {
        get;
        set => ChangeText(ref field, value);
    }

    [field: Stored]
    public float Size
    {
        get;
        set => ChangeText(ref field, MathF.Max(value, 0));
    } = NormalSize;

    /// <summary>As a part of the size.</summary>
    [field: Stored]
    public float LineHeight
    {
        get;
        set => ChangeText(ref field, value);
    } = NormalLineHeight;

    [field: Stored]
    public TextAlign Align
    {
        get;
        set => ChangeText(ref field, value);
    }

    [field: Stored]
    public VerticalAlign VerticalAlign
    {
        get;
        // Only shifts the finished block in Paint, so the fitted size and the layout stay valid.
        set => Change(ref field, value);
    } = VerticalAlign.Middle;

    [field: Stored]
    public bool Wrap
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>Breaks into lines of even length.</summary>
    [field: Stored]
    public bool EvenLines
    {
        get;
        set => ChangeText(ref field, value);
    }

    [field: Stored]
    public TextOverflow Overflow
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>The text is as large as fits, from <see cref="MinSize"/> to <see cref="MaxSize"/>.</summary>
    [field: Stored]
    public bool AutoSize
    {
        get;
        set => ChangeText(ref field, value);
    }

    [field: Stored]
    public float MinSize
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>0 stands for the normal size.</summary>
    [field: Stored]
    public float MaxSize
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>Whether marks such as &lt;size=50%&gt; count.</summary>
    [field: Stored]
    public bool RichText
    {
        get;
        set => ChangeText(ref field, value);
    } = true;

    /// <summary>All digits take the same room, so that a running number stands still.</summary>
    [field: Stored]
    public bool EvenDigits
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>How far the outline reaches outside the letters.</summary>
    [field: Stored]
    public float OutlineWidth
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public Color OutlineColor
    {
        get;
        set => Change(ref field, value);
    } = Color.Black;

    [field: Stored]
    public bool Shadow
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public Color ShadowColor
    {
        get;
        set => Change(ref field, value);
    } = new(0, 0, 0, 0.5f);

    /// <summary>To the right and up.</summary>
    [field: Stored]
    public Vector2 ShadowOffset
    {
        get;
        set => Change(ref field, value);
    } = new(0, -4);

    /// <summary>Of the text in one line, or in the lines that it was given.</summary>
    public float PreferredWidth => Measured(float.PositiveInfinity).Width * LargestSize;

    /// <summary>At the rectangle's present width.</summary>
    public float PreferredHeight => Measured(Wrap ? Rect.Size.x / MathF.Max(LargestSize, 1e-3f) : float.PositiveInfinity).Height * LargestSize;

    float ILayoutSized.Minimum(int axis) => 0;

    /// <summary>
    /// The height of a wrapped text depends on the rectangle's present width, so the width has to
    /// be in place before axis 1 is asked for. At size 28 and width 280, lines break at 280 / 28 =
    /// 10 units.
    /// </summary>
    float ILayoutSized.Preferred(int axis) => axis == 0 ? PreferredWidth : PreferredHeight;

    float ILayoutSized.Flexible(int axis) => -1;

    int ILayoutSized.Priority => 0;

    /// <summary>
    /// With AutoSize this is the upper limit, not the fitted size, so preferred sizes don't depend
    /// on what Fit finds.
    /// </summary>
    private float LargestSize => AutoSize && MaxSize > 0 ? MaxSize : Size;

    private Font UsedFont => Font is { IsAlive: true } font ? font : Ui.Font.Default;

    /// <summary>
    /// One text size of margin for the letters themselves, plus what the effects add. Size 28,
    /// outline 2 and shadow (0, -4) give 28 + 2 + 4 = 34.
    /// </summary>
    protected internal override float Overhang =>
        LargestSize + OutlineWidth + (Shadow ? MathF.Max(MathF.Abs(ShadowOffset.x), MathF.Abs(ShadowOffset.y)) : 0) + Stickout;

    /// <summary>A line that is longer than the rectangle is still seen.</summary>
    private float Stickout => Wrap || Overflow != TextOverflow.Show ? 0 : MathF.Max(0, Measured(float.PositiveInfinity).Width * LargestSize - Rect.Size.x);

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        var shown = AutoSize ? Fit(size) : Size;
        // Leaving here also keeps a size of 0 from becoming a divisor below.
        if (Text.Length == 0 || shown <= 0) return;
        layout.Arrange(RequestFor(size.x / shown));
        var scale = shown / Ui.Font.MeasuredSize;
        var x = Align switch { TextAlign.Left => 0, TextAlign.Center => size.x / 2, _ => size.x };
        // Negative if the text is higher than the rectangle; with Middle it then sticks out
        // equally at the top and bottom.
        var room = size.y - layout.Height * shown;
        var y = VerticalAlign switch { VerticalAlign.Top => 0, VerticalAlign.Middle => room / 2, _ => room };

        var canvas = painter.Canvas;
        canvas.Translate(x, y);
        canvas.Scale(scale);
        // Shadow, outline and letters are painted in this order so that each covers the one
        // before. Lengths are divided by the scale because the canvas multiplies them again, and y
        // is negated because it points down here: at scale 0.5, an offset of -4 becomes 8, which
        // shows as 4 downwards.
        if (Shadow) PaintLetters(canvas, painter, ShadowColor, ShadowOffset.x / scale, -ShadowOffset.y / scale, OutlineWidth / scale);
        if (OutlineWidth > 0) PaintLetters(canvas, painter, OutlineColor, 0, 0, OutlineWidth / scale);
        foreach (var run in layout.MakeRuns()) canvas.DrawText(run.Blob, 0, 0, painter.Fill(ColorOf(run)));
    }

    private void PaintLetters(SKCanvas canvas, Painter painter, Color color, float x, float y, float outline)
    {
        foreach (var run in layout.MakeRuns())
        {
            var paint = painter.Fill(color);
            if (outline > 0)
            {
                paint.Style = SKPaintStyle.StrokeAndFill;
                // A stroke is centred on the letter's edge, so only half of its width reaches
                // outside.
                paint.StrokeWidth = outline * 2;
                paint.StrokeJoin = SKStrokeJoin.Round;
            }

            canvas.DrawText(run.Blob, x, y, paint);
            paint.Style = SKPaintStyle.Fill;
        }
    }

    /// <summary>
    /// A run's own colour replaces the label's, but still fades with it: alpha 0.5 in a label of
    /// alpha 0.5 gives 0.25.
    /// </summary>
    private Color ColorOf(TextLayout.Run run) => run.Color is { } own ? own.WithAlpha(own.a * Color.a) : Color;

    private TextLayout.Request RequestFor(float width, bool even = true) => new(
        Text, UsedFont, Wrap || Overflow != TextOverflow.Show ? width : float.PositiveInfinity,
        LineHeight, Align, Overflow, Wrap, EvenLines && even, RichText, EvenDigits);

    private TextLayout Measured(float width)
    {
        // Every call arranges the same object anew, so read the result before measuring again.
        // Overflow is set to Show so that the full extent of the text counts.
        measure.Arrange(RequestFor(width, even: false) with { Align = TextAlign.Left, Overflow = TextOverflow.Show });
        return measure;
    }

    /// <summary>The largest size at which the text keeps within the rectangle.</summary>
    private float Fit(Vector2 area)
    {
        if (fitted == (area, version)) return fittedSize;
        fitted = (area, version);
        // MinSize is capped so that the range can't be reversed when it's above the largest size.
        var (low, high) = (MathF.Min(MinSize, LargestSize), LargestSize);
        if (Fits(area, high)) return fittedSize = high;
        // Halves the range until it's at most 0.1 wide, ten times at most. From 10 to 28 that
        // takes 8 steps, as 18 / 256 is about 0.07.
        for (var i = 0; i < 10 && high - low > 0.1f; i++)
        {
            var middle = (low + high) / 2;
            if (Fits(area, middle)) low = middle;
            else high = middle;
        }

        // The low end is the last size that fitted, or the minimum if none did, so the text can
        // still be too large.
        return fittedSize = low;
    }

    private bool Fits(Vector2 area, float size)
    {
        var text = Measured(Wrap ? area.x / size : float.PositiveInfinity);
        // Height only counts for wrapped text. The 0.01 keeps rounding from rejecting a text that
        // just fits.
        return text.Width * size <= area.x + 0.01f && (!Wrap || text.Height * size <= area.y + 0.01f);
    }

    private void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        version++;
        MarkChanged();
        if (Running) Layout.Mark(Rect);
    }
}
