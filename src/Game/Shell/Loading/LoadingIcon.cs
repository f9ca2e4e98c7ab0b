using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>A marble that rolls round a ring, once a second, for as long as something loads.</summary>
public sealed class LoadingIcon : Graphic
{
    private const float Radius = 104;
    private const float Width = 22;
    private const float Marble = 38;
    private const float Gap = 5;

    /// <summary>The length of the trail behind the marble, in degrees.</summary>
    private const float Trail = 130;

    /// <summary>Where the marble is, in degrees clockwise from the ring's right end.</summary>
    private float angle = -62;

    protected override void Update()
    {
        angle = (angle + Clock.RealDelta * 360) % 360;
        MarkChanged();
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var middle = new SKPoint(size.x / 2, size.y / 2);
        canvas.DrawCircle(middle, Radius, painter.Stroke(Style.Ink3.WithAlpha(Color.a), Width));
        var ring = SKRect.Create(middle.X - Radius, middle.Y - Radius, Radius * 2, Radius * 2);
        canvas.DrawArc(ring, angle - Trail, Trail, false, painter.Stroke(Color, Width, SKStrokeCap.Round));

        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        PaintMarble(painter, middle.X + cos * Radius, middle.Y + sin * Radius);
    }

    private void PaintMarble(Painter painter, float x, float y)
    {
        var canvas = painter.Canvas;
        var red = Style.Players[0];
        var shadedRed = new Color(red.r * 0.85f, red.g * 0.85f, red.b * 0.85f, Color.a);
        canvas.DrawCircle(x, y, Marble + Gap, painter.Fill(Style.Ink1.WithAlpha(Color.a)));
        canvas.DrawCircle(x, y, Marble, painter.Fill(shadedRed));

        // The lit side and its highlight lie towards the upper left, from where the light comes.
        canvas.DrawCircle(x - 2, y - 2, Marble - 3, painter.Fill(red.WithAlpha(Color.a)));
        canvas.DrawCircle(x - 13, y - 14, 7, painter.Fill(Color.WithAlpha(0.9f * Color.a)));
    }
}
