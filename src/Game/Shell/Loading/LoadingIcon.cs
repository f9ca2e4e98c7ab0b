using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>The animated icon of the loading screen: a marble that circles round a ring once a second.</summary>
public sealed class LoadingIcon : Graphic
{
    private const float RingRadius = 104;
    private const float RingWidth = 22;
    private const float MarbleRadius = 38;

    /// <summary>Width of the dark outline that separates the marble from the ring.</summary>
    private const float OutlineWidth = 5;

    /// <summary>Length of the trail behind the marble, in degrees.</summary>
    private const float TrailAngle = 130;

    /// <summary>Position of the marble on the ring, in degrees clockwise from the right.</summary>
    private float angle = -62;

    protected override void Update()
    {
        angle = (angle + Clock.RealDelta * 360) % 360;
        MarkChanged();
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var centre = new SKPoint(size.x / 2, size.y / 2);
        canvas.DrawCircle(centre, RingRadius, painter.Stroke(Style.Ink3.WithAlpha(Color.a), RingWidth));
        var ring = SKRect.Create(centre.X - RingRadius, centre.Y - RingRadius, RingRadius * 2, RingRadius * 2);
        canvas.DrawArc(ring, angle - TrailAngle, TrailAngle, false, painter.Stroke(Color, RingWidth, SKStrokeCap.Round));

        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        PaintMarble(painter, centre.X + cos * RingRadius, centre.Y + sin * RingRadius);
    }

    private void PaintMarble(Painter painter, float x, float y)
    {
        var canvas = painter.Canvas;
        var red = Style.Players[0];
        var shadedRed = new Color(red.r * 0.85f, red.g * 0.85f, red.b * 0.85f, Color.a);
        canvas.DrawCircle(x, y, MarbleRadius + OutlineWidth, painter.Fill(Style.Ink1.WithAlpha(Color.a)));
        canvas.DrawCircle(x, y, MarbleRadius, painter.Fill(shadedRed));

        // The light comes from the upper left, so the lit area and the highlight are shifted in that direction.
        const float litRadius = MarbleRadius - 3;
        const float highlightRadius = 7;
        canvas.DrawCircle(x - 2, y - 2, litRadius, painter.Fill(red.WithAlpha(Color.a)));
        canvas.DrawCircle(x - 13, y - 14, highlightRadius, painter.Fill(Color.WithAlpha(0.9f * Color.a)));
    }
}
