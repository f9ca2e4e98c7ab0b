namespace Rollendra.Engine.Graphics;

/// <summary>The pattern on the sheet below a level; one for each chapter.</summary>
public enum PaperPrint { Scallops, Circles, Honeycomb, Lozenges }

/// <summary>The brightness of the patterns at each point, from 0 to a little over 1. Each pattern repeats after 16 units.</summary>
internal static class PaperPrints
{
    public const float Period = 16;
    private const float Line = 1;
    private const float Ground = 0.42f;

    public static float At(PaperPrint print, float x, float y) => print switch
    {
        PaperPrint.Scallops => Scallops(x, y),
        PaperPrint.Circles => Circles(x, y),
        PaperPrint.Honeycomb => Honeycomb(x, y),
        _ => Lozenges(x, y),
    };

    /// <summary>Rows of fans that cover each other like waves.</summary>
    private static float Scallops(float x, float y)
    {
        const float width = 8, height = 2;
        var row = (int)MathF.Floor(y / height);
        for (var k = row - 2; k <= row + 1; k++)
        {
            var offset = (k & 1) == 0 ? 0 : width / 2;
            var middle = MathF.Round((x - offset) / width) * width + offset;
            var distance = Length(x - middle, y - k * height) / (width / 2);
            if (distance < 1) return distance is > 0.92f or > 0.66f and < 0.74f or > 0.40f and < 0.48f ? Line : Ground;
        }

        return Ground;
    }

    /// <summary>Overlapping circles that form leaf shapes.</summary>
    private static float Circles(float x, float y)
    {
        const float size = 4, radius = size * 0.70711f;
        var a = (Fraction(x / size) - 0.5f) * size;
        var b = (Fraction(y / size) - 0.5f) * size;
        for (var i = -1; i <= 1; i++)
            for (var k = -1; k <= 1; k++)
                if (MathF.Abs(Length(a - i * size, b - k * size) - radius) < 0.15f) return Line;

        (a, b) = (MathF.Abs(a), MathF.Abs(b));
        return Length(a, b - size) < radius || Length(a - size, b) < radius ? 0.58f : Ground;
    }

    private static float Honeycomb(float x, float y)
    {
        const float width = Period / 6, height = Period / 9;
        var row = (int)MathF.Floor(y / height);
        var (nearest, second) = (float.MaxValue, float.MaxValue);
        for (var k = row - 1; k <= row + 2; k++)
        {
            var offset = (k & 1) == 0 ? 0 : width / 2;
            var column = MathF.Round((x - offset) / width);
            for (var i = -1; i <= 1; i++)
            {
                var (dx, dy) = (x - (column + i) * width - offset, y - k * height);
                var distance = MathF.Sqrt(dx * dx + dy * dy * 1.5f);
                if (distance < nearest) (nearest, second) = (distance, nearest);
                else if (distance < second) second = distance;
            }
        }

        return second - nearest < 0.28f ? Line : Ground;
    }

    /// <summary>Nested lozenges.</summary>
    private static float Lozenges(float x, float y)
    {
        const float size = 4;
        var distance = MathF.Abs(Fraction(x / size) - 0.5f) * 2 + MathF.Abs(Fraction(y / size) - 0.5f) * 2;
        if (distance > 1) distance = 2 - distance;
        if (distance is > 0.88f or > 0.48f and < 0.64f) return 1.15f;
        return distance < 0.18f ? 0.9f : 0.22f;
    }

    private static float Fraction(float value) => value - MathF.Floor(value);

    private static float Length(float x, float y) => MathF.Sqrt(x * x + y * y);
}
