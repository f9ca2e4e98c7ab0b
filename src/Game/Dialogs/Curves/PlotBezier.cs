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

    /// <summary>Keeps a straight or empty curve from being stretched without limit.</summary>
    private const float MinExtent = 0.0001f;

    private const float PointRadius = 8;
    private const float HandleRadius = 5;
    private const float CurveWidth = 4;
    private const float HandleLineWidth = 2;
    private const float AxisWidth = 1.5f;

    private static readonly Color handleColor = new(1, 0, 0);
    private static readonly Color handleLineColor = new(1, 0.92156863f, 0.015686275f);
    private static readonly Color axisColor = new(0.5f, 0.5f, 0.5f);

    private readonly UiTheme theme = UiTheme.Current;
    private Vector3[] samples = [];
    private Vector2 shownMin;
    private Vector2 shownMax;
    private bool fromAbove;

    /// <summary>Has to be set again after the curve has changed.</summary>
    public BezierCurve Curve
    {
        get;
        set
        {
            field = value;
            samples = value.Outline(Resolution);

            // Both begin near the origin, so that the plot always contains it.
            var lowest = samples.Aggregate(Vector3.Zero, Vector3.Min);
            var highest = samples.Aggregate(Vector3.One * MinExtent, Vector3.Max);
            fromAbove = highest.z - lowest.z > highest.y - lowest.y;
            shownMin = Project(lowest);
            shownMax = Project(highest);
            MarkChanged();
        }
    } = new([]);

    /// <summary>Where a point of the curve is drawn, from the lower left corner.</summary>
    public Vector2 PositionOf(Vector3 point)
    {
        var offset = Project(point) - shownMin;
        var shownSize = shownMax - shownMin;
        return new Vector2(
            Margin + offset.x / shownSize.x * (Rect.Size.x - 2 * Margin),
            Margin + offset.y / shownSize.y * (Rect.Size.y - 2 * Margin));
    }

    /// <summary>Paints a frame, a few crosses as a grid, and the curve.</summary>
    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var frame = SKRect.Inflate(new SKRect(0, 0, size.x, size.y), -theme.Stroke / 2, -theme.Stroke / 2);
        canvas.DrawRoundRect(painter.Round(frame, theme.FieldRadius), painter.Fill(theme.Field));
        canvas.Save();
        canvas.ClipRect(frame);
        for (var i = 1; i < GridCells; i++)
        {
            var crossing = Vector2.One * Margin + (size - Vector2.One * (2 * Margin)) * i / GridCells;
            PaintCross(painter, new SKPoint(crossing.x, crossing.y), theme.Control);
        }

        if (Curve.pointCount >= 2) PaintCurve(painter);
        canvas.Restore();
        canvas.DrawRoundRect(painter.Round(frame, theme.FieldRadius), painter.Stroke(theme.Line, theme.Stroke));
    }

    /// <summary>Paints the curve with its points and their handles.</summary>
    private void PaintCurve(Painter painter)
    {
        var canvas = painter.Canvas;
        PaintCross(painter, ToCanvas(Vector3.Zero), axisColor);

        using var builder = new SKPathBuilder();
        builder.AddPoly(Array.ConvertAll(samples, ToCanvas), close: false);
        using var line = builder.Detach();
        canvas.DrawPath(line, painter.Stroke(theme.Text, CurveWidth, SKStrokeCap.Round));

        foreach (var point in Curve.Points)
        {
            foreach (var handle in new[] { point.Handle1, point.Handle2 })
            {
                var handleEnd = ToCanvas(point.Position + handle);
                canvas.DrawLine(ToCanvas(point.Position), handleEnd, painter.Stroke(handleLineColor, HandleLineWidth));
                canvas.DrawCircle(handleEnd, HandleRadius, painter.Fill(handleColor));
            }

            canvas.DrawCircle(ToCanvas(point.Position), PointRadius, painter.Fill(theme.Text));
        }
    }

    private void PaintCross(Painter painter, SKPoint crossing, Color color)
    {
        painter.Canvas.DrawLine(crossing.X, 0, crossing.X, Rect.Size.y, painter.Stroke(color, AxisWidth));
        painter.Canvas.DrawLine(0, crossing.Y, Rect.Size.x, crossing.Y, painter.Stroke(color, AxisWidth));
    }

    /// <summary>Returns the two coordinates that the plot shows.</summary>
    private Vector2 Project(Vector3 point) => new(point.x, fromAbove ? point.z : point.y);

    /// <summary>Like <see cref="PositionOf"/>, but from the upper left corner.</summary>
    private SKPoint ToCanvas(Vector3 point)
    {
        var position = PositionOf(point);
        return new SKPoint(position.x, Rect.Size.y - position.y);
    }
}
