using Rollendra.Engine.Graphics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Textures that are painted by code, without a graphics card.</summary>
public static class PaintedTexture
{
    /// <param name="paint">Paints on a canvas whose origin is the upper left corner of the texture.</param>
    public static Texture2D Make(int width, int height, Action<SKCanvas> paint)
    {
        var texture = new Texture2D(width, height);
        Paint(texture, paint);
        return texture;
    }

    /// <summary>Replaces what the texture shows.</summary>
    public static unsafe void Paint(Texture2D texture, Action<SKCanvas> paint)
    {
        var info = new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info)
            ?? throw new OutOfMemoryException($"No room for a picture of {texture.Width} x {texture.Height}.");
        surface.Canvas.Clear(SKColors.Transparent);

        // Textures store the bottom row first, Skia the top row.
        surface.Canvas.Translate(0, texture.Height);
        surface.Canvas.Scale(1, -1);
        paint(surface.Canvas);
        surface.Canvas.Flush();
        using var picture = surface.Snapshot();
        fixed (byte* pixels = texture.Pixels)
            picture.ReadPixels(info.WithAlphaType(SKAlphaType.Unpremul), (nint)pixels, info.RowBytes, 0, 0);
        texture.Apply();
    }
}
