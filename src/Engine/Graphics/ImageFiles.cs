using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Reads and writes PNG and JPEG files. They start with the top row of pixels, textures with the bottom row.</summary>
internal static class ImageFiles
{
    /// <summary>
    /// In pixels. Larger pictures are rejected: levels from the internet may contain pictures too, and a small file can decode to a size
    /// that fills all memory.
    /// </summary>
    private const int MaxAcceptedSide = 8192;

    /// <summary>
    /// In pixels. Larger pictures are shrunk. With a side of <see cref="MaxAcceptedSide"/>, a picture and its copies on the way to the
    /// graphics card would take a gigabyte.
    /// </summary>
    public const int MaxKeptSide = 4096;

    public static Texture2D? Read(byte[] bytes, int maxSide) => Read(bytes, MaxAcceptedSide, maxSide);

    public static Texture2D? ReadPreview(byte[] bytes, int maxSide) => Read(bytes, MaxAcceptedSide / 2, maxSide);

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

    /// <summary>Decodes a picture and shrinks it if necessary. Returns null if it can't be read or is too large.</summary>
    /// <param name="maxAcceptedSide">Pictures with a longer side, in pixels, are rejected.</param>
    /// <param name="maxSide">Pictures with a longer side, in pixels, are shrunk to this size.</param>
    private static Texture2D? Read(byte[] bytes, int maxAcceptedSide, int maxSide)
    {
        using var decoded = Decode(bytes, maxAcceptedSide, maxSide);
        if (decoded == null) return null;

        var longestSide = Math.Max(decoded.Width, decoded.Height);
        if (longestSide <= maxSide) return ToTexture(decoded);
        var width = Math.Max(decoded.Width * maxSide / longestSide, 1);
        var height = Math.Max(decoded.Height * maxSide / longestSide, 1);

        // Below half the size, linear filtering would skip pixels, so mipmaps are needed. Otherwise they would only cost time: seconds for
        // a huge picture.
        var mipmaps = longestSide > 2 * maxSide ? SKMipmapMode.Linear : default;
        using var shrunk = decoded.Resize(new SKSizeI(width, height), new SKSamplingOptions(SKFilterMode.Linear, mipmaps));
        return shrunk == null ? null : ToTexture(shrunk);
    }

    /// <summary>Converts a bitmap with premultiplied alpha to a texture with straight alpha. Returns null if that fails.</summary>
    public static Texture2D? ToTexture(SKBitmap premultiplied)
    {
        var info = new SKImageInfo(premultiplied.Width, premultiplied.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var bitmap = new SKBitmap(info);
        using (var pixels = premultiplied.PeekPixels())
            if (pixels == null || !pixels.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0)) return null;

        // The bitmap starts with the top row, the texture with the bottom row.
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
    /// Decodes a picture. Large JPEGs are decoded at a reduced size, because a huge photo would take seconds and half a gigabyte.
    /// </summary>
    private static SKBitmap? Decode(byte[] bytes, int maxAcceptedSide, int maxSide)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        if (codec == null || IsLarger(codec, maxAcceptedSide)) return null;

        // JPEGs can be decoded at 1/8, 2/8, 3/8 ... of their size. Decoding at twice the final size or more keeps the result sharp.
        var fullSide = Math.Max(codec.Info.Width, codec.Info.Height);
        var minDecodedSide = 2f * maxSide;
        var eighths = MathF.Ceiling(8 * minDecodedSide / fullSide);
        var size = codec.GetScaledDimensions(eighths / 8);
        return SKBitmap.Decode(codec, new SKImageInfo(size.Width, size.Height));
    }

    private static bool IsLarger(SKCodec picture, int side) => Math.Max(picture.Info.Width, picture.Info.Height) > side;

    private static byte[] Write(Texture2D texture, SKEncodedImageFormat format, int quality)
    {
        var alpha = texture.Format == TextureFormat.RGB24 ? SKAlphaType.Opaque : SKAlphaType.Unpremul;
        using var bitmap = new SKBitmap(new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888, alpha));

        // The texture starts with the bottom row, the bitmap with the top row.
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
