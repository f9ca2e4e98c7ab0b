using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>How a picture with another aspect ratio fills its rectangle.</summary>
public enum ImageFit
{
    Stretch,

    /// <summary>Shows the whole picture, and leaves room at two sides.</summary>
    Inside,

    /// <summary>Fills the whole rectangle, and cuts off two sides of the picture.</summary>
    Cover,
}

/// <summary>Shows a sprite or a whole texture, tinted by its colour. With neither, it's a plain rectangle.</summary>
public sealed class Image : Graphic
{
    /// <summary>How bright red, green and blue look to the eye, for turning colours into greys.</summary>
    private static readonly float[] weights = [0.2126f, 0.7152f, 0.0722f];

    private (Color Color, float Grey, float Brightness) filtered = (Color.White, 0, 1);
    private SKColorFilter? filter;
    private int textureVersion;

    [field: Stored]
    public Sprite? Sprite
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Can also be a render texture, which shows what a camera sees at the moment.</summary>
    [field: Stored]
    public Texture? Texture
    {
        get => Sprite is { } sprite ? sprite.Texture : field;
        set => Change(ref field, value);
    }

    [field: Stored]
    public ImageFit Fit
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public float Radius
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public Corners RoundCorners
    {
        get;
        set => Change(ref field, value);
    } = Corners.All;

    /// <summary>1 takes all colour out, as on locked cards.</summary>
    [field: Stored]
    public float Greyscale
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>A factor for the picture's colours: above 1 they get brighter.</summary>
    [field: Stored]
    public float Brightness
    {
        get;
        set => Change(ref field, value);
    } = 1;

    /// <summary>
    /// Has the image painted again if its texture has changed since the last call, and returns whether it has. Render textures always count
    /// as changed.
    /// </summary>
    internal bool FollowTexture()
    {
        var version = Texture switch
        {
            Texture2D picture => picture.Version,
            RenderTexture => textureVersion + 1,
            _ => 0,
        };
        if (version == textureVersion) return false;
        textureVersion = version;
        MarkChanged();
        return true;
    }

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (Texture is not { IsAlive: true } texture)
        {
            var shade = Color.r * weights[0] + Color.g * weights[1] + Color.b * weights[2];
            var plain = Color.Lerp(Color, new Color(shade, shade, shade, Color.a), Greyscale);
            painter.Canvas.DrawRoundRect(painter.Round(new SKRect(0, 0, size.x, size.y), Radius, RoundCorners), painter.Fill(plain));
            return;
        }

        if (painter.Pictures.Find(texture) is not { } image) return;
        var source = Sprite?.Rect ?? new Rect(0, 0, texture.Width, texture.Height);
        var part = new SKRect(source.x, texture.Height - source.YMax, source.XMax, texture.Height - source.y);
        var place = Place(size, ref part);
        var paint = painter.Tint(Color, Filter());
        var cut = Radius > 0;
        if (cut)
        {
            painter.Canvas.Save();
            painter.Canvas.ClipRoundRect(painter.Round(place, Radius, RoundCorners), SKClipOperation.Intersect, true);
        }

        if (Sprite is { HasBorder: true } sprite) painter.Canvas.DrawImageLattice(image, sprite.Slices, place, SKFilterMode.Linear, paint);
        else painter.Canvas.DrawImage(image, part, place, SamplingOf(texture), paint);
        if (cut) painter.Canvas.Restore();
    }

    private SKRect Place(Vector2 size, ref SKRect part)
    {
        var whole = new SKRect(0, 0, size.x, size.y);
        if (Fit == ImageFit.Stretch || size.x <= 0 || size.y <= 0 || part.Width <= 0 || part.Height <= 0) return whole;

        var (wide, high) = (size.x / part.Width, size.y / part.Height);
        if (Fit == ImageFit.Inside)
        {
            var scale = MathF.Min(wide, high);
            var x = (size.x - part.Width * scale) / 2;
            var y = (size.y - part.Height * scale) / 2;
            return new SKRect(x, y, size.x - x, size.y - y);
        }

        var cover = MathF.Max(wide, high);
        var left = (part.Width - size.x / cover) / 2;
        var top = (part.Height - size.y / cover) / 2;
        part = new SKRect(part.Left + left, part.Top + top, part.Right - left, part.Bottom - top);
        return whole;
    }

    /// <summary>Render textures are drawn without mipmaps, because making those would copy the whole picture.</summary>
    private static SKSamplingOptions SamplingOf(Texture texture) => texture switch
    {
        { FilterMode: FilterMode.Point } => new SKSamplingOptions(SKFilterMode.Nearest),
        RenderTexture => new SKSamplingOptions(SKFilterMode.Linear),
        _ => new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear),
    };

    private SKColorFilter? Filter()
    {
        var wanted = (Color.WithAlpha(1), Greyscale, Brightness);
        if (wanted.Equals(filtered)) return filter;

        filter?.Dispose();
        filtered = wanted;
        return filter = wanted.Equals((Color.White, 0f, 1f)) ? null : SKColorFilter.CreateColorMatrix(Matrix());
    }

    private float[] Matrix()
    {
        var grey = Math.Clamp(Greyscale, 0, 1);
        var light = Brightness;
        ReadOnlySpan<float> tint = [Color.r * light, Color.g * light, Color.b * light];
        var matrix = new float[20];
        for (var row = 0; row < 3; row++)
            for (var column = 0; column < 3; column++)
                matrix[row * 5 + column] = tint[row] * (weights[column] * grey + (row == column ? 1 - grey : 0));
        matrix[18] = 1;
        return matrix;
    }

    protected override void OnDestroy() => filter?.Dispose();
}
