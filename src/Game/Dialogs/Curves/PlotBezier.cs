using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// Draws a curve with its points, handles and axes, stretched so that the curve and the origin fill the frame. It shows x and y, or x and z
/// if the curve lies flat on the ground.
/// </summary>
public sealed class PlotBezier : Graphic
{
    /// <summary>From the frame to the outermost point of the curve.</summary>
    public const float Margin = 16;

    private const int Resolution = 30;
    private const int GridCells = 4;
    private const float SmallestFit = 0.0001f;

    private static readonly Color handleColor = new(1, 0, 0);
    private static readonly Color handleLineColor = new(1, 0.92156863f, 0.015686275f);
    private static readonly Color axisColor = new(0.5f, 0.5f, 0.5f);

    private readonly UiTheme look = UiTheme.Current;
    private Vector3[] samples = [];
    private Vector2 low;
    private Vector2 high;
    private bool fromAbove;

    /// <summary>Has to be set again after the curve has changed.</summary>
    public BezierCurve Curve
    {
        get;
        set
        {
            field = value;
            samples = value.Outline(Resolution);
            var lowest = samples.Aggregate(Vector3.Zero, Vector3.Min);
            var highest = samples.Aggregate(Vector3.One * SmallestFit, Vector3.Max);
            fromAbove = highest.z - lowest.z > highest.y - lowest.y;
            low = Flat(lowest);
            high = Flat(highest);
            MarkChanged();
        }
    } = new([]);

    /// <summary>Where a point of the curve is drawn, from the lower left corner.</summary>
    public Vector2 PlaceOf(Vector3 point)
    {
        var part = Flat(point) - low;
        var fit = high - low;
        return new Vector2(
            Margin + part.x / fit.x * (Rect.Size.x - 2 * Margin),
            Margin + part.y / fit.y * (Rect.Size.y - 2 * Margin));
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var frame = SKRect.Inflate(new SKRect(0, 0, size.x, size.y), -look.Stroke / 2, -look.Stroke / 2);
        canvas.DrawRoundRect(painter.Round(frame, look.FieldRadius), painter.Fill(look.Field));
        canvas.Save();
        canvas.ClipRect(frame);
        for (var i = 1; i < GridCells; i++)
        {
            var crossing = Vector2.One * Margin + (size - Vector2.One * (2 * Margin)) * i / GridCells;
            PaintCross(painter, new SKPoint(crossing.x, crossing.y), look.Control);
        }

        if (Curve.pointCount >= 2) PaintCurve(painter);
        canvas.Restore();
        canvas.DrawRoundRect(painter.Round(frame, look.FieldRadius), painter.Stroke(look.Line, look.Stroke));
    }

    private void PaintCurve(Painter painter)
    {
        var canvas = painter.Canvas;
        PaintCross(painter, At(Vector3.Zero), axisColor);

        using var builder = new SKPathBuilder();
        builder.AddPoly(Array.ConvertAll(samples, At), close: false);
        using var line = builder.Detach();
        canvas.DrawPath(line, painter.Stroke(look.Text, 4, SKStrokeCap.Round));

        foreach (var point in Curve.Points)
        {
            foreach (var handle in new[] { point.Handle1, point.Handle2 })
            {
                canvas.DrawLine(At(point.Position), At(point.Position + handle), painter.Stroke(handleLineColor, 2));
                canvas.DrawCircle(At(point.Position + handle), 5, painter.Fill(handleColor));
            }

            canvas.DrawCircle(At(point.Position), 8, painter.Fill(look.Text));
        }
    }

    private void PaintCross(Painter painter, SKPoint crossing, Color color)
    {
        painter.Canvas.DrawLine(crossing.X, 0, crossing.X, Rect.Size.y, painter.Stroke(color, 1.5f));
        painter.Canvas.DrawLine(0, crossing.Y, Rect.Size.x, crossing.Y, painter.Stroke(color, 1.5f));
    }

    private Vector2 Flat(Vector3 point) => new(point.x, fromAbove ? point.z : point.y);

    private SKPoint At(Vector3 point)
    {
        var place = PlaceOf(point);
        return new SKPoint(place.x, Rect.Size.y - place.y);
    }
}
