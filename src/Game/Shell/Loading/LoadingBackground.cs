using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>The background of the loading screen: a ring-shaped race track with two rows of tiles in a checkerboard pattern.</summary>
public sealed class LoadingBackground : Graphic
{
    /// <summary>Radius of the circle between the inner and the outer row of tiles.</summary>
    private const float Radius = 620;
    private const float RowWidth = 100;
    private const float EdgeWidth = 14;
    private const int TileCount = 36;
    private static readonly Color trackColor = Color.Lerp(Style.Ink1, Style.Ink2, 0.57f);
    private static readonly SKPath tiles = MakeTiles();

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        canvas.DrawRect(0, 0, size.x, size.y, painter.Fill(Style.Ink1.WithAlpha(Color.a)));

        var centre = new SKPoint(size.x / 2, size.y / 2);
        const float trackWidth = (RowWidth + EdgeWidth) * 2;
        canvas.DrawCircle(centre, Radius, painter.Stroke(trackColor.WithAlpha(Color.a), trackWidth));
        canvas.Translate(centre);
        canvas.DrawPath(tiles, painter.Fill(Style.Ink2.WithAlpha(Color.a)));
    }

    private static SKPath MakeTiles()
    {
        using var builder = new SKPathBuilder();
        for (var tile = 0; tile < TileCount; tile++)
        {
            // Even tiles are in the outer row, odd ones in the inner row.
            var (innerRadius, outerRadius) = tile % 2 == 0 ? (Radius, Radius + RowWidth) : (Radius - RowWidth, Radius);
            const float angle = 360f / TileCount;
            builder.ArcTo(Circle(outerRadius), tile * angle, angle, true);
            builder.ArcTo(Circle(innerRadius), (tile + 1) * angle, -angle, false);
            builder.Close();
        }

        return builder.Detach();

        static SKRect Circle(float radius) => new(-radius, -radius, radius, radius);
    }
}
