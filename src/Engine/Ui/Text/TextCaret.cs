using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Paints the selection and caret of a text field, behind the letters of the label on the same object.</summary>
public sealed class TextCaret : Graphic
{
    private const float Width = 3;

    private int caret;

    /// <summary>The other end of the selection. If nothing is selected, it's the same as the caret.</summary>
    private int anchor;
    private bool isCaretVisible;
    private bool hasKeyboard;

    public Color SelectionColor = new(0, 0.4f, 1, 0.6f);

    /// <summary>Copies the state of the text field, and repaints the caret if anything has changed.</summary>
    internal void Show(int newCaret, int newAnchor, bool showsCaret, bool hasFocus)
    {
        if ((newCaret, newAnchor, showsCaret, hasFocus) == (caret, anchor, isCaretVisible, hasKeyboard)) return;
        caret = newCaret;
        anchor = newAnchor;
        isCaretVisible = showsCaret;
        hasKeyboard = hasFocus;
        MarkChanged();
    }

    protected internal override SKRect PaintedArea(Vector2 size)
    {
        if (!hasKeyboard || GetComponent<Label>() is not { } label) return SKRect.Empty;
        var area = label.PaintedArea(size);
        return new SKRect(MathF.Min(0, area.Left), MathF.Min(0, area.Top), MathF.Max(size.x, area.Right), MathF.Max(size.y, area.Bottom));
    }

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (!hasKeyboard || GetComponent<Label>() is not { } label) return;
        if (anchor != caret) PaintSelection(painter, label, Math.Min(anchor, caret), Math.Max(anchor, caret));
        if (!isCaretVisible) return;
        var line = label.CaretAt(caret);
        painter.Canvas.DrawRect(line.x - Width / 2, line.y, MathF.Max(Width, 1 / painter.Scale), line.height, painter.Fill(Color));
    }

    /// <summary>Marks the letters between two places in the text, which may be on different lines.</summary>
    private void PaintSelection(Painter painter, Label label, int first, int end)
    {
        var (start, stop) = (label.CaretAt(first), label.CaretAt(end));
        var paint = painter.Fill(SelectionColor);
        var isOneLine = start.y == stop.y;
        if (isOneLine)
        {
            painter.Canvas.DrawRect(SKRect.Create(start.x, start.y, stop.x - start.x, start.height), paint);
            return;
        }

        // The end of the first line, all lines between, and the beginning of the last one.
        var width = MathF.Max(Rect.Size.x, label.PreferredWidth);
        var secondTop = start.y + start.height;
        painter.Canvas.DrawRect(SKRect.Create(start.x, start.y, MathF.Max(0, width - start.x), start.height), paint);
        painter.Canvas.DrawRect(SKRect.Create(0, secondTop, width, MathF.Max(0, stop.y - start.y - start.height)), paint);
        painter.Canvas.DrawRect(SKRect.Create(0, stop.y, stop.x, stop.height), paint);
    }
}
