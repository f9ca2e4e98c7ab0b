/*
 * Paints its colour inside a rounded clip, over a white and grey backing if it is translucent,
 * then adds a white border.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Inspector;

/// <summary>A patch of colour over a chequerboard, which shows how much shines through.</summary>
public sealed class ColorSwatch : Graphic
{
    private const float Edge = 3;
    private static readonly Color darkSquare = Color.Rgb(0xBBBFC7);

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        // Insetting by half the edge keeps the centred stroke within the bounds, 1.5 on either
        // side of the outline.
        var face = new SKRect(Edge / 2, Edge / 2, size.x - Edge / 2, size.y - Edge / 2);
        canvas.Save();
        canvas.ClipRoundRect(painter.Round(face, Style.EditorRadius), SKClipOperation.Intersect, true);
        if (Color.a < 1)
        {
            canvas.DrawRect(face, painter.Fill(Color.White));
            // Two opposite quarters over white make the chequerboard.
            canvas.DrawRect(0, 0, size.x / 2, size.y / 2, painter.Fill(darkSquare));
            canvas.DrawRect(size.x / 2, size.y / 2, size.x / 2, size.y / 2, painter.Fill(darkSquare));
        }

        canvas.DrawRect(face, painter.Fill(Color));
        // Ends the clip, which would otherwise cut off the outer half of the border.
        canvas.Restore();
        canvas.DrawRoundRect(painter.Round(face, Style.EditorRadius), painter.Stroke(Color.White, Edge));
    }
}
