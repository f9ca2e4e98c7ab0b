using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Paints the picture of a text that stands in the world.</summary>
internal static class TextPicture
{
    private const float PixelsPerUnit = 96;
    private const int LargestSide = 2048;
    private const float UnitsPerSize = 0.1f;

    /// <summary>More letters couldn't be read even on the largest picture, and breaking them into lines would take seconds.</summary>
    private const int MostLetters = 2000;

    public readonly record struct Look(string Text, Vector2 Size, float FontSize, bool AutoSize, Color Color, Color OutlineColor,
        float OutlineWidth, bool ShadowEnabled, Color ShadowColor, Vector2 ShadowOffset);

    public static (int Width, int Height, float Scale) Measure(Vector2 size)
    {
        var scale = MathF.Min(PixelsPerUnit, LargestSide / MathF.Max(MathF.Max(size.x, size.y), 0.01f));
        return (Math.Max((int)(size.x * scale), 1), Math.Max((int)(size.y * scale), 1), scale);
    }

    public static Texture2D Draw(Look look)
    {
        if (look.Text.Length > MostLetters) look = look with { Text = look.Text[..MostLetters] };
        var (width, height, scale) = Measure(look.Size);
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        var typeface = Ui.Font.Load("Rubik_700Bold.ttf").Drawn.Typeface;
        using var font = new SKFont(typeface, look.FontSize * UnitsPerSize * scale) { Subpixel = true, Edging = SKFontEdging.Antialias };
        var lines = look.AutoSize ? Fit(font, look.Text, width, height) : MarkedLine.Break(look.Text, font, width);
        Paint(canvas, font, lines, look, width, height);
        canvas.Flush();
        var picture = ImageFiles.ToTexture(bitmap)!;
        picture.WrapMode = TextureWrapMode.Clamp;
        picture.FilterMode = FilterMode.Trilinear;
        return picture;
    }

    private static List<MarkedLine> Fit(SKFont font, string text, int width, int height)
    {
        for (font.Size = height; ; font.Size *= 0.93f)
        {
            var lines = MarkedLine.Break(text, font, width);
            if (font.Size < 4 || (Height(font, lines) <= height && lines.TrueForAll(line => line.Width(font) <= width))) return lines;
        }
    }

    private static float Height(SKFont font, List<MarkedLine> lines) => lines.Sum(line => line.Size) * font.Spacing;

    private static void Paint(SKCanvas canvas, SKFont font, List<MarkedLine> lines, Look look, int width, int height)
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
        if (look.ShadowEnabled) Layer(_ => look.ShadowColor, look.ShadowOffset * (font.Size * 0.1f), 0);
        if (look.OutlineWidth > 0) Layer(_ => look.OutlineColor, Vector2.Zero, look.OutlineWidth * font.Size * 0.2f);
        Layer(marked => marked ?? look.Color, Vector2.Zero, 0);

        void Layer(Func<Color?, Color> colorOf, Vector2 offset, float stroke)
        {
            paint.Style = stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
            paint.StrokeWidth = stroke;
            var top = (height - Height(font, lines)) / 2 - offset.y;
            foreach (var line in lines)
            {
                var left = (width - line.Width(font)) / 2 + offset.x;
                foreach (var run in line.Runs)
                {
                    paint.ColorF = colorOf(run.Color).ToSkia();
                    canvas.Save();
                    canvas.Translate(left, top - font.Metrics.Ascent * line.Size);
                    canvas.Scale(run.Size);
                    canvas.DrawText(run.Text, 0, 0, SKTextAlign.Left, font, paint);
                    canvas.Restore();
                    left += run.Width(font);
                }

                top += font.Spacing * line.Size;
            }
        }
    }
}
