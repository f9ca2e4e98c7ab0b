using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// A rectangle with a fill, an outline, and corners that can be round up to a full circle. It can have a lip: an edge that is visible
/// below its face and makes it look like a solid block.
/// </summary>
public sealed class Shape : Graphic
{
    /// <summary>A radius that turns the short sides into half circles.</summary>
    public const float Lane = 100000;

    private (Color From, Color To, float Angle, Vector2 Size) shaded;
    private SKShader? shader;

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

    /// <summary>The width of the outline, which lies inside the rectangle.</summary>
    [field: Stored]
    public float Stroke
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public Color StrokeColor
    {
        get;
        set => Change(ref field, value);
    } = Color.White;

    /// <summary>How far the lip sticks out below the shape's face.</summary>
    [field: Stored]
    public float Lip
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public Color LipColor
    {
        get;
        set => Change(ref field, value);
    } = Color.Black;

    /// <summary>How far the face is pressed down onto the lip.</summary>
    [field: Stored]
    public float Sunk
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>If this is set, the fill is a gradient from the shape's colour to this one.</summary>
    [field: Stored]
    public Color? GradientTo
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>0 runs from left to right, 90 from the bottom to the top.</summary>
    [field: Stored]
    public float GradientAngle
    {
        get;
        set => Change(ref field, value);
    } = -90;

    protected internal override SKRect PaintedArea(Vector2 size) => new(0, MathF.Min(0, Sunk), size.x, size.y + MathF.Max(Lip, Sunk));

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        var rect = new SKRect(0, Sunk, size.x, size.y + Sunk);
        if (Lip != Sunk && LipColor.a > 0) PaintLip(painter, rect);
        if (Color.a > 0 || GradientTo != null)
        {
            // The face ends in the middle of an opaque outline; otherwise its colour would shine through at the rim.
            var under = Stroke > 0 && StrokeColor.a >= 1 ? Stroke / 2 : 0;
            var face = Inset(rect, under);
            painter.Canvas.DrawRoundRect(painter.Round(face, Radius - under, RoundCorners), Brush(painter, size));
        }

        if (Stroke <= 0 || StrokeColor.a <= 0) return;
        var width = MathF.Max(Stroke, 1 / painter.Scale);
        painter.Canvas.DrawRoundRect(painter.Round(Inset(rect, width / 2), Radius - width / 2, RoundCorners),
            painter.Stroke(StrokeColor, width));
    }

    private void PaintLip(Painter painter, SKRect rect)
    {
        var canvas = painter.Canvas;
        var under = rect with { Bottom = rect.Bottom + Lip - Sunk };
        if (Color.a >= 1)
        {
            // Only the lower end of the lip is painted, since the face covers the rest.
            under.Top = MathF.Max(rect.Top, rect.Bottom - RadiusOf(rect) * 2 - 2);
            canvas.DrawRoundRect(painter.Round(under, RadiusOf(rect), RoundCorners), painter.Fill(LipColor));
            return;
        }

        canvas.Save();
        canvas.ClipRoundRect(painter.Round(rect, Radius, RoundCorners), SKClipOperation.Difference, true);
        canvas.DrawRoundRect(painter.Round(under, RadiusOf(rect), RoundCorners), painter.Fill(LipColor));
        canvas.Restore();
    }

    /// <summary>The radius of the face's corners. The lip needs it too: it's taller, so its own corners could become larger.</summary>
    private float RadiusOf(SKRect rect) => MathF.Min(Radius, MathF.Min(rect.Width, rect.Height) / 2);

    private static SKRect Inset(SKRect rect, float by) => new(rect.Left + by, rect.Top + by, rect.Right - by, rect.Bottom - by);

    private SKPaint Brush(Painter painter, Vector2 size)
    {
        if (GradientTo is not { } to) return painter.Fill(Color);
        var wanted = (Color, to, GradientAngle, size);
        if (shader == null || !wanted.Equals(shaded))
        {
            shader?.Dispose();
            shader = MakeShader(to, size);
            shaded = wanted;
        }

        return painter.Fill(shader);
    }

    private SKShader MakeShader(Color to, Vector2 size)
    {
        var (sin, cos) = MathF.SinCos(GradientAngle * MathF.PI / 180);
        var half = (MathF.Abs(cos) * size.x + MathF.Abs(sin) * size.y) / 2;
        var middle = new SKPoint(size.x / 2, size.y / 2);
        return SKShader.CreateLinearGradient(
            new SKPoint(middle.X - cos * half, middle.Y + sin * half),
            new SKPoint(middle.X + cos * half, middle.Y - sin * half),
            [Color.ToSkia(), to.ToSkia()],
            SKColorSpace.CreateSrgb(), null, SKShaderTileMode.Clamp);
    }

    protected override void OnDestroy() => shader?.Dispose();
}
