using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Paints a text into a picture once and then stretches the picture. Used while the size of a text changes from frame to frame, because
/// Skia would need too long to create new letters for each size.
/// </summary>
internal sealed class StretchedText : IDisposable
{
    /// <summary>In pixels. Text with a smaller font size is painted directly, which is as fast as stretching a picture.</summary>
    private const float MinFontSize = 48;

    /// <summary>In pixels. Text with a larger font size is stretched from a picture of this size, which isn't visibly blurred.</summary>
    private const float MaxPictureFontSize = 512;

    /// <summary>The size only counts as changed if it differs by at least this fraction. Anything less is a rounding error.</summary>
    private const float MinChange = 0.0005f;

    private SKImage? picture;
    private PictureContent content;
    private float lastFontSize;

    /// <param name="LayoutVersion">The value of <see cref="TextLayout.Version"/> when the picture was made.</param>
    /// <param name="LargestSize">The largest font size, in pixels, at which the picture can be shown.</param>
    private readonly record struct PictureContent(LabelLook Look, int LayoutVersion, float LargestSize);

    /// <summary>
    /// Must be called whenever the text is painted. Returns whether to paint it with <see cref="Paint"/>: if its size has changed since the
    /// last call, and it's either large or has a picture already. Otherwise, frees the picture.
    /// </summary>
    /// <param name="fontSize">In pixels.</param>
    public bool TrackSize(float fontSize)
    {
        var isChanging = lastFontSize > 0 && MathF.Abs(fontSize - lastFontSize) > lastFontSize * MinChange;
        lastFontSize = fontSize;
        if (isChanging && (picture != null || fontSize >= MinFontSize)) return true;
        Dispose();
        return false;
    }

    /// <summary>Paints the text as a stretched picture. The canvas's origin must be that of the layout.</summary>
    /// <param name="size">The font size in canvas units.</param>
    public void Paint(Painter painter, TextLayout layout, LabelLook look, float size, float alpha)
    {
        var area = layout.AreaWith(look.Reach);
        var pixels = size * painter.Scale;
        var isOutdated = picture == null || content.LayoutVersion != layout.Version || content.Look != look;

        // Enlarging a picture by one per cent doesn't blur it visibly.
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
        var size = MathF.Min(isGrowing ? neededSize * 2 : neededSize, MaxPictureFontSize);

        // A picture of the maximum size is used for all larger sizes too.
        var largestSize = size < MaxPictureFontSize ? size : float.PositiveInfinity;
        content = new PictureContent(look, layout.Version, largestSize);
        picture?.Dispose();

        var width = (int)MathF.Ceiling(area.Width * size);
        var height = (int)MathF.Ceiling(area.Height * size);
        using var surface = painter.NewSurface(width, height, withMipmaps: true);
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
