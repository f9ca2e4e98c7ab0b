using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Paints a text field's selection and caret, below the letters of the label on the same object.</summary>
public sealed class TextCaret : Graphic
{
    private const float Width = 3;

    private int from;
    private int to;
    private bool blink;
    private bool active;

    public Color SelectionColor = new(0, 0.4f, 1, 0.6f);

    internal void Show(int caret, int anchor, bool visible, bool hasKeyboard)
    {
        if ((caret, anchor, visible, hasKeyboard) == (to, from, blink, active)) return;
        to = caret;
        from = anchor;
        blink = visible;
        active = hasKeyboard;
        MarkChanged();
    }

    protected internal override SKRect PaintedArea(Vector2 size)
    {
        if (!active || GetComponent<Label>() is not { } label) return SKRect.Empty;
        var area = label.PaintedArea(size);
        return new SKRect(MathF.Min(0, area.Left), MathF.Min(0, area.Top), MathF.Max(size.x, area.Right), MathF.Max(size.y, area.Bottom));
    }

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (!active || GetComponent<Label>() is not { } label) return;
        if (from != to) PaintSelection(painter, label, Math.Min(from, to), Math.Max(from, to));
        if (!blink) return;
        var place = label.CaretAt(to);
        painter.Canvas.DrawRect(place.x - Width / 2, place.y, MathF.Max(Width, 1 / painter.Scale), place.height, painter.Fill(Color));
    }

    private void PaintSelection(Painter painter, Label label, int first, int end)
    {
        var (start, stop) = (label.CaretAt(first), label.CaretAt(end));
        var paint = painter.Fill(SelectionColor);
        if (start.y == stop.y)
        {
            painter.Canvas.DrawRect(SKRect.Create(start.x, start.y, stop.x - start.x, start.height), paint);
            return;
        }

        var width = MathF.Max(Rect.Size.x, label.PreferredWidth);
        painter.Canvas.DrawRect(SKRect.Create(start.x, start.y, MathF.Max(0, width - start.x), start.height), paint);
        painter.Canvas.DrawRect(SKRect.Create(0, start.y + start.height, width, MathF.Max(0, stop.y - start.y - start.height)), paint);
        painter.Canvas.DrawRect(SKRect.Create(0, stop.y, stop.x, stop.height), paint);
    }
}
