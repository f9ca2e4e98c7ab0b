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
    private const int MostShades = 16;
    private const float LetterSize = 24;
    private static readonly Color rimColor = Color.Rgb(0x14182A).WithAlpha(0.62f);

    private readonly SKCanvas canvas = painter.Canvas;
    private readonly float unit = ScreenView.Unit;

    public ScreenView View => view;

    public void Line(Vector2 from, Vector2 to, Color color, float width, bool rim = true)
    {
        if (rim) Bar(At(from), At(to), RimFor(color), width + 2 * Rim);
        Bar(At(from), At(to), color, width);
    }

    /// <summary>Separate lines between points of the world, two points for each; no rim crosses another line.</summary>
    public void Lines(ReadOnlySpan<Vector3> ends, Color color, float width)
    {
        Span<SKPoint> seen = stackalloc SKPoint[ends.Length];
        var count = 0;
        for (var i = 0; i + 1 < ends.Length; i += 2)
        {
            if (!view.Project(ends[i], ends[i + 1], out var from, out var to)) continue;
            seen[count++] = At(from);
            seen[count++] = At(to);
        }

        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], RimFor(color), width + 2 * Rim);
        for (var i = 0; i < count; i += 2) Bar(seen[i], seen[i + 1], color, width);
    }

    /// <summary>One line through points of the world.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, Color color, float width, bool rim = true)
    {
        using var path = Through(points);
        if (rim) canvas.DrawPath(path, RimStroke(width, color));
        canvas.DrawPath(path, painter.Stroke(color, width * unit, SKStrokeCap.Round));
    }

    /// <summary>One line with a gradient, painted in pieces of one colour each.</summary>
    public void Curve(ReadOnlySpan<Vector3> points, ColorGradient colors, float width)
    {
        using var whole = Through(points);
        canvas.DrawPath(whole, RimStroke(width, colors.Start));

        var pieces = points.Length - 1;
        var shades = Math.Min(pieces, MostShades);
        for (var i = 0; i < shades; i++)
        {
            var stretch = points[(pieces * i / shades)..(pieces * (i + 1) / shades + 1)];
            Curve(stretch, colors.At(i / MathF.Max(shades - 1, 1)), width, rim: false);
        }
    }

    /// <param name="edge">The colour of a line round the polygon, for translucent fills.</param>
    public void Polygon(ReadOnlySpan<Vector2> corners, Color color, Color? edge = null)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(At(corners[0]));
        foreach (var next in corners[1..]) builder.LineTo(At(next));
        builder.Close();
        using var path = builder.Detach();
        canvas.DrawPath(path, RimStroke(edge is null ? 0 : EdgeWidth, edge ?? color));
        canvas.DrawPath(path, painter.Fill(color));
        if (edge is { } line) canvas.DrawPath(path, painter.Stroke(line, EdgeWidth * unit));
    }

    public void Disc(Vector2 center, float radius, Color color)
    {
        canvas.DrawCircle(At(center), (radius + Rim) * unit, painter.Fill(RimFor(color)));
        canvas.DrawCircle(At(center), radius * unit, painter.Fill(color));
    }

    public void Square(Vector2 center, float half, Color color)
    {
        var at = At(center);
        var rect = SKRect.Inflate(new SKRect(at.X, at.Y, at.X, at.Y), half * unit, half * unit);
        canvas.DrawRoundRect(SKRect.Inflate(rect, Rim * unit, Rim * unit), 4 * unit, 4 * unit, painter.Fill(RimFor(color)));
        canvas.DrawRoundRect(rect, 3 * unit, 3 * unit, painter.Fill(color));
    }

    public void Letter(Vector2 center, string letter)
    {
        var scale = LetterSize * unit / Font.MeasuredSize;
        var font = Font.Load("Rubik_700Bold.ttf").SkiaFont;
        var baseline = TextLayout.CapitalHeight * Font.MeasuredSize / 2;
        canvas.Save();
        canvas.Translate(At(center));
        canvas.Scale(scale);
        canvas.DrawText(letter, 0, baseline, SKTextAlign.Center, font, painter.Stroke(rimColor, 6 * unit / scale));
        canvas.DrawText(letter, 0, baseline, SKTextAlign.Center, font, painter.Fill(Color.White));
        canvas.Restore();
    }

    /// <summary>
    /// A line with round ends, painted as a rotated rectangle: a slanted stroke would cost as much as filling the whole box round it.
    /// </summary>
    private void Bar(SKPoint from, SKPoint to, Color color, float width)
    {
        var way = to - from;
        var radius = MathF.Max(width * unit, 1 / painter.Scale) / 2;
        canvas.Save();
        canvas.Translate(from);
        canvas.RotateRadians(MathF.Atan2(way.Y, way.X));
        canvas.DrawRoundRect(new SKRect(-radius, -radius, way.Length + radius, radius), radius, radius, painter.Fill(color));
        canvas.Restore();
    }

    private SKPath Through(ReadOnlySpan<Vector3> points)
    {
        using var builder = new SKPathBuilder();
        Vector2? last = null;
        for (var i = 0; i + 1 < points.Length; i++)
        {
            if (!view.Project(points[i], points[i + 1], out var from, out var to)) continue;
            if (last != from) builder.MoveTo(At(from));
            builder.LineTo(At(to));
            last = to;
        }

        return builder.Detach();
    }

    private SKPaint RimStroke(float width, Color of) => painter.Stroke(RimFor(of), (width + 2 * Rim) * unit, SKStrokeCap.Round);

    private static Color RimFor(Color color) => rimColor.WithAlpha(rimColor.a * color.a);

    private SKPoint At(Vector2 pixel) => new(pixel.x - corner.x, corner.y - pixel.y);
}
