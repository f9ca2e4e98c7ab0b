using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using SkiaSharp;

namespace Rollendra.Game.Ui;

/// <summary>Greyscale sprites of the medals, which are tinted in the colour of the metal when they are drawn.</summary>
public static class MedalSprites
{
    /// <summary>The width of a sprite relative to its medal. The margin is for the medal's points and lower edge.</summary>
    public const float PictureScale = 1.2f;

    private const int Pixels = 288;
    private const float Radius = Pixels / PictureScale / 2;
    private static readonly Dictionary<MedalType, Sprite> sprites = [];
    private static Sprite? glow;

    public static Sprite Of(MedalType medal)
    {
        if (sprites.TryGetValue(medal, out var sprite)) return sprite;
        return sprites[medal] = new Sprite(PaintedTexture.Make(Pixels, Pixels, canvas => Paint(canvas, medal)));
    }

    /// <summary>Yellow light for the background of a medal. It fades out towards the edges of the sprite.</summary>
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
        // The face is a little above the centre, because the raised edge is visible below it.
        canvas.Translate(Pixels / 2f, Pixels / 2f - 4);

        // The raised lower edge, the rim, the shadow inside the rim, and the face.
        FillOutline(canvas, medal, size: 1, grey: 0.42f, offsetDown: 10);
        FillOutline(canvas, medal, size: 1, grey: 1, offsetDown: 0);
        FillOutline(canvas, medal, size: 0.74f, grey: 0.74f, offsetDown: 0);
        FillOutline(canvas, medal, size: 0.71f, grey: 0.9f, offsetDown: 3);

        // The enum value is also the number of chevrons: one for bronze, up to four for platinum.
        if (medal == MedalType.Special) PaintStar(canvas);
        else PaintChevrons(canvas, count: (int)medal);
    }

    private static void FillOutline(SKCanvas canvas, MedalType medal, float size, float grey, float offsetDown)
    {
        using var path = Outline(medal, Radius * size);
        using var paint = Grey(grey);
        canvas.Save();
        canvas.Translate(0, offsetDown);
        canvas.DrawPath(path, paint);
        canvas.Restore();
    }

    private static SKPaint Grey(float grey) => new() { IsAntialias = true, ColorF = new SKColorF(grey, grey, grey) };

    private static SKPath Outline(MedalType medal, float radius)
    {
        using var builder = new SKPathBuilder();
        switch (medal)
        {
            // Silver is a hexagon, gold a star with eight points, and platinum a square that stands on a corner. Their corners lie outside
            // the given radius, so that they look as large as the round medals.
            case MedalType.Silver:
                AddRounded(builder, Polygon(corners: 6, radius * 1.06f), radius * 0.16f);
                break;
            case MedalType.Gold:
                AddRounded(builder, Star(points: 8, radius * 1.06f, radius * 0.85f), radius * 0.12f);
                break;
            case MedalType.Platinum:
                AddRounded(builder, Polygon(corners: 4, radius * 1.16f), radius * 0.2f);
                break;
            default:
                builder.AddCircle(0, 0, radius);
                break;
        }

        return builder.Detach();
    }

    private static SKPoint[] Polygon(int corners, float radius) => CornersAround(corners, radius, radius);

    private static SKPoint[] Star(int points, float outer, float inner) => CornersAround(2 * points, outer, inner);

    /// <summary>Returns corners around the centre, starting at the top. They alternate between the outer and the inner radius.</summary>
    private static SKPoint[] CornersAround(int count, float outer, float inner) =>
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
        // Start in the middle of a side, because the path doesn't touch the corners themselves.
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
        var halfWidth = Radius * 0.27f;
        var height = Radius * 0.2f;
        var distance = Radius * 0.2f;

        // Centred, but shifted down a little, because the chevrons would look too high otherwise.
        var top = -(count - 1) * distance / 2 - height / 2 + Radius * 0.06f;
        using var builder = new SKPathBuilder();
        for (var i = 0; i < count; i++)
        {
            var y = top + i * distance;
            builder.MoveTo(-halfWidth, y + height);
            builder.LineTo(0, y);
            builder.LineTo(halfWidth, y + height);
        }

        using var path = builder.Detach();
        canvas.DrawPath(path, paint);
    }

    private static void PaintStar(SKCanvas canvas)
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly(Star(points: 5, Radius * 0.44f, Radius * 0.18f), true);
        using var path = builder.Detach();
        using var paint = new SKPaint { IsAntialias = true, ColorF = Style.OnPaper.ToSkia() };
        canvas.DrawPath(path, paint);
    }
}
