using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Shows a text. Icons can be part of it: they are characters of the icon font.</summary>
public sealed class Label : Graphic, ILayoutSized
{
    /// <summary>What <see cref="Size"/> and <see cref="LineHeight"/> start with.</summary>
    private const float NormalSize = 28;
    private const float NormalLineHeight = 1.375f;

    /// <summary>The text as it is painted.</summary>
    private readonly TextLayout layout = new();

    /// <summary>For finding out how much room the text would need, without changing what is painted.</summary>
    private readonly TextLayout trialLayout = new();
    private readonly StretchedText stretched = new();

    /// <summary>The result of the last <see cref="FindFittingSize"/>, and what it depended on.</summary>
    private float fittingSize;
    private (Vector2 Area, int TextVersion) fittedTo;
    private int textVersion;

    [field: Stored]
    public string Text
    {
        get;
        set => ChangeText(ref field, value ?? "");
    } = "";

    /// <summary>If null, the default font is used.</summary>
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

    /// <summary>As a multiple of the font size.</summary>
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

    /// <summary>If 0, <see cref="Size"/> is the largest size.</summary>
    [field: Stored]
    public float MaxSize
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>Whether tags such as &lt;size=50%&gt; are interpreted instead of shown.</summary>
    [field: Stored]
    public bool RichText
    {
        get;
        set => ChangeText(ref field, value);
    } = true;

    /// <summary>Whether all digits get the same width, so that a number that changes quickly doesn't jitter.</summary>
    [field: Stored]
    public bool EvenDigits
    {
        get;
        set => ChangeText(ref field, value);
    }

    /// <summary>How far the outline reaches beyond the letters, as a fraction of the font size.</summary>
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

    /// <summary>To the right and up, as fractions of the font size.</summary>
    [field: Stored]
    public Vector2 ShadowOffset
    {
        get;
        set => Change(ref field, value);
    } = new(0, -0.1f);

    /// <summary>The text's width without wrapping: only its own line breaks count.</summary>
    public float PreferredWidth => Measure(float.PositiveInfinity).Width * LargestSize;

    /// <summary>The text's height at the rectangle's current width.</summary>
    public float PreferredHeight
    {
        get
        {
            // The font size may be 0.
            var width = Wrap ? Rect.Size.x / MathF.Max(LargestSize, 1e-3f) : float.PositiveInfinity;
            return Measure(width).Height * LargestSize;
        }
    }

    /// <summary>A text that can't be wrapped, shrunk or cut off needs its full width.</summary>
    float ILayoutSized.Minimum(int axis) => axis == 0 && !Wrap && !AutoSize && Overflow == TextOverflow.Show ? PreferredWidth : 0;

    float ILayoutSized.Preferred(int axis) => axis == 0 ? PreferredWidth : PreferredHeight;

    float ILayoutSized.Flexible(int axis) => -1;

    int ILayoutSized.Priority => 0;

    private float LargestSize => AutoSize && MaxSize > 0 ? MaxSize : Size;

    private Font UsedFont => Font is { IsAlive: true } font ? font : Ui.Font.Default;

    protected internal override SKRect PaintedArea(Vector2 size)
    {
        var (fontSize, origin) = Arrange(size);
        if (Text.Length == 0 || fontSize <= 0) return SKRect.Empty;
        var area = layout.AreaWith(Look.Reach);
        return new SKRect(
            origin.x + area.Left * fontSize, origin.y + area.Top * fontSize,
            origin.x + area.Right * fontSize, origin.y + area.Bottom * fontSize);
    }

    /// <summary>
    /// The label's opacity is left out here. It's applied later to the whole text, including the parts that tags give a colour of their
    /// own.
    /// </summary>
    private LabelLook Look => new(Color.WithAlpha(1), OutlineWidth, OutlineColor, Shadow, ShadowColor, ShadowOffset);

    /// <summary>
    /// Returns the position and height of a caret in front of the letter at this index. The position is relative to the label's upper left
    /// corner, with y pointing down.
    /// </summary>
    public Rect CaretAt(int index)
    {
        var (fontSize, origin) = Arrange(Rect.Size);
        var caret = layout.CaretAt(index);
        return new Rect(origin.x + caret.X * fontSize, origin.y + caret.Top * fontSize, 0, caret.Height * fontSize);
    }

    /// <summary>The index in the text that is nearest to a point.</summary>
    public int IndexAt(Vector2 point)
    {
        var (fontSize, origin) = Arrange(Rect.Size);
        return fontSize > 0 ? layout.IndexAt((point.x - origin.x) / fontSize, (point.y - origin.y) / fontSize) : 0;
    }

    /// <summary>
    /// Updates the layout. Returns the font size and the layout's origin: the top of the first line, at the left edge, the centre or the
    /// right edge of the area, depending on the alignment.
    /// </summary>
    private (float FontSize, Vector2 Origin) Arrange(Vector2 area)
    {
        var fontSize = AutoSize ? FindFittingSize(area) : Size;
        if (fontSize <= 0) return (0, Vector2.Zero);
        layout.Arrange(RequestFor(area.x / fontSize));
        var freeHeight = area.y - layout.Height * fontSize;
        var x = Align switch { TextAlign.Left => 0, TextAlign.Center => area.x / 2, _ => area.x };
        var y = VerticalAlign switch { VerticalAlign.Top => 0, VerticalAlign.Middle => freeHeight / 2, _ => freeHeight };
        return (fontSize, new Vector2(x, y));
    }

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (Text.Length == 0) return;
        var (fontSize, origin) = Arrange(size);
        if (fontSize <= 0) return;

        var look = Look;
        var canvas = painter.Canvas;
        canvas.Translate(origin.x, origin.y);

        // Text that is wrapped or cut off can't be stretched, because its lines contain different letters at each size.
        var isChangingSize = stretched.TrackSize(fontSize * painter.Scale);
        if (isChangingSize && !DependsOnWidth)
        {
            stretched.Paint(painter, layout, look, fontSize, Color.a);
            return;
        }

        // An outline or shadow must not shine through translucent letters. So all of them are painted opaque on a layer, which is then
        // painted translucently.
        canvas.Scale(fontSize);
        var alpha = Color.a * painter.Alpha;
        var needsLayer = alpha < 1 && look.IsLayered;

        // Fill() applies the painter's opacity itself, unlike LabelLook.
        if (needsLayer) canvas.SaveLayer(layout.AreaWith(look.Reach), painter.Fill(new Color(0, 0, 0, Color.a)));
        look.Paint(canvas, layout, needsLayer ? 1 : alpha);
        if (needsLayer) canvas.Restore();
    }

    private bool DependsOnWidth => Wrap || Overflow != TextOverflow.Show;

    /// <param name="width">As a multiple of the font size.</param>
    private TextLayout.Request RequestFor(float width) => new(
        Text, UsedFont, DependsOnWidth ? width : float.PositiveInfinity,
        LineHeight, Align, Overflow, Wrap, EvenLines, RichText, EvenDigits);

    /// <summary>Lays the text out for measuring only. The result is valid until the next call.</summary>
    /// <param name="width">As a multiple of the font size.</param>
    private TextLayout Measure(float width)
    {
        trialLayout.Arrange(RequestFor(width) with { EvenLines = false, Align = TextAlign.Left, Overflow = TextOverflow.Show });
        return trialLayout;
    }

    /// <summary>Returns the largest font size at which the text fits into the area.</summary>
    private float FindFittingSize(Vector2 area)
    {
        if (fittedTo == (area, textVersion)) return fittingSize;
        fittedTo = (area, textVersion);
        fittingSize = LargestSize;
        if (Fits(area, fittingSize)) return fittingSize;

        // Halves the range of possible sizes until it's small enough.
        var (low, high) = (MathF.Min(MinSize, LargestSize), LargestSize);
        for (var i = 0; i < 10 && high - low > 0.1f; i++)
        {
            var middle = (low + high) / 2;
            if (Fits(area, middle)) low = middle;
            else high = middle;
        }

        fittingSize = low;
        return fittingSize;
    }

    private bool Fits(Vector2 area, float fontSize)
    {
        const float roundingError = 0.01f;
        var text = Measure(Wrap ? area.x / fontSize : float.PositiveInfinity);
        var fitsInWidth = text.Width * fontSize <= area.x + roundingError;
        return fitsInWidth && (!Wrap || text.Height * fontSize <= area.y + roundingError);
    }

    protected override void OnDestroy() => stretched.Dispose();

    private void ChangeText<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        textVersion++;
        MarkChanged();
        if (Running) Layout.Mark(Rect);
    }
}
