using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Scripting;

/// <summary>A dark background whose dots move with the graph, so that panning is visible even where there is no node.</summary>
public sealed class DottedGround : Graphic
{
    private const float Spacing = 48;
    private const float MinSpacing = 36;
    private const float DotSize = 4;

    private SKVertices? dots;
    private (Vector2 Size, float Step) madeFor;
    private Vector2 origin;
    private float step = Spacing;

    /// <param name="offset">From the middle to the graph's origin.</param>
    public void Follow(Vector2 offset, float zoom)
    {
        var spacing = Spacing * zoom;
        while (spacing < MinSpacing) spacing *= 2;
        Change(ref origin, offset);
        Change(ref step, spacing);
    }

    /// <summary>Paints the dark ground with its dots, which move along when the user scrolls.</summary>
    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;

        // Without a graphics card, clearing is far faster than painting a rectangle.
        canvas.Save();
        canvas.ClipRect(new SKRect(0, 0, size.x, size.y));
        canvas.Clear(painter.Fill(Style.Work0).ColorF);
        if (!madeFor.Equals((size, step))) MakeDots(size);

        // The pattern repeats with each step, so it never has to be moved farther than that.
        canvas.Translate((size.x / 2 + origin.x) % step, (size.y / 2 - origin.y) % step);
        canvas.DrawVertices(dots, SKBlendMode.Dst, painter.Fill(Style.Work2));
        canvas.Restore();
    }

    protected override void OnDestroy() => dots?.Dispose();

    /// <summary>Makes enough dots for the whole area and one more step, by which the pattern can be moved.</summary>
    private void MakeDots(Vector2 size)
    {
        var columns = (int)(size.x / step) + 2;
        var rows = (int)(size.y / step) + 2;
        SKPoint[] twoTriangles = [new(0, 0), new(DotSize, 0), new(0, DotSize), new(DotSize, 0), new(DotSize, DotSize), new(0, DotSize)];
        var corners = new List<SKPoint>();
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++)
                foreach (var corner in twoTriangles)
                    corners.Add(corner + new SKPoint(column * step, row * step));
        dots?.Dispose();
        dots = SKVertices.CreateCopy(SKVertexMode.Triangles, [.. corners], null);
        madeFor = (size, step);
    }
}
