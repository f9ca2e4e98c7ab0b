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

    /// <summary>The minimum font size for texts that are made smaller to fit, in pixels.</summary>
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
        var fontSize = look.AutoSize ? height : look.FontSize * UnitsPerFontSize * pixelsPerUnit;
        using var font = new SKFont(typeface, fontSize) { Subpixel = true, Edging = SKFontEdging.Antialias };
        var lines = ShrinkFontToFit(font, look, width, height);
        Paint(canvas, font, lines, look, width, height);
        canvas.Flush();
        var picture = ImageFiles.ToTexture(bitmap)!;
        picture.WrapMode = TextureWrapMode.Clamp;
        picture.FilterMode = FilterMode.Trilinear;
        return picture;
    }

    /// <summary>Reduces the size of the font until the text fits, and returns the text's lines.</summary>
    private static List<StyledLine> ShrinkFontToFit(SKFont font, Look look, int width, int height)
    {
        while (true)
        {
            var lines = StyledLine.Break(look.Text, font, width);
            var fits = look.AutoSize
                ? HeightOf(lines, font) <= height && lines.TrueForAll(line => line.Width(font) <= width)
                : IsInside(lines, font, look, width, height);
            var canShrink = font.Size >= MinFittedSize;
            if (fits || !canShrink) return lines;
            font.Size = MathF.Min(font.Size * FittingStep, 2 * height);
        }
    }

    /// <summary>Whether no letter, outline or shadow is cut off at the picture's edges.</summary>
    private static bool IsInside(List<StyledLine> lines, SKFont font, Look look, int width, int height)
    {
        // For a distant shadow, the letters would have to be tiny.
        const float maxShadowOffset = 2;
        var needsShadow = look.ShadowEnabled && look.ShadowOffset.Length <= maxShadowOffset;
        var shadowOffset = needsShadow ? ShadowOffsetOf(look, font) : Vector2.Zero;
        var picture = new SKRect(0, 0, width, height);
        var outline = OutlineOf(look, font) / 2;
        return Place(lines, font, width, height).All(placed =>
        {
            font.MeasureText(placed.Run.Text, out var letters);
            var shadow = placed.ToPicture.MapRect(letters);
            shadow.Offset(shadowOffset.x, -shadowOffset.y);
            letters.Inflate(outline, outline);
            return picture.Contains(placed.ToPicture.MapRect(letters)) && picture.Contains(shadow);
        });
    }

    private static float HeightOf(List<StyledLine> lines, SKFont font) => lines.Sum(line => line.Size) * font.Spacing;

    /// <summary>The shadow's offset is in tenths of the font size.</summary>
    private static Vector2 ShadowOffsetOf(Look look, SKFont font) => look.ShadowOffset * (font.Size * 0.1f);

    /// <summary>The outline's width is in fifths of the font size.</summary>
    private static float OutlineOf(Look look, SKFont font) => look.OutlineWidth * font.Size * 0.2f;

    /// <summary>Puts the lines in the middle of the picture. Each run of letters begins at the origin of its matrix.</summary>
    private static IEnumerable<(StyledLine.Run Run, SKMatrix ToPicture)> Place(List<StyledLine> lines, SKFont font, int width, int height)
    {
        var top = (height - HeightOf(lines, font)) / 2;
        foreach (var line in lines)
        {
            var left = (width - line.Width(font)) / 2;
            foreach (var run in line.Runs)
            {
                yield return (run, SKMatrix.CreateScaleTranslation(run.Size, run.Size, left, top - font.Metrics.Ascent * line.Size));
                left += run.Width(font);
            }

            top += font.Spacing * line.Size;
        }
    }

    /// <summary>Paints the shadow first, then the outline, then the letters.</summary>
    private static void Paint(SKCanvas canvas, SKFont font, List<StyledLine> lines, Look look, int width, int height)
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };

        if (look.ShadowEnabled) PaintLayer(_ => look.ShadowColor, ShadowOffsetOf(look, font), 0);
        if (look.OutlineWidth > 0) PaintLayer(_ => look.OutlineColor, Vector2.Zero, OutlineOf(look, font));
        PaintLayer(markedColor => markedColor ?? look.Color, Vector2.Zero, 0);

        // Paints all lines once.
        void PaintLayer(Func<Color?, Color> colorOf, Vector2 offset, float strokeWidth)
        {
            paint.Style = strokeWidth > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
            paint.StrokeWidth = strokeWidth;
            foreach (var (run, toPicture) in Place(lines, font, width, height))
            {
                paint.ColorF = colorOf(run.Color).ToSkia();
                canvas.Save();
                canvas.Translate(offset.x, -offset.y);
                canvas.Concat(toPicture);
                canvas.DrawText(run.Text, 0, 0, SKTextAlign.Left, font, paint);
                canvas.Restore();
            }
        }
    }
}
