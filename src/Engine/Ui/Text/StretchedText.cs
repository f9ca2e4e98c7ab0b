using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Paints a text into a picture once and then stretches it. This is for texts whose size changes from frame to frame, because making new
/// letters for each size takes longer than a frame allows.
/// </summary>
internal sealed class StretchedText : IDisposable
{
    /// <summary>As a font size in pixels. Smaller letters can be made as fast as a picture can be stretched.</summary>
    private const float MinPixels = 48;

    /// <summary>
    /// The largest font size, in pixels, at which the picture is made. Beyond it the letters get soft, but nobody sees that at such a size.
    /// </summary>
    private const float MaxFontSize = 512;

    /// <summary>Smaller changes of the size, as fractions of it, are rounding errors.</summary>
    private const float MinChange = 0.0005f;

    private SKImage? picture;
    private PictureContent content;
    private float lastFontSize;

    /// <param name="Letters">The version of the layout.</param>
    /// <param name="LargestSize">The font size in pixels up to which the picture is sharp enough.</param>
    private readonly record struct PictureContent(LabelLook Look, int Letters, float LargestSize);

    /// <summary>
    /// To be called whenever the text is painted. Compares its size with the last one, and returns whether it is changing, so
    /// that the stretched picture should be shown. If not, the picture is freed.
    /// </summary>
    /// <param name="fontSize">In pixels.</param>
    public bool TrackSize(float fontSize)
    {
        var isChanging = lastFontSize > 0 && MathF.Abs(fontSize - lastFontSize) > lastFontSize * MinChange;
        lastFontSize = fontSize;
        if (isChanging && (picture != null || fontSize >= MinPixels)) return true;
        Dispose();
        return false;
    }

    /// <summary>Shows the text as a picture that is stretched to the wanted size.</summary>
    /// <param name="size">The font size in canvas units. The canvas's origin is the top of the first line, at the edge or middle that the
    /// text is aligned to.</param>
    public void Paint(Painter painter, TextLayout layout, LabelLook look, float size, float alpha)
    {
        var area = layout.AreaWith(look.Reach);
        var pixels = size * painter.Scale;
        var isOutdated = picture == null || content.Letters != layout.Version || content.Look != look;

        // Nobody sees that a picture is stretched by one per cent too much.
        var isTooSmall = pixels > content.LargestSize * 1.01f;
        if (isOutdated || isTooSmall) MakePicture(painter, layout, look, area, pixels);

        var target = new SKRect(area.Left * size, area.Top * size, area.Right * size, area.Bottom * size);
        var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        painter.Canvas.DrawImage(picture, target, smooth, painter.Tint(Color.White.WithAlpha(alpha), null));
    }

    /// <summary>Paints the text into a new picture.</summary>
    /// <param name="neededSize">The font size in pixels at which the picture is about to be shown.</param>
    private void MakePicture(Painter painter, TextLayout layout, LabelLook look, SKRect area, float neededSize)
    {
        // The picture of a growing text is made twice as large as needed, so that it rarely has to be replaced.
        var isGrowing = content.LargestSize > 0 && neededSize > content.LargestSize;
        var size = MathF.Min(isGrowing ? neededSize * 2 : neededSize, MaxFontSize);
        content = new PictureContent(look, layout.Version, size < MaxFontSize ? size : float.PositiveInfinity);
        picture?.Dispose();

        var width = (int)MathF.Ceiling(area.Width * size);
        var height = (int)MathF.Ceiling(area.Height * size);
        using var surface = painter.NewSurface(width, height, shrinks: true);
        surface.Canvas.Clear(SKColors.Transparent);
        surface.Canvas.Scale(size);
        surface.Canvas.Translate(-area.Left, -area.Top);
        look.Paint(surface.Canvas, layout);
        picture = surface.Snapshot();
    }

    public void Dispose()
    {
        picture?.Dispose();
        picture = null;
        content = default;
    }
}
