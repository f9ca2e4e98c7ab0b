using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>A texture with its pixels in memory: four bytes for each, starting with the bottom row.</summary>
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

    /// <summary>Creates a texture that shares the pixels of another one, but has its own filter and wrap mode.</summary>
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

    /// <summary>Increases with <see cref="Apply"/>, so that the pixels are uploaded again.</summary>
    public int Version => Source.version;

    /// <summary>The texture that owns the pixels. All textures that share them use the same copy on the graphics card.</summary>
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
    /// Reads a PNG or JPEG file, and shrinks the picture if a side is longer than <paramref name="longestSide"/>. Returns null if the file
    /// is invalid or the picture too large; see <see cref="FaultOf"/>.
    /// </summary>
    public static Texture2D? FromImage(byte[] bytes, int longestSide = ImageFiles.MaxKeptSide) =>
        Photo.TurnUpright(ImageFiles.Read(bytes, longestSide), bytes);

    /// <summary>
    /// Like <see cref="FromImage"/>, but accepts pictures only up to half the width and height. For pages that show many pictures from the
    /// internet: decoding the largest ones would take seconds.
    /// </summary>
    public static Texture2D? PreviewFromImage(byte[] bytes, int longestSide) =>
        Photo.TurnUpright(ImageFiles.ReadPreview(bytes, longestSide), bytes);

    /// <summary>Returns the maximum number of pixels that <see cref="FromImage"/> would create, without decoding the file.</summary>
    public static long PixelsInImage(byte[] bytes) => ImageFiles.CountPixels(bytes);

    /// <summary>Returns why <see cref="FromImage"/> failed, as the end of a sentence that begins with the file name.</summary>
    public static string FaultOf(byte[] bytes) => ImageFiles.FaultOf(bytes);

    public byte[] ToPng() => ImageFiles.ToPng(this);

    public byte[] ToJpg(int quality = 85) => ImageFiles.ToJpg(this, quality);
}
