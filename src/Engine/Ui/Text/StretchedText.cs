using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// A text painted once and then stretched, for one whose size changes from frame to frame: to make the letters anew for each size takes
/// longer than a frame allows.
/// </summary>
internal sealed class StretchedText : IDisposable
{
    /// <summary>Smaller letters are made as fast as they are stretched.</summary>
    private const float LeastPixels = 48;

    /// <summary>In pixels for a text of size 1. Larger letters are so large that nobody sees that they are soft.</summary>
    private const float MostDetail = 512;

    private SKImage? picture;
    private Painted painted;
    private float lastPixels;

    /// <param name="Detail">Pixels for a text of size 1.</param>
    private readonly record struct Painted(LabelLook Look, int Letters, float Detail);

    /// <summary>Whether the size has just changed again, so that the picture serves better than new letters.</summary>
    public bool Serves(float pixels)
    {
        var moving = lastPixels > 0 && MathF.Abs(pixels - lastPixels) > lastPixels * 0.0005f;
        lastPixels = pixels;
        if (moving && (picture != null || pixels >= LeastPixels)) return true;
        Dispose();
        return false;
    }

    /// <param name="size">The text's size in units of the canvas, whose origin lies at the alignment's edge of the first line.</param>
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
        // A growing text outgrows each picture; making it twice as large keeps these moments rare.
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
