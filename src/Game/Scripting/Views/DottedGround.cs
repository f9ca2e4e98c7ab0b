using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Scripting;

/// <summary>A dark background with a pattern of dots that moves with the graph, so that panning is visible everywhere.</summary>
public sealed class DottedGround : Graphic
{
    private const float DefaultSpacing = 48;
    private const float MinSpacing = 36;
    private const float DotSize = 4;

    private SKVertices? dots;

    /// <summary>The values that the current dots were created for.</summary>
    private (Vector2 Size, float Spacing) dotsKey;
    private Vector2 origin;
    private float spacing = DefaultSpacing;

    /// <summary>Moves the dots with the graph.</summary>
    /// <param name="offset">Position of the graph's origin relative to the middle.</param>
    public void Follow(Vector2 offset, float zoom)
    {
        var newSpacing = DefaultSpacing * zoom;
        while (newSpacing < MinSpacing) newSpacing *= 2;
        Change(ref origin, offset);
        Change(ref spacing, newSpacing);
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;

        // Without a graphics card, clearing is much faster than painting a rectangle.
        canvas.Save();
        canvas.ClipRect(new SKRect(0, 0, size.x, size.y));
        canvas.Clear(painter.Fill(Style.Editor0).ColorF);
        if (!dotsKey.Equals((size, spacing))) MakeDots(size);

        // The pattern repeats, so it only has to be moved by the remainder.
        canvas.Translate((size.x / 2 + origin.x) % spacing, (size.y / 2 - origin.y) % spacing);

        // The blend mode is ignored, because the vertices have no colours of their own.
        canvas.DrawVertices(dots, SKBlendMode.Dst, painter.Fill(Style.Editor2));
        canvas.Restore();
    }

    protected override void OnDestroy() => dots?.Dispose();

    /// <summary>
    /// Creates the dots. One row and column are added because the division rounds down, and another because Paint() moves the dots by up to
    /// one spacing.
    /// </summary>
    private void MakeDots(Vector2 size)
    {
        var columns = (int)(size.x / spacing) + 2;
        var rows = (int)(size.y / spacing) + 2;
        SKPoint[] twoTriangles = [new(0, 0), new(DotSize, 0), new(0, DotSize), new(DotSize, 0), new(DotSize, DotSize), new(0, DotSize)];
        var corners = new List<SKPoint>();
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++)
                foreach (var corner in twoTriangles)
                    corners.Add(corner + new SKPoint(column * spacing, row * spacing));
        dots?.Dispose();
        dots = SKVertices.CreateCopy(SKVertexMode.Triangles, [.. corners], null);
        dotsKey = (size, spacing);
    }
}
