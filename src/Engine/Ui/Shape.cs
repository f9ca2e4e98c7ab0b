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
    public const float Pill = 100000;

    /// <summary>Extra length of the lip behind the face, in canvas units. Without it, a gap could be visible between the two.</summary>
    private const float LipOverlap = 2;

    private SKShader? gradient;

    /// <summary>The settings that the current gradient was created with.</summary>
    private (Color From, Color To, float Angle, Vector2 Size) gradientSettings;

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

    /// <summary>Height of the lip, the edge below the shape's face that makes it look like a solid block.</summary>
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
    public float PressDepth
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

    protected internal override SKRect PaintedArea(Vector2 size) =>
        new(0, MathF.Min(0, PressDepth), size.x, size.y + MathF.Max(Lip, PressDepth));

    /// <summary>Paints the lip, the face on top of it, and then the outline.</summary>
    protected internal override void Paint(Painter painter, Vector2 size)
    {
        var face = new SKRect(0, PressDepth, size.x, size.y + PressDepth);

        // When the face is pressed all the way down, it covers the lip.
        var isLipVisible = Lip != PressDepth && LipColor.a > 0;
        if (isLipVisible) PaintLip(painter, face);
        if (Color.a > 0 || GradientTo != null)
        {
            // The fill ends in the middle of an opaque outline; otherwise its colour would shine through at the rim.
            var inset = Stroke > 0 && StrokeColor.a >= 1 ? Stroke / 2 : 0;
            painter.Canvas.DrawRoundRect(painter.Round(Shrink(face, inset), Radius - inset, RoundCorners), FillBrush(painter, size));
        }

        if (Stroke <= 0 || StrokeColor.a <= 0) return;

        // Skia centres lines on the path, so the path lies half a line's width further inside.
        var onePixel = 1 / painter.Scale;
        var width = MathF.Max(Stroke, onePixel);
        var outline = painter.Round(Shrink(face, width / 2), Radius - width / 2, RoundCorners);
        painter.Canvas.DrawRoundRect(outline, painter.Stroke(StrokeColor, width));
    }

    /// <summary>Paints the edge below the face that makes the shape look like a solid block.</summary>
    private void PaintLip(Painter painter, SKRect face)
    {
        // Painter.Round() limits the radius to half of the shorter side. That could make the corners of the lip, which is taller, rounder
        // than those of the face. So limit the radius here.
        var radius = MathF.Min(Radius, MathF.Min(face.Width, face.Height) / 2);
        var canvas = painter.Canvas;
        var lip = face with { Bottom = face.Bottom + Lip - PressDepth };
        if (Color.a >= 1)
        {
            // Only paint the lower end of the lip. It must reach up beside the face's round lower corners, which are one radius high. Its
            // own upper corners are round too, and need another radius to stay hidden behind the face.
            lip.Top = MathF.Max(face.Top, face.Bottom - radius * 2 - LipOverlap);
            canvas.DrawRoundRect(painter.Round(lip, radius, RoundCorners), painter.Fill(LipColor));
            return;
        }

        // The lip must not shine through a translucent face.
        canvas.Save();
        canvas.ClipRoundRect(painter.Round(face, radius, RoundCorners), SKClipOperation.Difference, true);
        canvas.DrawRoundRect(painter.Round(lip, radius, RoundCorners), painter.Fill(LipColor));
        canvas.Restore();
    }

    private static SKRect Shrink(SKRect rect, float margin) =>
        new(rect.Left + margin, rect.Top + margin, rect.Right - margin, rect.Bottom - margin);

    private SKPaint FillBrush(Painter painter, Vector2 size)
    {
        if (GradientTo is not { } to) return painter.Fill(Color);
        var settings = (Color, to, GradientAngle, size);
        if (gradient == null || !settings.Equals(gradientSettings))
        {
            gradient?.Dispose();
            gradient = MakeGradient(to, size);
            gradientSettings = settings;
        }

        return painter.Fill(gradient);
    }

    private SKShader MakeGradient(Color to, Vector2 size)
    {
        // At any angle, the gradient is just long enough to begin and end at two corners of the rectangle.
        var (sin, cos) = MathF.SinCos(GradientAngle * MathF.PI / 180);
        var halfLength = (MathF.Abs(cos) * size.x + MathF.Abs(sin) * size.y) / 2;
        var middle = new SKPoint(size.x / 2, size.y / 2);
        return SKShader.CreateLinearGradient(
            new SKPoint(middle.X - cos * halfLength, middle.Y + sin * halfLength),
            new SKPoint(middle.X + cos * halfLength, middle.Y - sin * halfLength),
            [Color.ToSkia(), to.ToSkia()],
            SKColorSpace.CreateSrgb(), null, SKShaderTileMode.Clamp);
    }

    protected override void OnDestroy() => gradient?.Dispose();
}
