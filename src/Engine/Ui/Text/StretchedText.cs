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
    private const float LeastPixels = 48;

    /// <summary>
    /// The largest font size, in pixels, at which the picture is made. Beyond it the letters get soft, but nobody sees that at such a size.
    /// </summary>
    private const float MostDetail = 512;

    private SKImage? picture;
    private Painted painted;
    private float lastPixels;

    /// <param name="Detail">The font size in pixels up to which the picture is sharp enough.</param>
    private readonly record struct Painted(LabelLook Look, int Letters, float Detail);

    /// <summary>Whether the text is changing its size at the moment, so that the stretched picture should be shown.</summary>
    public bool Serves(float pixels)
    {
        var moving = lastPixels > 0 && MathF.Abs(pixels - lastPixels) > lastPixels * 0.0005f;
        lastPixels = pixels;
        if (moving && (picture != null || pixels >= LeastPixels)) return true;
        Dispose();
        return false;
    }

    /// <param name="size">The font size in canvas units. The canvas's origin is the top of the first line, at the edge or middle that the
    /// text is aligned to.</param>
    public void Paint(Painter painter, TextLayout layout, LabelLook look, float size, float alpha)
    {
        var area = layout.AreaWith(look.Reach);
        if (picture == null || painted.Letters != layout.Version || painted.Look != look || size * painter.Scale > painted.Detail * 1.01f)
            Make(painter, layout, look, area, size * painter.Scale);

        var place = new SKRect(area.Left * size, area.Top * size, area.Right * size, area.Bottom * size);
        var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        painter.Canvas.DrawImage(picture, place, smooth, painter.Tint(Color.White.WithAlpha(alpha), null));
    }

    private void Make(Painter painter, TextLayout layout, LabelLook look, SKRect area, float pixels)
    {
        // The picture of a growing text is made twice as large as needed, so that it rarely has to be replaced.
        var grows = painted.Detail > 0 && pixels > painted.Detail;
        var detail = MathF.Min(grows ? pixels * 2 : pixels, MostDetail);
        painted = new Painted(look, layout.Version, detail < MostDetail ? detail : float.PositiveInfinity);
        picture?.Dispose();

        using var surface =
            painter.NewSurface((int)MathF.Ceiling(area.Width * detail), (int)MathF.Ceiling(area.Height * detail), shrinks: true);
        surface.Canvas.Clear(SKColors.Transparent);
        surface.Canvas.Scale(detail);
        surface.Canvas.Translate(-area.Left, -area.Top);
        look.Paint(surface.Canvas, layout);
        picture = surface.Snapshot();
    }

    public void Dispose()
    {
        picture?.Dispose();
        picture = null;
        painted = default;
    }
}
