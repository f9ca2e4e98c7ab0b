using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using SkiaSharp;

namespace Rollendra.Game.Ui;

/// <summary>
/// Pictures of the medals in grey steps, to be multiplied by the colour of the metal. They differ in outline and number of chevrons.
/// </summary>
public static class MedalSprites
{
    /// <summary>The width of a picture relative to that of its medal, to leave room for the medal's points and lower edge.</summary>
    public const float Margin = 1.2f;

    private const int Pixels = 288;
    private const float Radius = Pixels / Margin / 2;
    private static readonly Dictionary<MedalType, Sprite> made = [];
    private static Sprite? glow;

    public static Sprite Of(MedalType medal)
    {
        if (made.TryGetValue(medal, out var sprite)) return sprite;
        return made[medal] = new Sprite(PaintedTexture.Make(Pixels, Pixels, canvas => Paint(canvas, medal)));
    }

    /// <summary>Light round a medal, strongest behind its edge.</summary>
    public static Sprite Glow => glow ??= new Sprite(PaintedTexture.Make(Pixels, Pixels, canvas =>
    {
        var yellow = new SKColor(0xFFFFED66);
        using var light = SKShader.CreateRadialGradient(
            new SKPoint(Pixels / 2f, Pixels / 2f), Pixels / 2f,
            [yellow, yellow.WithAlpha(0x90), yellow.WithAlpha(0)], [0, 0.5f, 1], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = light };
        canvas.DrawPaint(paint);
    }));

    private static void Paint(SKCanvas canvas, MedalType medal)
    {
        canvas.Translate(Pixels / 2f, Pixels / 2f - 4);
        PaintOutline(canvas, medal, 1, 0.42f, 10);
        PaintOutline(canvas, medal, 1, 1, 0);
        PaintOutline(canvas, medal, 0.74f, 0.74f, 0);
        PaintOutline(canvas, medal, 0.71f, 0.9f, 3);
        if (medal == MedalType.Special) PaintStar(canvas);
        else PaintChevrons(canvas, (int)medal);
    }

    private static void PaintOutline(SKCanvas canvas, MedalType medal, float size, float grey, float down)
    {
        using var path = Outline(medal, Radius * size);
        using var paint = Grey(grey);
        canvas.Save();
        canvas.Translate(0, down);
        canvas.DrawPath(path, paint);
        canvas.Restore();
    }

    private static SKPaint Grey(float grey) => new() { IsAntialias = true, ColorF = new SKColorF(grey, grey, grey) };

    private static SKPath Outline(MedalType medal, float radius)
    {
        using var builder = new SKPathBuilder();
        switch (medal)
        {
            case MedalType.Silver:
                AddRounded(builder, Star(6, radius * 1.06f, radius * 1.06f), radius * 0.16f);
                break;
            case MedalType.Gold:
                AddRounded(builder, Star(16, radius * 1.06f, radius * 0.85f), radius * 0.12f);
                break;
            case MedalType.Platinum:
                AddRounded(builder, Star(4, radius * 1.16f, radius * 1.16f), radius * 0.2f);
                break;
            default:
                builder.AddCircle(0, 0, radius);
                break;
        }

        return builder.Detach();
    }

    /// <summary>Points round the middle, the first at the top; every other one may lie further in.</summary>
    private static SKPoint[] Star(int count, float outer, float inner) =>
    [
        .. Enumerable.Range(0, count).Select(i =>
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / count);
            var radius = i % 2 == 0 ? outer : inner;
            return new SKPoint(sin * radius, -cos * radius);
        }),
    ];

    private static void AddRounded(SKPathBuilder builder, SKPoint[] points, float radius)
    {
        var start = points[^1] + points[0];
        builder.MoveTo(start.X / 2, start.Y / 2);
        for (var i = 0; i < points.Length; i++) builder.ArcTo(points[i], points[(i + 1) % points.Length], radius);
        builder.Close();
    }

    private static void PaintChevrons(SKCanvas canvas, int count)
    {
        using var paint = Grey(0.42f);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = Radius * 0.14f;
        paint.StrokeCap = SKStrokeCap.Round;
        paint.StrokeJoin = SKStrokeJoin.Round;
        var half = Radius * 0.27f;
        var high = Radius * 0.2f;
        var step = Radius * 0.2f;
        var top = -(count - 1) * step / 2 - high / 2 + Radius * 0.06f;
        using var builder = new SKPathBuilder();
        for (var i = 0; i < count; i++)
        {
            var y = top + i * step;
            builder.MoveTo(-half, y + high);
            builder.LineTo(0, y);
            builder.LineTo(half, y + high);
        }

        using var path = builder.Detach();
        canvas.DrawPath(path, paint);
    }

    private static void PaintStar(SKCanvas canvas)
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly(Star(10, Radius * 0.44f, Radius * 0.18f), true);
        using var path = builder.Detach();
        using var paint = new SKPaint { IsAntialias = true, ColorF = Style.OnPaper.ToSkia() };
        canvas.DrawPath(path, paint);
    }
}
