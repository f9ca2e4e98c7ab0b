using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>A picture in memory, row by row from the bottom, four bytes a pixel.</summary>
public sealed class Texture2D : Texture
{
    public Texture2D(int width, int height, TextureFormat format = TextureFormat.RGBA32, bool mipMaps = false)
    {
        Width = width;
        Height = height;
        Format = format;
        MipMaps = mipMaps;
        Pixels = new byte[width * height * 4];
    }

    public TextureFormat Format { get; }
    public bool MipMaps { get; }
    public byte[] Pixels { get; }

    /// <summary>Grows with <see cref="Apply"/>; the graphics card then takes the pixels anew.</summary>
    public int Version { get; private set; }

    public void Apply() => Version++;

    public Color GetPixel(int x, int y)
    {
        var at = (y * Width + x) * 4;
        return new Color(Pixels[at] / 255f, Pixels[at + 1] / 255f, Pixels[at + 2] / 255f, Pixels[at + 3] / 255f);
    }

    public void SetPixel(int x, int y, Color color)
    {
        var at = (y * Width + x) * 4;
        Pixels[at] = ToByte(color.r);
        Pixels[at + 1] = ToByte(color.g);
        Pixels[at + 2] = ToByte(color.b);
        Pixels[at + 3] = ToByte(color.a);
    }

    private static byte ToByte(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * 255);

    /// <summary>Reads a PNG or JPEG; null when the bytes are neither.</summary>
    public static Texture2D? FromImage(byte[] bytes) => ImageFiles.Read(bytes);

    /// <summary>The same, shrunk until no side is longer; null also for a picture too large to be meant as a preview.</summary>
    public static Texture2D? PreviewFromImage(byte[] bytes, int longestSide) => ImageFiles.ReadPreview(bytes, longestSide);

    /// <summary>How many pixels <see cref="FromImage"/> would make at most, told without unpacking them.</summary>
    public static long PixelsInImage(byte[] bytes) => ImageFiles.CountPixels(bytes);

    public byte[] ToPng() => ImageFiles.ToPng(this);

    public byte[] ToJpg(int quality = 85) => ImageFiles.ToJpg(this, quality);
}
