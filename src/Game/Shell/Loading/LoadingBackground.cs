using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>The background of the loading screen: a round, chequered lane, seen from above.</summary>
public sealed class LoadingBackground : Graphic
{
    private const float Radius = 620;
    private const float RowWidth = 100;
    private const float Rim = 14;
    private const int Checks = 36;
    private static readonly Color lane = Color.Lerp(Style.Ink1, Style.Ink2, 0.57f);
    private static readonly SKPath checks = MakeChecks();

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        canvas.DrawRect(0, 0, size.x, size.y, painter.Fill(Style.Ink1.WithAlpha(Color.a)));

        // The lane is drawn over the background with the same alpha, so it emerges from the background while the screen fades in.
        var middle = new SKPoint(size.x / 2, size.y / 2);
        canvas.DrawCircle(middle, Radius, painter.Stroke(lane.WithAlpha(Color.a), (RowWidth + Rim) * 2));
        canvas.Translate(middle);
        canvas.DrawPath(checks, painter.Fill(Style.Ink2.WithAlpha(Color.a)));
    }

    private static SKPath MakeChecks()
    {
        using var builder = new SKPathBuilder();
        for (var check = 0; check < Checks; check++)
        {
            // The checks lie by turns in the outer and in the inner row.
            var (inner, outer) = check % 2 == 0 ? (Radius, Radius + RowWidth) : (Radius - RowWidth, Radius);
            const float angle = 360f / Checks;
            builder.ArcTo(Circle(outer), check * angle, angle, true);
            builder.ArcTo(Circle(inner), (check + 1) * angle, -angle, false);
            builder.Close();
        }

        return builder.Detach();

        static SKRect Circle(float radius) => new(-radius, -radius, radius, radius);
    }
}
