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
    private static readonly float[] luminance = [0.2126f, 0.7152f, 0.0722f];

    private static readonly (Color Color, float Greyscale, float Brightness) unfiltered = (Color.White, 0, 1);

    /// <summary>Null if the picture's colours stay as they are.</summary>
    private SKColorFilter? filter;

    /// <summary>The settings that the current filter was created with.</summary>
    private (Color Color, float Greyscale, float Brightness) filterSettings = unfiltered;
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
    /// Marks the image as changed if its texture has changed since the last call, and returns whether it has. Render textures always count
    /// as changed.
    /// </summary>
    internal bool DetectTextureChange()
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

    /// <summary>Paints the texture, or only the colour if there is none.</summary>
    protected internal override void Paint(Painter painter, Vector2 size)
    {
        if (Texture is not { IsAlive: true } texture)
        {
            PaintPlain(painter, size);
            return;
        }

        if (painter.Pictures.ImageOf(texture) is not { } picture) return;

        // Skia counts the rows of a picture from the top, textures from the bottom.
        var part = Sprite?.Rect ?? new Rect(0, 0, texture.Width, texture.Height);
        var (source, target) = FitInto(size, new SKRect(part.x, texture.Height - part.YMax, part.XMax, texture.Height - part.y));
        var paint = painter.Tint(Color, FilterForColors());
        var isRounded = Radius > 0;
        if (isRounded)
        {
            painter.Canvas.Save();
            painter.Canvas.ClipRoundRect(painter.Round(target, Radius, RoundCorners), SKClipOperation.Intersect, true);
        }

        if (Sprite is { HasBorder: true } sprite)
            painter.Canvas.DrawImageLattice(picture, sprite.Slices, target, SKFilterMode.Linear, paint);
        else
            painter.Canvas.DrawImage(picture, source, target, SamplingOf(texture), paint);
        if (isRounded) painter.Canvas.Restore();
    }

    private void PaintPlain(Painter painter, Vector2 size)
    {
        var grey = Color.r * luminance[0] + Color.g * luminance[1] + Color.b * luminance[2];
        var tintedColor = Color.Lerp(Color, new Color(grey, grey, grey, Color.a), Greyscale);
        painter.Canvas.DrawRoundRect(painter.Round(new SKRect(0, 0, size.x, size.y), Radius, RoundCorners), painter.Fill(tintedColor));
    }

    /// <summary>Returns which part of the picture is shown, and where in the rectangle.</summary>
    private (SKRect Source, SKRect Target) FitInto(Vector2 size, SKRect source)
    {
        var fullArea = new SKRect(0, 0, size.x, size.y);
        var isEmpty = size.x <= 0 || size.y <= 0 || source.Width <= 0 || source.Height <= 0;
        if (Fit == ImageFit.Stretch || isEmpty) return (source, fullArea);

        var (scaleX, scaleY) = (size.x / source.Width, size.y / source.Height);
        if (Fit == ImageFit.Inside)
        {
            var scale = MathF.Min(scaleX, scaleY);
            var marginX = (size.x - source.Width * scale) / 2;
            var marginY = (size.y - source.Height * scale) / 2;
            return (source, new SKRect(marginX, marginY, size.x - marginX, size.y - marginY));
        }

        var coveringScale = MathF.Max(scaleX, scaleY);
        var cutX = (source.Width - size.x / coveringScale) / 2;
        var cutY = (source.Height - size.y / coveringScale) / 2;
        return (new SKRect(source.Left + cutX, source.Top + cutY, source.Right - cutX, source.Bottom - cutY), fullArea);
    }

    /// <summary>Render textures are drawn without mipmaps, because making those would copy the whole picture.</summary>
    private static SKSamplingOptions SamplingOf(Texture texture) => texture switch
    {
        { FilterMode: FilterMode.Point } => new SKSamplingOptions(SKFilterMode.Nearest),
        RenderTexture => new SKSamplingOptions(SKFilterMode.Linear),
        _ => new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear),
    };

    /// <summary>Returns the filter for the image's colour, greyscale and brightness. Null if they don't change the picture.</summary>
    private SKColorFilter? FilterForColors()
    {
        var settings = (Color.WithAlpha(1), Greyscale, Brightness);
        if (settings.Equals(filterSettings)) return filter;

        filter?.Dispose();
        filterSettings = settings;
        filter = settings.Equals(unfiltered) ? null : SKColorFilter.CreateColorMatrix(MakeColorMatrix());
        return filter;
    }

    /// <summary>
    /// Returns a matrix with a row for each channel of the result: red, green, blue and alpha. The first four columns are the factors for
    /// the channels of the picture. The fifth column is a constant that is added, here 0.
    /// </summary>
    private float[] MakeColorMatrix()
    {
        const int columns = 5;
        const int alpha = 3;
        var grey = Math.Clamp(Greyscale, 0, 1);
        ReadOnlySpan<float> tint = [Color.r * Brightness, Color.g * Brightness, Color.b * Brightness];
        var matrix = new float[4 * columns];
        for (var row = 0; row < 3; row++)
            for (var column = 0; column < 3; column++)
                matrix[row * columns + column] = tint[row] * (luminance[column] * grey + (row == column ? 1 - grey : 0));
        matrix[alpha * columns + alpha] = 1;
        return matrix;
    }

    protected override void OnDestroy() => filter?.Dispose();
}
