using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>A picture in memory, row by row from the bottom, four bytes a pixel.</summary>
public sealed class Texture2D : Texture
{
    private int version;

    public Texture2D(int width, int height, TextureFormat format = TextureFormat.RGBA32, bool mipMaps = false)
    {
        Width = width;
        Height = height;
        Format = format;
        MipMaps = mipMaps;
        Pixels = new byte[width * height * 4];
        Source = this;
    }

    /// <summary>Shares the pixels of another picture, but has a filter and wrap mode of its own.</summary>
    public Texture2D(Texture2D source)
    {
        Name = source.Name;
        Width = source.Width;
        Height = source.Height;
        Format = source.Format;
        MipMaps = source.MipMaps;
        Pixels = source.Pixels;
        Source = source.Source;
    }

    public TextureFormat Format { get; }
    public bool MipMaps { get; }
    public byte[] Pixels { get; }

    /// <summary>Grows with <see cref="Apply"/>; the graphics card then takes the pixels anew.</summary>
    public int Version => Source.version;

    /// <summary>The picture that the pixels belong to. All pictures that share them also share one texture on the graphics card.</summary>
    internal Texture2D Source { get; }

    public void Apply() => Source.version++;

    public Color GetPixel(int x, int y)
    {
        var index = (y * Width + x) * 4;
        return new Color(Pixels[index] / 255f, Pixels[index + 1] / 255f, Pixels[index + 2] / 255f, Pixels[index + 3] / 255f);
    }

    public void SetPixel(int x, int y, Color color)
    {
        var index = (y * Width + x) * 4;
        Pixels[index] = ToByte(color.r);
        Pixels[index + 1] = ToByte(color.g);
        Pixels[index + 2] = ToByte(color.b);
        Pixels[index + 3] = ToByte(color.a);
    }

    private static byte ToByte(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * 255);

    /// <summary>
    /// Reads a PNG or JPEG, and shrinks it until no side is longer than <paramref name="longestSide"/>. Returns null if the bytes are
    /// neither, or if the picture is too large.
    /// </summary>
    public static Texture2D? FromImage(byte[] bytes, int longestSide = ImageFiles.MaxKeptSide) =>
        Photo.TurnUpright(ImageFiles.Read(bytes, longestSide), bytes);

    /// <summary>
    /// Like <see cref="FromImage"/>, but with half the size limit. For pages full of strangers' pictures: the largest would take seconds.
    /// </summary>
    public static Texture2D? PreviewFromImage(byte[] bytes, int longestSide) =>
        Photo.TurnUpright(ImageFiles.ReadPreview(bytes, longestSide), bytes);

    /// <summary>How many pixels <see cref="FromImage"/> would make at most, told without unpacking them.</summary>
    public static long PixelsInImage(byte[] bytes) => ImageFiles.CountPixels(bytes);

    /// <summary>Why <see cref="FromImage"/> returned null, worded so that it can follow the file's name.</summary>
    public static string FaultOf(byte[] bytes) => ImageFiles.FaultOf(bytes);

    public byte[] ToPng() => ImageFiles.ToPng(this);

    public byte[] ToJpg(int quality = 85) => ImageFiles.ToJpg(this, quality);
}
