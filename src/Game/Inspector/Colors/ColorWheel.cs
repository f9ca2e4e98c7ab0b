using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Inspector;

/// <summary>A disc of all hues, red at the left and pale in the middle, with a knob on the chosen one.</summary>
public sealed class ColorWheel : Graphic, IUiBinding<Color>, IPointerDownHandler, IInitializePotentialDragHandler, IDragHandler
{
    private const float KnobRadius = 11;

    /// <summary>How far the rim is painted beyond the radius of the knob, with room for smooth edges.</summary>
    private const float KnobRim = 4;

    /// <summary>Within this distance of the middle, the saturation is exactly 0, so that a pure grey can be picked.</summary>
    private const float GreyRadius = 2;

    private Hsv chosen = new(0, 0, 1);
    private float alpha = 1;

    public event Action<Color>? OnValueChanged;

    public Color Value
    {
        get => chosen.ToColor(alpha);
        set
        {
            Change(ref chosen, Hsv.Of(value));
            alpha = value.a;
        }
    }

    public float Brightness
    {
        get => chosen.Brightness;
        set => Change(ref chosen, chosen with { Brightness = value });
    }

    /// <summary>From the middle of the disc, with y pointing up.</summary>
    public Vector2 Knob =>
        new Vector2(MathF.Cos(chosen.Hue * MathF.Tau), MathF.Sin(chosen.Hue * MathF.Tau)) * (-chosen.Saturation * Radius);

    private float Radius => MathF.Min(Rect.Size.x, Rect.Size.y) / 2;

    public void OnPointerDown(PointerEvent pointer) => OnDrag(pointer);

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnDrag(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;

        // Red, which has the hue 0, is at the left of the middle. The vector from there to the middle has the angle 0 too.
        var toMiddle = Rect.Rect.Center - (Vector2)Rect.InverseTransformPoint(pointer.Position);
        var angNormalized = (MathF.Atan2(toMiddle.y, toMiddle.x) / MathF.Tau + 1) % 1;
        var distance = toMiddle.Length;
        var distNormalized = distance < GreyRadius ? 0 : MathF.Min(distance / Radius, 1);
        Change(ref chosen, chosen with { Hue = angNormalized, Saturation = distNormalized });
        OnValueChanged?.Invoke(Value);
    }

    protected override SKRect PaintedArea(Vector2 size) =>
        SKRect.Inflate(base.PaintedArea(size), KnobRadius + KnobRim, KnobRadius + KnobRim);

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        var middle = new SKPoint(size.x / 2, size.y / 2);
        var brightness = Math.Clamp(Brightness, 0, 1);

        // Skia's gradient begins at the right, opposite to red. The hue there is 3/6 (cyan), and falls clockwise.
        var rim = new SKColor[7];
        for (var i = 0; i < rim.Length; i++)
        {
            var hue = (3 + 6 - i) % 6 / 6f;
            rim[i] = Painted(new Hsv(hue, 1, brightness).ToColor());
        }

        var grey = Painted(new Hsv(0, 0, brightness).ToColor());
        using var hues = SKShader.CreateSweepGradient(middle, rim);
        using var paleness = SKShader.CreateRadialGradient(middle, Radius, [grey, grey.WithAlpha(0)], SKShaderTileMode.Clamp);
        canvas.DrawCircle(middle, Radius, painter.Fill(hues));
        canvas.DrawCircle(middle, Radius, painter.Fill(paleness));
        canvas.DrawCircle(middle, Radius, painter.Stroke(Style.Editor3, Style.EditorStroke));

        var knob = middle + new SKPoint(Knob.x, -Knob.y);
        canvas.DrawCircle(knob, KnobRadius, painter.Fill(chosen.ToColor()));
        canvas.DrawCircle(knob, KnobRadius, painter.Stroke(Color.Black, 6));
        canvas.DrawCircle(knob, KnobRadius, painter.Stroke(Color.White, 3));
    }

    private static SKColor Painted(Color color) => (SKColor)new SKColorF(color.r, color.g, color.b);
}
