/*
 * Strokes a cached Skia path through the points. Whichever of PaintedArea and Paint needs the path
 * first builds it, and the other reuses it. New points, or setting Closed, dispose of it, so the
 * next use builds a new one.
 */
using System.Runtime.InteropServices;
using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>A line through points, which are relative to the rectangle's pivot, with y pointing up.</summary>
public sealed class Polyline : Graphic
{
    private readonly List<SKPoint> points = [];
    private SKPath? path;

    /// <summary>
    /// The path holds only the line's centre, so a new thickness doesn't require a new path.
    /// </summary>
    [field: Scene.Stored]
    public float Thickness
    {
        get;
        set => Change(ref field, value);
    } = 4;

    /// <summary>The last point is joined to the first.</summary>
    [field: Scene.Stored]
    public bool Closed
    {
        get;
        set
        {
            field = value;
            MarkPathChanged();
        }
    }

    public int Count => points.Count;

    public void SetPoints(ReadOnlySpan<Vector2> line)
    {
        points.Clear();
        // Skia's y points down, so y is negated here, once for both measuring and painting.
        foreach (var point in line) points.Add(new SKPoint(point.x, -point.y));
        MarkPathChanged();
    }

    protected internal override SKRect PaintedArea(Vector2 size)
    {
        var area = points.Count < 2 ? SKRect.Empty : (path ??= MakePath()).Bounds;
        area.Inflate(Thickness, Thickness);
        // Moves the origin from the pivot to the upper left corner, as Paint does. With a centred
        // pivot and a size of 100 by 100, that adds (50, 50).
        area.Offset(-Rect.Rect.XMin, Rect.Rect.YMax);
        return area;
    }

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (points.Count < 2) return;
        var rect = Rect.Rect;
        painter.Canvas.Translate(-rect.XMin, rect.YMax);
        painter.Canvas.DrawPath(path ??= MakePath(), painter.Stroke(Color, Thickness, SKStrokeCap.Round));
    }

    private SKPath MakePath()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly(CollectionsMarshal.AsSpan(points), Closed);
        return builder.Detach();
    }

    private void MarkPathChanged()
    {
        path?.Dispose();
        path = null;
        MarkChanged();
    }

    protected override void OnDestroy() => path?.Dispose();
}
