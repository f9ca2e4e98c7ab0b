using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Paints handles and lines with a dark rim, so that they stand out against any level. Positions are in pixels, sizes in handle units.
/// </summary>
/// <param name="corner">The upper left corner of the view, in the window.</param>
internal sealed class OverlayPen(Painter painter, ScreenView view, Vector2 corner)
{
    private const float Rim = 1.6f;
    private const float EdgeWidth = 2.5f;
    private const int MaxShades = 16;
    private const float LetterSize = 24;
    private const float LetterRim = 6;
    private const float SquareRounding = 3;
    private const float SquareRimRounding = 4;
    private static readonly Color rimColor = Color.Rgb(0x14182A).WithAlpha(0.62f);

    private readonly SKCanvas canvas = painter.Canvas;
    private readonly float unit = ScreenView.Unit;

    public ScreenView View => view;

    public void Line(Vector2 from, Vector2 to, Color color, float width, bool rim = true)
    {
        if (rim) Bar(ToCanvas(from), ToCanvas(to), RimFor(color), width + 2 * Rim);
        Bar(ToCanvas(from), ToCanvas(to), color, width);
    }

    /// <summary>Separate lines between points of the world, two points for each; no rim crosses another line.</summary>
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

        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], RimFor(color), width + 2 * Rim);
        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], color, width);
    }

    /// <summary>One line through points of the world.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, Color color, float width, bool rim = true)
    {
        using var path = PathThrough(points);
        if (rim) canvas.DrawPath(path, RimStroke(width, color));
        canvas.DrawPath(path, painter.Stroke(color, width * unit, SKStrokeCap.Round));
    }

    /// <summary>One line with a gradient, painted in pieces of one colour each.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, ColorGradient colors, float width)
    {
        using var path = PathThrough(points);
        canvas.DrawPath(path, RimStroke(width, colors.Start));

        var pieces = points.Length - 1;
        var shades = Math.Min(pieces, MaxShades);
        for (var i = 0; i < shades; i++)
        {
            // The last point of a part is the first of the next one, so that no gap is left.
            var first = pieces * i / shades;
            var last = pieces * (i + 1) / shades;
            var color = colors.At(i / MathF.Max(shades - 1, 1));
            Curve(points[first..(last + 1)], color, width, rim: false);
        }
    }

    /// <param name="edge">The colour of a line round the polygon, for translucent fills.</param>
    public void Polygon(ReadOnlySpan<Vector2> corners, Color color, Color? edge = null)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(ToCanvas(corners[0]));
        foreach (var nextCorner in corners[1..]) builder.LineTo(ToCanvas(nextCorner));
        builder.Close();
        using var path = builder.Detach();
        canvas.DrawPath(path, RimStroke(edge is null ? 0 : EdgeWidth, edge ?? color));
        canvas.DrawPath(path, painter.Fill(color));
        if (edge is { } line) canvas.DrawPath(path, painter.Stroke(line, EdgeWidth * unit));
    }

    public void Disc(Vector2 center, float radius, Color color)
    {
        canvas.DrawCircle(ToCanvas(center), (radius + Rim) * unit, painter.Fill(RimFor(color)));
        canvas.DrawCircle(ToCanvas(center), radius * unit, painter.Fill(color));
    }

    public void Square(Vector2 center, float half, Color color)
    {
        var middle = ToCanvas(center);
        var rect = SKRect.Inflate(new SKRect(middle.X, middle.Y, middle.X, middle.Y), half * unit, half * unit);
        var rim = SKRect.Inflate(rect, Rim * unit, Rim * unit);
        canvas.DrawRoundRect(rim, SquareRimRounding * unit, SquareRimRounding * unit, painter.Fill(RimFor(color)));
        canvas.DrawRoundRect(rect, SquareRounding * unit, SquareRounding * unit, painter.Fill(color));
    }

    public void Letter(Vector2 center, string letter)
    {
        var scale = LetterSize * unit / Font.MeasuredSize;
        var font = Font.Load("Rubik_700Bold.ttf").SkiaFont;
        var baseline = TextLayout.CapitalHeight * Font.MeasuredSize / 2;
        canvas.Save();
        canvas.Translate(ToCanvas(center));
        canvas.Scale(scale);
        canvas.DrawText(letter, 0, baseline, SKTextAlign.Center, font, painter.Stroke(rimColor, LetterRim * unit / scale));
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

    private SKPaint RimStroke(float width, Color of) => painter.Stroke(RimFor(of), (width + 2 * Rim) * unit, SKStrokeCap.Round);

    private static Color RimFor(Color color) => rimColor.WithAlpha(rimColor.a * color.a);

    private SKPoint ToCanvas(Vector2 pixel) => new(pixel.x - corner.x, corner.y - pixel.y);
}
