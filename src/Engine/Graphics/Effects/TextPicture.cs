using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Paints the picture of a text that stands in the world.</summary>
internal static class TextPicture
{
    private const float PixelsPerUnit = 96;
    private const int LargestSide = 2048;
    private const float UnitsPerSize = 0.1f;

    public readonly record struct Look(string Text, Vector2 Size, float FontSize, bool AutoSize, Color Color, Color OutlineColor,
        float OutlineWidth, bool ShadowEnabled, Color ShadowColor, Vector2 ShadowOffset);

    public static Texture2D Draw(Look look)
    {
        var scale = MathF.Min(PixelsPerUnit, LargestSide / MathF.Max(MathF.Max(look.Size.x, look.Size.y), 0.01f));
        var (width, height) = (Math.Max((int)(look.Size.x * scale), 1), Math.Max((int)(look.Size.y * scale), 1));
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        var typeface = Ui.Font.Load("Rubik_700Bold.ttf").Drawn.Typeface;
        using var font = new SKFont(typeface, look.FontSize * UnitsPerSize * scale) { Subpixel = true, Edging = SKFontEdging.Antialias };
        var lines = look.AutoSize ? Fit(font, look.Text, width, height) : Break(font, look.Text, width);
        Paint(canvas, font, lines, look, width, height);
        canvas.Flush();
        var picture = ImageFiles.ToTexture(bitmap)!;
        (picture.WrapMode, picture.FilterMode) = (TextureWrapMode.Clamp, FilterMode.Trilinear);
        return picture;
    }

    private static List<string> Fit(SKFont font, string text, int width, int height)
    {
        for (font.Size = height; ; font.Size *= 0.93f)
        {
            var lines = Break(font, text, width);
            if (font.Size < 4 || lines.Count * font.Spacing <= height && lines.TrueForAll(line => font.MeasureText(line) <= width)) return lines;
        }
    }

    private static List<string> Break(SKFont font, string text, int width)
    {
        var lines = new List<string>();
        foreach (var paragraph in text.Split('\n'))
        {
            var line = "";
            foreach (var word in paragraph.Split(' '))
            {
                var longer = line.Length == 0 ? word : line + " " + word;
                if (line.Length > 0 && font.MeasureText(longer) > width)
                {
                    lines.Add(line);
                    line = word;
                }
                else
                {
                    line = longer;
                }
            }

            lines.Add(line);
        }

        return lines;
    }

    private static void Paint(SKCanvas canvas, SKFont font, List<string> lines, Look look, int width, int height)
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
        var top = (height - lines.Count * font.Spacing) / 2 - font.Metrics.Ascent;
        if (look.ShadowEnabled) Layer(look.ShadowColor, look.ShadowOffset * (font.Size * 0.1f), 0);
        if (look.OutlineWidth > 0) Layer(look.OutlineColor, Vector2.Zero, look.OutlineWidth * font.Size * 0.2f);
        Layer(look.Color, Vector2.Zero, 0);

        void Layer(Color color, Vector2 offset, float stroke)
        {
            paint.ColorF = color.ToSkia();
            (paint.Style, paint.StrokeWidth) = (stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill, stroke);
            for (var i = 0; i < lines.Count; i++)
                canvas.DrawText(lines[i], width / 2f + offset.x, top + i * font.Spacing - offset.y, SKTextAlign.Center, font, paint);
        }
    }
}
