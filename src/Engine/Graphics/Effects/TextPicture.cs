using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Paints the picture of a text that stands in the world.</summary>
internal static class TextPicture
{
    private const float PixelsPerUnit = 96;
    private const int LargestSide = 2048;
    private const float UnitsPerSize = 0.1f;
    private static SKTypeface? typeface;

    public readonly record struct Look(string Text, Vector2 Size, float FontSize, bool AutoSize, Color Color, Color OutlineColor,
        float OutlineWidth, bool ShadowEnabled, Color ShadowColor, Vector2 ShadowOffset);

    private static SKTypeface Typeface
    {
        get
        {
            var file = Path.Combine(Application.AssetsFolder, "fonts", "Rubik_700Bold.ttf");
            return typeface ??= File.Exists(file) ? SKTypeface.FromFile(file) ?? SKTypeface.Default : SKTypeface.Default;
        }
    }

    public static Texture2D Draw(Look look)
    {
        var scale = MathF.Min(PixelsPerUnit, LargestSide / MathF.Max(MathF.Max(look.Size.x, look.Size.y), 0.01f));
        var (width, height) = (Math.Max((int)(look.Size.x * scale), 1), Math.Max((int)(look.Size.y * scale), 1));
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var canvas = new SKCanvas(bitmap);
        using var font = new SKFont(Typeface, look.FontSize * UnitsPerSize * scale) { Subpixel = true, Edging = SKFontEdging.Antialias };
        var lines = look.AutoSize ? Fit(font, look.Text, width, height) : Break(font, look.Text, width);
        Paint(canvas, font, lines, look, width, height);
        canvas.Flush();
        return ToTexture(bitmap);
    }

    private static List<string> Fit(SKFont font, string text, int width, int height)
    {
        for (font.Size = height;; font.Size *= 0.93f)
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
            paint.Color = new SKColor(ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a));
            (paint.Style, paint.StrokeWidth) = (stroke > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill, stroke);
            for (var i = 0; i < lines.Count; i++)
                canvas.DrawText(lines[i], width / 2f + offset.x, top + i * font.Spacing - offset.y, SKTextAlign.Center, font, paint);
        }
    }

    private static byte ToByte(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * 255);

    private static Texture2D ToTexture(SKBitmap bitmap)
    {
        var texture = new Texture2D(bitmap.Width, bitmap.Height) { WrapMode = TextureWrapMode.Clamp, FilterMode = FilterMode.Trilinear };
        var rows = bitmap.GetPixelSpan();
        for (var y = 0; y < bitmap.Height; y++)
        {
            var target = texture.Pixels.AsSpan((bitmap.Height - 1 - y) * bitmap.Width * 4, bitmap.Width * 4);
            rows.Slice(y * bitmap.RowBytes, target.Length).CopyTo(target);
        }

        // The effect shader multiplies by the opacity itself.
        for (var i = 0; i < texture.Pixels.Length; i += 4)
            if (texture.Pixels[i + 3] is > 0 and < 255 and var alpha)
                for (var k = 0; k < 3; k++) texture.Pixels[i + k] = (byte)Math.Min(255, texture.Pixels[i + k] * 255 / alpha);
        texture.Apply();
        return texture;
    }
}
