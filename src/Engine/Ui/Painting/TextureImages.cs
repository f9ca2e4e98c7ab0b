using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Textures as Skia images, so that the interface can paint them. Render textures stay on the graphics card and are shown without a copy.
/// </summary>
internal sealed class TextureImages(GRContext? graphicsCard) : IDisposable
{
    private const uint Flat = 0x0DE1;
    private const uint Rgba8 = 0x8058;

    private const int FramesUnused = 600;

    private readonly Dictionary<Texture, Entry> known = [];
    private readonly List<Texture> gone = [];

    private sealed record Entry(SKImage? Image, uint Version)
    {
        public long LastUse { get; set; }
    }

    /// <summary>Null for a render texture if nothing has been drawn into it yet, or if there is no graphics card.</summary>
    public SKImage? Find(Texture texture)
    {
        var version = texture switch
        {
            Texture2D picture => (uint)picture.Version,
            RenderTexture live => live.GlTexture,
            _ => 0u,
        };
        if (known.TryGetValue(texture, out var entry) && entry.Version == version)
        {
            entry.LastUse = Clock.Frame;
            return entry.Image;
        }

        entry?.Image?.Dispose();
        var image = texture switch
        {
            Texture2D picture => Copy(picture),
            RenderTexture when version != 0 && graphicsCard != null => Show(texture, version),
            _ => null,
        };
        known[texture] = new Entry(image, version) { LastUse = Clock.Frame };
        return image;
    }

    /// <summary>Frees the images of textures that were destroyed, or that haven't been shown for a while.</summary>
    public void Tidy()
    {
        foreach (var (texture, entry) in known)
            if (!texture.IsAlive || Clock.Frame - entry.LastUse > FramesUnused) gone.Add(texture);
        foreach (var texture in gone)
        {
            known[texture].Image?.Dispose();
            known.Remove(texture);
        }

        gone.Clear();
    }

    private SKImage Show(Texture texture, uint glTexture)
    {
        using var source = new GRBackendTexture(texture.Width, texture.Height, false, new GRGlTextureInfo(Flat, glTexture, Rgba8));
        return SKImage.FromTexture(graphicsCard, source, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    private static unsafe SKImage Copy(Texture2D texture)
    {
        var info = new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888,
            texture.Format == TextureFormat.RGB24 ? SKAlphaType.Opaque : SKAlphaType.Unpremul);
        using var data = SKData.Create(info.BytesSize);
        var target = new Span<byte>((void*)data.Data, info.BytesSize);
        var length = texture.Width * 4;
        for (var y = 0; y < texture.Height; y++)
            texture.Pixels.AsSpan((texture.Height - 1 - y) * length, length).CopyTo(target[(y * length)..]);
        return SKImage.FromPixels(info, data, length);
    }

    public void Dispose()
    {
        foreach (var entry in known.Values) entry.Image?.Dispose();
        known.Clear();
    }
}
