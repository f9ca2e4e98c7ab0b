using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Scripting;

/// <summary>A dark ground whose dots move with the graph, so that panning is seen also where there is no node.</summary>
public sealed class DottedGround : Graphic
{
    private const float Spacing = 48;
    private const float NarrowestSpacing = 36;
    private const float DotSize = 4;

    private SKPoint[] dots = [];
    private (Vector2 Size, float Step) dotted;
    private Vector2 origin;
    private float step = Spacing;

    /// <param name="offset">Of the graph's origin from the middle.</param>
    public void Follow(Vector2 offset, float zoom)
    {
        var apart = Spacing * zoom;
        while (apart < NarrowestSpacing) apart *= 2;
        Change(ref origin, offset);
        Change(ref step, apart);
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        canvas.DrawRect(0, 0, size.x, size.y, painter.Fill(Style.Work0));
        if (!dotted.Equals((size, step))) MakeDots(size);
        canvas.Translate((size.x / 2 + origin.x) % step, (size.y / 2 - origin.y) % step);
        canvas.DrawPoints(SKPointMode.Points, dots, painter.Stroke(Style.Work2, DotSize, SKStrokeCap.Square));
    }

    private void MakeDots(Vector2 size)
    {
        var columns = (int)(size.x / step) + 2;
        var rows = (int)(size.y / step) + 2;
        dots = [.. Enumerable.Range(0, columns * rows).Select(i => new SKPoint(i % columns * step, i / columns * step))];
        dotted = (size, step);
    }
}
