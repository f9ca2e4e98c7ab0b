using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Reads and writes PNG and JPEG. Pictures in files start at the top, ours at the bottom.</summary>
internal static class ImageFiles
{
    /// <summary>
    /// In pixels. Larger pictures are refused, because levels of strangers bring pictures too, and a small file can claim a size that fills
    /// all memory.
    /// </summary>
    private const int MaxAcceptedSide = 8192;

    /// <summary>
    /// In pixels. Larger pictures are shrunk, because one of <see cref="MaxAcceptedSide"/> takes a gigabyte, including its copies on the
    /// way to the graphics card.
    /// </summary>
    public const int MaxKeptSide = 4096;

    public static Texture2D? Read(byte[] bytes, int longestSide) => Read(bytes, MaxAcceptedSide, longestSide);

    public static Texture2D? ReadPreview(byte[] bytes, int longestSide) => Read(bytes, MaxAcceptedSide / 2, longestSide);

    public static string FaultOf(byte[] bytes)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        return codec != null && IsLarger(codec, MaxAcceptedSide)
            ? $"is too large: no side may have more than {MaxAcceptedSide} pixels."
            : "isn't a PNG or JPEG picture.";
    }

    public static long CountPixels(byte[] bytes)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        return codec == null ? 0 : (long)Math.Min(codec.Info.Width, MaxKeptSide) * Math.Min(codec.Info.Height, MaxKeptSide);
    }

    /// <summary>Decodes a picture, and shrinks it if one of its sides is too long. Null if it can't be read.</summary>
    private static Texture2D? Read(byte[] bytes, int largestAccepted, int longestSide)
    {
        using var decoded = Decode(bytes, largestAccepted, longestSide);
        if (decoded == null) return null;

        var longest = Math.Max(decoded.Width, decoded.Height);
        if (longest <= longestSide) return ToTexture(decoded);
        var width = Math.Max(decoded.Width * longestSide / longest, 1);
        var height = Math.Max(decoded.Height * longestSide / longest, 1);

        // Mipmaps keep strong shrinking from skipping pixels. Down to half the size none is skipped anyway, and the mipmaps of a huge
        // picture would take seconds.
        var mipmaps = longest > 2 * longestSide ? SKMipmapMode.Linear : default;
        using var shrunk = decoded.Resize(new SKSizeI(width, height), new SKSamplingOptions(SKFilterMode.Linear, mipmaps));
        return shrunk == null ? null : ToTexture(shrunk);
    }

    /// <summary>Converts premultiplied alpha to straight alpha. Null if the pixels can't be read.</summary>
    public static Texture2D? ToTexture(SKBitmap premultiplied)
    {
        var info = new SKImageInfo(premultiplied.Width, premultiplied.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var bitmap = new SKBitmap(info);
        using (var pixels = premultiplied.PeekPixels())
            if (pixels == null || !pixels.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0)) return null;

        var texture = new Texture2D(bitmap.Width, bitmap.Height);
        var rows = bitmap.GetPixelSpan();
        var rowLength = bitmap.Width * 4;
        for (var y = 0; y < bitmap.Height; y++)
            rows.Slice(y * bitmap.RowBytes, rowLength).CopyTo(texture.Pixels.AsSpan((bitmap.Height - 1 - y) * rowLength));
        texture.Apply();
        return texture;
    }

    public static byte[] ToPng(Texture2D texture) => Write(texture, SKEncodedImageFormat.Png, 100);

    public static byte[] ToJpg(Texture2D texture, int quality) => Write(texture, SKEncodedImageFormat.Jpeg, quality);

    /// <summary>
    /// Reads a picture, and a large JPEG at a smaller size: decoding a huge photo at full size takes seconds and half a gigabyte, but a
    /// JPEG can be decoded at any eighth of its size. The size chosen here is at least twice the wanted one; otherwise the final picture
    /// would be blurred.
    /// </summary>
    private static SKBitmap? Decode(byte[] bytes, int largestAccepted, int longestSide)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        if (codec == null || IsLarger(codec, largestAccepted)) return null;

        var fullSide = Math.Max(codec.Info.Width, codec.Info.Height);
        var atLeast = 2f * longestSide;
        var eighths = MathF.Ceiling(8 * atLeast / fullSide);
        var size = codec.GetScaledDimensions(eighths / 8);
        return SKBitmap.Decode(codec, new SKImageInfo(size.Width, size.Height));
    }

    private static bool IsLarger(SKCodec picture, int side) => Math.Max(picture.Info.Width, picture.Info.Height) > side;

    /// <summary>Encodes a texture. Its lowest row comes first, but a file begins with the highest.</summary>
    private static byte[] Write(Texture2D texture, SKEncodedImageFormat format, int quality)
    {
        var alpha = texture.Format == TextureFormat.RGB24 ? SKAlphaType.Opaque : SKAlphaType.Unpremul;
        using var bitmap = new SKBitmap(new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888, alpha));
        var rowLength = texture.Width * 4;
        unsafe
        {
            var rows = new Span<byte>((void*)bitmap.GetPixels(), bitmap.ByteCount);
            for (var y = 0; y < texture.Height; y++)
                texture.Pixels.AsSpan((texture.Height - 1 - y) * rowLength, rowLength).CopyTo(rows[(y * bitmap.RowBytes)..]);
        }

        using var data = bitmap.Encode(format, quality);
        return data.ToArray();
    }
}
