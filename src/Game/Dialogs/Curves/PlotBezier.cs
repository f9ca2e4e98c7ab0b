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
    /// <summary>Distance between the frame and the outermost points of the curve.</summary>
    public const float Margin = 16;

    private const int Resolution = 30;
    private const int GridCells = 4;

    /// <summary>Minimum width and height of the plotted area. Avoids a division by zero for straight and empty curves.</summary>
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

    /// <summary>Changes to the curve only become visible when it is assigned again.</summary>
    public BezierCurve Curve
    {
        get;
        set
        {
            field = value;
            samples = value.Outline(Resolution);

            // The bounds also include the origin, so that the axes are always visible.
            var boundsMin = samples.Aggregate(Vector3.Zero, Vector3.Min);
            var boundsMax = samples.Aggregate(Vector3.One * MinExtent, Vector3.Max);
            fromAbove = boundsMax.z - boundsMin.z > boundsMax.y - boundsMin.y;
            shownMin = Project(boundsMin);
            shownMax = Project(boundsMax);
            MarkChanged();
        }
    } = new([]);

    /// <summary>Returns where a point of the curve is drawn, relative to the lower left corner.</summary>
    public Vector2 PositionOf(Vector3 point)
    {
        var offset = Project(point) - shownMin;
        var shownSize = shownMax - shownMin;
        return new Vector2(
            Margin + offset.x / shownSize.x * (Rect.Size.x - 2 * Margin),
            Margin + offset.y / shownSize.y * (Rect.Size.y - 2 * Margin));
    }

    /// <summary>Paints the frame, the grid and the curve.</summary>
    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var frame = SKRect.Inflate(new SKRect(0, 0, size.x, size.y), -theme.Stroke / 2, -theme.Stroke / 2);
        canvas.DrawRoundRect(painter.Round(frame, theme.FieldRadius), painter.Fill(theme.Field));
        canvas.Save();
        canvas.ClipRect(frame);
        for (var i = 1; i < GridCells; i++)
        {
            var verticalLineX = Margin + (size.x - 2 * Margin) * i / GridCells;
            var horizontalLineY = Margin + (size.y - 2 * Margin) * i / GridCells;
            PaintLinesThrough(painter, new SKPoint(verticalLineX, horizontalLineY), theme.Control);
        }

        if (Curve.pointCount >= 2) PaintCurve(painter);
        canvas.Restore();
        canvas.DrawRoundRect(painter.Round(frame, theme.FieldRadius), painter.Stroke(theme.Line, theme.Stroke));
    }

    /// <summary>Paints the axes, the curve, its points and their handles.</summary>
    private void PaintCurve(Painter painter)
    {
        var canvas = painter.Canvas;
        PaintLinesThrough(painter, ToCanvas(Vector3.Zero), axisColor);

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

    /// <summary>Paints a vertical and a horizontal line through the point, across the whole plot.</summary>
    private void PaintLinesThrough(Painter painter, SKPoint point, Color color)
    {
        painter.Canvas.DrawLine(point.X, 0, point.X, Rect.Size.y, painter.Stroke(color, AxisWidth));
        painter.Canvas.DrawLine(0, point.Y, Rect.Size.x, point.Y, painter.Stroke(color, AxisWidth));
    }

    /// <summary>Returns the two coordinates that the plot shows.</summary>
    private Vector2 Project(Vector3 point) => new(point.x, fromAbove ? point.z : point.y);

    /// <summary>Like <see cref="PositionOf"/>, but relative to the upper left corner, as the canvas needs it.</summary>
    private SKPoint ToCanvas(Vector3 point)
    {
        var position = PositionOf(point);
        return new SKPoint(position.x, Rect.Size.y - position.y);
    }
}
