using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Canvas and brushes for painting graphics. Brushes are reused, so each one is only valid until the next call.</summary>
public sealed class Painter : IDisposable
{
    private readonly SKPaint fill = new() { IsAntialias = true };
    private readonly SKPaint stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeJoin = SKStrokeJoin.Round };
    private readonly SKPaint picture = new() { IsAntialias = true };
    private readonly SKRoundRect roundRect = new();
    private readonly SKPoint[] cornerRadii = new SKPoint[4];

    private readonly GRContext? graphicsCard;

    /// <param name="graphicsCard">If null, everything is painted by the CPU, with the same result.</param>
    internal Painter(GRContext? graphicsCard)
    {
        this.graphicsCard = graphicsCard;
        Pictures = new TextureImages(graphicsCard);
    }

    public SKCanvas Canvas { get; internal set; } = null!;

    /// <summary>How many pixels one unit of the graphic takes.</summary>
    public float Scale { get; internal set; } = 1;

    /// <summary>The opacity of the group around the graphic. The brushes already take it into account.</summary>
    internal float Alpha { get; set; } = 1;

    internal TextureImages Pictures { get; }

    /// <summary>Number of times that a cached picture was shown instead of painting its elements.</summary>
    internal int CachedPictureCount { get; set; }

    /// <summary>Whether only one frame is painted, so that there is no need to cache pictures for the next one.</summary>
    internal bool IsSingleFrame { get; init; }

    public SKPaint Fill(Color color)
    {
        fill.Shader = null;
        fill.ColorF = color.ToSkia(Alpha);
        return fill;
    }

    /// <summary>A brush for a gradient.</summary>
    public SKPaint Fill(SKShader shader)
    {
        fill.ColorF = new SKColorF(1, 1, 1, Alpha);
        fill.Shader = shader;
        return fill;
    }

    /// <summary>A brush for lines, which are never thinner than a pixel.</summary>
    public SKPaint Stroke(Color color, float width, SKStrokeCap cap = SKStrokeCap.Butt)
    {
        stroke.ColorF = color.ToSkia(Alpha);
        stroke.StrokeWidth = MathF.Max(width, 1 / Scale);
        stroke.StrokeCap = cap;
        return stroke;
    }

    /// <summary>Returns a rectangle with round corners. It's only valid until the next call.</summary>
    public SKRoundRect Round(SKRect rect, float radius, Corners corners = Corners.All)
    {
        var largestRadius = MathF.Max(0, MathF.Min(rect.Width, rect.Height) / 2);
        var usedRadius = Math.Clamp(radius, 0, largestRadius);
        var round = new SKPoint(usedRadius, usedRadius);
        cornerRadii[0] = corners.HasFlag(Corners.TopLeft) ? round : default;
        cornerRadii[1] = corners.HasFlag(Corners.TopRight) ? round : default;
        cornerRadii[2] = corners.HasFlag(Corners.BottomRight) ? round : default;
        cornerRadii[3] = corners.HasFlag(Corners.BottomLeft) ? round : default;
        roundRect.SetRectRadii(rect, cornerRadii);
        return roundRect;
    }

    /// <summary>A brush for pictures. Only the colour's opacity counts here; the filter does the tinting.</summary>
    internal SKPaint Tint(Color color, SKColorFilter? filter)
    {
        picture.ColorF = new SKColorF(1, 1, 1, color.a * Alpha);
        picture.ColorFilter = filter;
        return picture;
    }

    /// <summary>A separate surface, for pictures that are shown again later.</summary>
    /// <param name="withMipmaps">Has to be true if the picture will also be shown smaller than it is.</param>
    internal SKSurface NewSurface(int width, int height, bool withMipmaps = false)
    {
        var info = new SKImageInfo(Math.Max(width, 1), Math.Max(height, 1), SKColorType.Rgba8888, SKAlphaType.Premul);
        var surface = graphicsCard == null
            ? SKSurface.Create(info)
            : SKSurface.Create(graphicsCard, true, info, 0, GRSurfaceOrigin.TopLeft, null, withMipmaps);
        return surface ?? throw new OutOfMemoryException($"No room for a picture of {width} x {height}.");
    }

    public void Dispose()
    {
        Pictures.Dispose();
        fill.Dispose();
        stroke.Dispose();
        picture.Dispose();
        roundRect.Dispose();
    }
}
