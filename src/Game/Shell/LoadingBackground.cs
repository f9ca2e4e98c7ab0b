using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>The ground of the loading screen: a round lane of checks, seen from above.</summary>
public sealed class LoadingBackground : Graphic
{
    private const float Radius = 620;
    private const float RowWidth = 100;
    private const float Rim = 14;
    private const int Checks = 36;
    private static readonly Color lane = Color.Lerp(Style.Ink1, Style.Ink2, 0.57f);

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        canvas.DrawRect(0, 0, size.x, size.y, painter.Fill(Style.Ink1.WithAlpha(Color.a)));

        // While it fades, the lane appears from the ground instead of shining through it.
        var middle = new SKPoint(size.x / 2, size.y / 2);
        canvas.DrawCircle(middle, Radius, painter.Stroke(lane.WithAlpha(Color.a), (RowWidth + Rim) * 2));
        PaintRow(painter, middle, Radius + RowWidth / 2, 0);
        PaintRow(painter, middle, Radius - RowWidth / 2, 1);
    }

    private void PaintRow(Painter painter, SKPoint middle, float radius, int first)
    {
        var brush = painter.Stroke(Style.Ink2.WithAlpha(Color.a), RowWidth);
        var place = SKRect.Create(middle.X - radius, middle.Y - radius, radius * 2, radius * 2);
        for (var check = first; check < Checks; check += 2) painter.Canvas.DrawArc(place, check * 360f / Checks, 360f / Checks, false, brush);
    }
}
