/*
 * Converts textures to Skia images and caches them by texture and version. Find returns the cached
 * image or makes a new one, Tidy drops those of destroyed textures, and Dispose frees the rest.
 * The cache owns the images, so callers must not dispose them.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Textures in the form in which the interface paints them.</summary>
internal sealed class TextureImages(GRContext? graphicsCard) : IDisposable
{
    private readonly Dictionary<Texture, (SKImage Image, int Version)> known = [];
    private readonly List<Texture> gone = [];

    public SKImage? Find(Texture texture)
    {
        var version = texture is Texture2D picture ? picture.Version : 0;
        if (known.TryGetValue(texture, out var entry) && entry.Version == version) return entry.Image;

        // On a miss the entry is default and its image null; on a version change this frees the
        // outdated image.
        entry.Image?.Dispose();
        var image = texture is Texture2D { } pixels ? Copy(pixels) : null;
        if (image == null) known.Remove(texture);
        else known[texture] = (image, version);
        return image;
    }

    /// <summary>Lets go of pictures whose textures were destroyed.</summary>
    public void Tidy()
    {
        foreach (var texture in known.Keys)
            if (!texture.IsAlive) gone.Add(texture);
        foreach (var texture in gone)
        {
            known[texture].Image.Dispose();
            known.Remove(texture);
        }

        gone.Clear();
    }

    private static SKImage Copy(Texture2D texture)
    {
        // Both formats are read as four bytes per pixel; for RGB24 the alpha byte is ignored.
        var info = new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888,
            texture.Format == TextureFormat.RGB24 ? SKAlphaType.Opaque : SKAlphaType.Unpremul);
        using var data = SKData.Create(info.BytesSize);
        var length = texture.Width * 4;
        var rows = data.Span;
        unsafe
        {
            var target = new Span<byte>((void*)data.Data, info.BytesSize);
            // Flips the rows: with a height of 3, target row 0 gets source row 2.
            for (var y = 0; y < texture.Height; y++)
                texture.Pixels.AsSpan((texture.Height - 1 - y) * length, length).CopyTo(target[(y * length)..]);
        }

        // The image holds its own reference to the data, so the pixels outlive the local handle.
        return SKImage.FromPixels(info, data, length);
    }

    public void Dispose()
    {
        _ = graphicsCard;
        foreach (var (image, _) in known.Values) image.Dispose();
        known.Clear();
    }
}
