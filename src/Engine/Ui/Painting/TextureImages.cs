using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Textures as Skia images, so that the interface can paint them. Render textures stay on the graphics card and are shown without a copy.
/// </summary>
internal sealed class TextureImages(GRContext? graphicsCard) : IDisposable
{
    // OpenGL's names for a flat texture and for its format.
    private const uint Texture2DTarget = 0x0DE1;
    private const uint Rgba8 = 0x8058;

    /// <summary>Images that weren't shown for this long are freed.</summary>
    private const int FramesUnused = 600;

    private readonly Dictionary<Texture, Entry> entries = [];
    private readonly List<Texture> toRemove = [];

    /// <param name="Version">The version that the texture had when the image was made.</param>
    private sealed record Entry(SKImage? Image, uint Version)
    {
        public long LastUse { get; set; }
    }

    /// <summary>
    /// Returns the texture's image, and creates it if necessary. Null for a render texture if nothing has been drawn into it yet, or if
    /// there is no graphics card.
    /// </summary>
    public SKImage? ImageOf(Texture texture)
    {
        // The image of a render texture shares its OpenGL texture, so it's always up to date. A new image is only needed if the render
        // texture gets another OpenGL texture.
        var version = texture switch
        {
            Texture2D picture => (uint)picture.Version,
            RenderTexture live => live.GlTexture,
            _ => 0u,
        };
        if (entries.TryGetValue(texture, out var entry) && entry.Version == version)
        {
            entry.LastUse = Clock.Frame;
            return entry.Image;
        }

        entry?.Image?.Dispose();
        var image = texture switch
        {
            Texture2D picture => Copy(picture),
            RenderTexture live when live.GlTexture != 0 && graphicsCard != null => ShareWithSkia(live, live.GlTexture),
            _ => null,
        };
        entries[texture] = new Entry(image, version) { LastUse = Clock.Frame };
        return image;
    }

    /// <summary>Frees the images of textures that were destroyed, or that haven't been shown for a while.</summary>
    public void FreeUnused()
    {
        foreach (var (texture, entry) in entries)
            if (!texture.IsAlive || Clock.Frame - entry.LastUse > FramesUnused) toRemove.Add(texture);
        foreach (var texture in toRemove)
        {
            entries[texture].Image?.Dispose();
            entries.Remove(texture);
        }

        toRemove.Clear();
    }

    private SKImage ShareWithSkia(Texture texture, uint glTexture)
    {
        var info = new GRGlTextureInfo(Texture2DTarget, glTexture, Rgba8);
        using var source = new GRBackendTexture(texture.Width, texture.Height, false, info);
        return SKImage.FromTexture(graphicsCard, source, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
    }

    private static unsafe SKImage Copy(Texture2D texture)
    {
        var info = new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888,
            texture.Format == TextureFormat.RGB24 ? SKAlphaType.Opaque : SKAlphaType.Unpremul);
        using var data = SKData.Create(info.BytesSize);
        var target = new Span<byte>((void*)data.Data, info.BytesSize);

        // Textures store the bottom row first, Skia the top row. All formats take four bytes per pixel in memory, even RGB24.
        var rowLength = texture.Width * 4;
        for (var row = 0; row < texture.Height; row++)
            texture.Pixels.AsSpan((texture.Height - 1 - row) * rowLength, rowLength).CopyTo(target[(row * rowLength)..]);
        return SKImage.FromPixels(info, data, rowLength);
    }

    public void Dispose()
    {
        foreach (var entry in entries.Values) entry.Image?.Dispose();
        entries.Clear();
    }
}
