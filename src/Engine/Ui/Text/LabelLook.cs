using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>The colours of a text, its outline and its shadow. Lengths are fractions of the font size.</summary>
internal readonly record struct LabelLook(
    Color Color, float Outline, Color OutlineColor, bool Shadow, Color ShadowColor, Vector2 ShadowOffset)
{
    private static readonly SKPaint brush = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };

    /// <summary>How far the outline and the shadow reach beyond the letters.</summary>
    public float Reach => Outline + (Shadow ? MathF.Max(MathF.Abs(ShadowOffset.x), MathF.Abs(ShadowOffset.y)) : 0);

    /// <summary>Whether the letters are painted several times on top of each other, so that translucent text needs a layer.</summary>
    public bool IsLayered => Outline > 0 || Shadow;

    /// <summary>Paints the text at font size 1.</summary>
    public void Paint(SKCanvas canvas, TextLayout layout, float alpha = 1)
    {
        // The letters are stored at the size at which they were measured.
        canvas.Scale(1 / Font.MeasuredSize);
        if (Shadow) PaintBehind(canvas, layout, ShadowColor, ShadowOffset * Font.MeasuredSize);
        if (Outline > 0) PaintBehind(canvas, layout, OutlineColor, Vector2.Zero);
        brush.Style = SKPaintStyle.Fill;
        var runs = layout.GetRuns();
        for (var i = 0; i < runs.Count; i++)
        {
            var color = runs[i].Color ?? Color;
            brush.ColorF = color.ToSkia(alpha);
            canvas.DrawText(runs[i].Blob, 0, 0, brush);
        }
    }

    /// <summary>Paints the letters in one colour, and thicker if they have an outline.</summary>
    private void PaintBehind(SKCanvas canvas, TextLayout layout, Color color, Vector2 offset)
    {
        // Half of the stroke lies within the letters.
        brush.Style = Outline > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        brush.StrokeWidth = Outline * 2 * Font.MeasuredSize;
        brush.ColorF = color.ToSkia();
        var runs = layout.GetRuns();
        for (var i = 0; i < runs.Count; i++) canvas.DrawText(runs[i].Blob, offset.x, -offset.y, brush);
    }
}
