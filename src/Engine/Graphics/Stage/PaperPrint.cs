namespace Rollendra.Engine.Graphics;

/// <summary>The pattern on the sheet below a level; one for each chapter.</summary>
public enum PaperPrint { Scallops, Circles, Honeycomb, Lozenges }

/// <summary>The brightness of the patterns at each point, from 0 to a little over 1. Each pattern repeats after 16 units.</summary>
internal static class PaperPrints
{
    public const float Period = 16;
    private const float LineBrightness = 1;
    private const float GroundBrightness = 0.42f;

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
        const float fanWidth = 8, rowHeight = 2;
        var ownRow = (int)MathF.Floor(y / rowHeight);

        // The first fan that reaches this point covers those of the rows behind it.
        for (var row = ownRow - 2; row <= ownRow + 1; row++)
        {
            var offset = (row & 1) == 0 ? 0 : fanWidth / 2;
            var middle = MathF.Round((x - offset) / fanWidth) * fanWidth + offset;
            var distance = Length(x - middle, y - row * rowHeight) / (fanWidth / 2);
            if (distance >= 1) continue;

            // Three arcs, the outermost along the fan's edge.
            var isOnArc = distance is > 0.92f or > 0.66f and < 0.74f or > 0.40f and < 0.48f;
            return isOnArc ? LineBrightness : GroundBrightness;
        }

        return GroundBrightness;
    }

    /// <summary>Overlapping circles that form leaf shapes.</summary>
    private static float Circles(float x, float y)
    {
        // Each circle has its middle in a square and runs through the square's corners.
        const float size = 4, radius = size * 0.70711f, halfLine = 0.15f;
        const float leafBrightness = 0.58f;
        var fromMiddleX = (Fraction(x / size) - 0.5f) * size;
        var fromMiddleY = (Fraction(y / size) - 0.5f) * size;
        for (var column = -1; column <= 1; column++)
            for (var row = -1; row <= 1; row++)
                if (MathF.Abs(Length(fromMiddleX - column * size, fromMiddleY - row * size) - radius) < halfLine) return LineBrightness;

        // A leaf is where the circle of a neighbouring square reaches into this one.
        (fromMiddleX, fromMiddleY) = (MathF.Abs(fromMiddleX), MathF.Abs(fromMiddleY));
        var isInLeaf = Length(fromMiddleX, fromMiddleY - size) < radius || Length(fromMiddleX - size, fromMiddleY) < radius;
        return isInLeaf ? leafBrightness : GroundBrightness;
    }

    /// <summary>A point lies on a line if it is about equally far from the middles of the two nearest cells.</summary>
    private static float Honeycomb(float x, float y)
    {
        // The rows are closer together than in a regular honeycomb, so vertical distances get a higher weight. Every other row is shifted, so
        // a period must have an even number of them.
        const float cellWidth = Period / 6, rowHeight = Period / 8, verticalWeight = 1.3f, lineWidth = 0.28f;

        // The point lies between the middles of two rows. Searches these two, and one more on each side.
        var ownRow = (int)MathF.Floor(y / rowHeight);
        var (nearest, second) = (float.MaxValue, float.MaxValue);
        for (var row = ownRow - 1; row <= ownRow + 2; row++)
        {
            var offset = (row & 1) == 0 ? 0 : cellWidth / 2;
            var nearestColumn = MathF.Round((x - offset) / cellWidth);
            for (var i = -1; i <= 1; i++)
            {
                var (dx, dy) = (x - (nearestColumn + i) * cellWidth - offset, y - row * rowHeight);
                var distance = MathF.Sqrt(dx * dx + dy * dy * verticalWeight);
                if (distance < nearest) (nearest, second) = (distance, nearest);
                else if (distance < second) second = distance;
            }
        }

        return second - nearest < lineWidth ? LineBrightness : GroundBrightness;
    }

    /// <summary>Nested lozenges.</summary>
    private static float Lozenges(float x, float y)
    {
        const float size = 4;
        const float outlineBrightness = 1.15f, middleBrightness = 0.9f, darkGroundBrightness = 0.22f;

        // 0 in the middle of a lozenge, 1 at its edge.
        var distance = MathF.Abs(Fraction(x / size) - 0.5f) * 2 + MathF.Abs(Fraction(y / size) - 0.5f) * 2;
        var isInNextLozenge = distance > 1;
        if (isInNextLozenge) distance = 2 - distance;

        // A line along the edge, another halfway to the middle, and a spot in the middle.
        if (distance is > 0.88f or > 0.48f and < 0.64f) return outlineBrightness;
        return distance < 0.18f ? middleBrightness : darkGroundBrightness;
    }

    private static float Fraction(float value) => value - MathF.Floor(value);

    private static float Length(float x, float y) => MathF.Sqrt(x * x + y * y);
}
