using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Paints the texture of a <see cref="WorldText"/>.</summary>
internal static class TextPicture
{
    private const float MaxPixelsPerUnit = 96;
    private const int MaxSide = 2048;

    /// <summary>The height of a line with font size 1, in units.</summary>
    private const float UnitsPerFontSize = 0.1f;

    /// <summary>The minimum font size for <see cref="WorldText.AutoSize"/>, in pixels.</summary>
    private const float MinFittedSize = 4;

    /// <summary>If a text doesn't fit, its size is multiplied by this factor for the next attempt.</summary>
    private const float FittingStep = 0.93f;

    /// <summary>Longer texts are cut off. They would be too small to read, and take seconds to split into lines.</summary>
    private const int MaxLetters = 2000;

    public readonly record struct Look(string Text, Vector2 Size, float FontSize, bool AutoSize, Color Color, Color OutlineColor,
        float OutlineWidth, bool ShadowEnabled, Color ShadowColor, Vector2 ShadowOffset);

    /// <param name="size">The size of the text's rectangle, in units.</param>
    /// <returns>The size of the picture in pixels, and the number of pixels per unit.</returns>
    public static (int Width, int Height, float PixelsPerUnit) Measure(Vector2 size)
    {
        var longestSide = MathF.Max(MathF.Max(size.x, size.y), 0.01f);
        var pixelsPerUnit = MathF.Min(MaxPixelsPerUnit, MaxSide / longestSide);
        return (Math.Max((int)(size.x * pixelsPerUnit), 1), Math.Max((int)(size.y * pixelsPerUnit), 1), pixelsPerUnit);
    }

    /// <summary>Paints a text with its outline and shadow into a new texture.</summary>
    public static Texture2D Draw(Look look)
    {
        if (look.Text.Length > MaxLetters) look = look with { Text = look.Text[..MaxLetters] };
        var (width, height, pixelsPerUnit) = Measure(look.Size);
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        var typeface = Ui.Font.Load("Rubik_700Bold.ttf").SkiaFont.Typeface;
        var fontSize = look.FontSize * UnitsPerFontSize * pixelsPerUnit;
        using var font = new SKFont(typeface, fontSize) { Subpixel = true, Edging = SKFontEdging.Antialias };
        var lines = look.AutoSize ? ShrinkFontToFit(font, look.Text, width, height) : StyledLine.Break(look.Text, font, width);
        Paint(canvas, font, lines, look, width, height);
        canvas.Flush();
        var picture = ImageFiles.ToTexture(bitmap)!;
        picture.WrapMode = TextureWrapMode.Clamp;
        picture.FilterMode = FilterMode.Trilinear;
        return picture;
    }

    /// <summary>Sets the font to the largest size at which the text fits, and returns the text's lines.</summary>
    private static List<StyledLine> ShrinkFontToFit(SKFont font, string text, int width, int height)
    {
        font.Size = height;
        while (true)
        {
            var lines = StyledLine.Break(text, font, width);
            var fits = HeightOf(lines, font) <= height && lines.TrueForAll(line => line.Width(font) <= width);
            if (fits || font.Size < MinFittedSize) return lines;
            font.Size *= FittingStep;
        }
    }

    private static float HeightOf(List<StyledLine> lines, SKFont font) => lines.Sum(line => line.Size) * font.Spacing;

    /// <summary>Paints the shadow first, then the outline, then the letters.</summary>
    private static void Paint(SKCanvas canvas, SKFont font, List<StyledLine> lines, Look look, int width, int height)
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };

        // The shadow's offset is in tenths of the font size, and the outline's width in fifths.
        if (look.ShadowEnabled) PaintLayer(_ => look.ShadowColor, look.ShadowOffset * (font.Size * 0.1f), 0);
        if (look.OutlineWidth > 0) PaintLayer(_ => look.OutlineColor, Vector2.Zero, look.OutlineWidth * font.Size * 0.2f);
        PaintLayer(markedColor => markedColor ?? look.Color, Vector2.Zero, 0);

        // Paints all lines once, in the middle of the picture.
        void PaintLayer(Func<Color?, Color> colorOf, Vector2 offset, float strokeWidth)
        {
            paint.Style = strokeWidth > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
            paint.StrokeWidth = strokeWidth;
            var top = (height - HeightOf(lines, font)) / 2 - offset.y;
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
