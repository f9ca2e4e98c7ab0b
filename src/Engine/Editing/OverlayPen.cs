using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Draws handles and lines with a dark border, so that they stand out against any level. Positions are in pixels, sizes in handle units.
/// </summary>
/// <param name="corner">The upper left corner of the view, in the window.</param>
internal sealed class OverlayPen(Painter painter, ScreenView view, Vector2 corner)
{
    private const float BorderWidth = 1.6f;
    private const float OutlineWidth = 2.5f;
    private const int MaxGradientParts = 16;
    private const float LetterSize = 24;
    private const float LetterBorder = 6;
    private const float SquareRounding = 3;
    private const float SquareBorderRounding = 4;
    private static readonly Color borderColor = Color.Rgb(0x14182A).WithAlpha(0.62f);

    private readonly SKCanvas canvas = painter.Canvas;
    private readonly float unit = ScreenView.Unit;

    public ScreenView View => view;

    public void Line(Vector2 from, Vector2 to, Color color, float width, bool border = true)
    {
        if (border) Bar(ToCanvas(from), ToCanvas(to), BorderFor(color), width + 2 * BorderWidth);
        Bar(ToCanvas(from), ToCanvas(to), color, width);
    }

    /// <summary>Draws separate lines in world space. Draws all borders first, so that none covers a line.</summary>
    /// <param name="ends">Two points for each line.</param>
    public void Lines(ReadOnlySpan<Vector3> ends, Color color, float width)
    {
        Span<SKPoint> seen = stackalloc SKPoint[ends.Length];
        var count = 0;
        for (var i = 0; i + 1 < ends.Length; i += 2)
        {
            if (!view.Project(ends[i], ends[i + 1], out var from, out var to)) continue;
            seen[count++] = ToCanvas(from);
            seen[count++] = ToCanvas(to);
        }

        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], BorderFor(color), width + 2 * BorderWidth);
        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], color, width);
    }

    /// <summary>Draws one line through points in world space.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, Color color, float width, bool border = true)
    {
        using var path = PathThrough(points);
        if (border) canvas.DrawPath(path, BorderStroke(width, color));
        canvas.DrawPath(path, painter.Stroke(color, width * unit, SKStrokeCap.Round));
    }

    /// <summary>Draws one line with a gradient, which is approximated by parts of one colour each.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, ColorGradient colors, float width)
    {
        using var path = PathThrough(points);
        canvas.DrawPath(path, BorderStroke(width, colors.Start));

        var segments = points.Length - 1;
        var parts = Math.Min(segments, MaxGradientParts);
        for (var i = 0; i < parts; i++)
        {
            // The last point of a part is the first point of the next one, so that there is no gap between them.
            var first = segments * i / parts;
            var last = segments * (i + 1) / parts;
            var color = colors.At(i / MathF.Max(parts - 1, 1));
            Curve(points[first..(last + 1)], color, width, border: false);
        }
    }

    /// <param name="outline">The colour of a line round the polygon, for translucent fills.</param>
    public void Polygon(ReadOnlySpan<Vector2> corners, Color color, Color? outline = null)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(ToCanvas(corners[0]));
        foreach (var nextCorner in corners[1..]) builder.LineTo(ToCanvas(nextCorner));
        builder.Close();
        using var path = builder.Detach();

        // The dark border surrounds the outline or, if there is none, the polygon itself.
        var outlineWidth = outline is null ? 0 : OutlineWidth;
        canvas.DrawPath(path, BorderStroke(outlineWidth, outline ?? color));
        canvas.DrawPath(path, painter.Fill(color));
        if (outline is { } outlineColor) canvas.DrawPath(path, painter.Stroke(outlineColor, OutlineWidth * unit));
    }

    public void Disc(Vector2 center, float radius, Color color)
    {
        canvas.DrawCircle(ToCanvas(center), (radius + BorderWidth) * unit, painter.Fill(BorderFor(color)));
        canvas.DrawCircle(ToCanvas(center), radius * unit, painter.Fill(color));
    }

    public void Square(Vector2 center, float half, Color color)
    {
        var middle = ToCanvas(center);
        var rect = SKRect.Inflate(new SKRect(middle.X, middle.Y, middle.X, middle.Y), half * unit, half * unit);
        var border = SKRect.Inflate(rect, BorderWidth * unit, BorderWidth * unit);
        canvas.DrawRoundRect(border, SquareBorderRounding * unit, SquareBorderRounding * unit, painter.Fill(BorderFor(color)));
        canvas.DrawRoundRect(rect, SquareRounding * unit, SquareRounding * unit, painter.Fill(color));
    }

    public void Letter(Vector2 center, string letter)
    {
        // The font's size is always MeasuredSize, so scale the canvas to get another letter size.
        var scale = LetterSize * unit / Font.MeasuredSize;
        var font = Font.Load("Rubik_700Bold.ttf").SkiaFont;
        var baseline = TextLayout.CapitalHeight * Font.MeasuredSize / 2;
        canvas.Save();
        canvas.Translate(ToCanvas(center));
        canvas.Scale(scale);
        canvas.DrawText(letter, 0, baseline, SKTextAlign.Center, font, painter.Stroke(borderColor, LetterBorder * unit / scale));
        canvas.DrawText(letter, 0, baseline, SKTextAlign.Center, font, painter.Fill(Color.White));
        canvas.Restore();
    }

    /// <summary>
    /// A line with round ends, painted as a rotated rectangle: a slanted stroke would cost as much as filling the whole box round it.
    /// </summary>
    private void Bar(SKPoint from, SKPoint to, Color color, float width)
    {
        var line = to - from;
        var radius = MathF.Max(width * unit, 1 / painter.Scale) / 2;
        canvas.Save();
        canvas.Translate(from);
        canvas.RotateRadians(MathF.Atan2(line.Y, line.X));
        canvas.DrawRoundRect(new SKRect(-radius, -radius, line.Length + radius, radius), radius, radius, painter.Fill(color));
        canvas.Restore();
    }

    /// <summary>The line through some points in the world, as it appears on the screen. Parts behind the camera are left out.</summary>
    private SKPath PathThrough(ReadOnlySpan<Vector3> points)
    {
        using var builder = new SKPathBuilder();
        Vector2? last = null;
        for (var i = 0; i + 1 < points.Length; i++)
        {
            if (!view.Project(points[i], points[i + 1], out var from, out var to)) continue;
            if (last != from) builder.MoveTo(ToCanvas(from));
            builder.LineTo(ToCanvas(to));
            last = to;
        }

        return builder.Detach();
    }

    private SKPaint BorderStroke(float width, Color color) =>
        painter.Stroke(BorderFor(color), (width + 2 * BorderWidth) * unit, SKStrokeCap.Round);

    private static Color BorderFor(Color color) => borderColor.WithAlpha(borderColor.a * color.a);

    private SKPoint ToCanvas(Vector2 pixel) => new(pixel.x - corner.x, corner.y - pixel.y);
}
