using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>The cursors with an arrow at both ends, black with a white rim so that they are visible on any background.</summary>
internal static class ResizeCursor
{
    private const int Size = 32;
    private const int Samples = 4;
    private const float Rim = 1.5f;

    public static Texture2D Horizontal { get; } = Draw((x, y) => Inside(x, y));

    public static Texture2D Vertical { get; } = Draw((x, y) => Inside(y, x));

    /// <summary>How deep a point lies inside the arrow; negative outside. The point is relative to the middle of the picture.</summary>
    private static float Inside(float x, float y)
    {
        const float tip = 12, head = 6, shaft = 1.5f;
        (x, y) = (MathF.Abs(x), MathF.Abs(y));
        var inHead = MathF.Min((tip - x - y) * 0.7f, x - (tip - head));
        var inShaft = MathF.Min(tip - head - x + 1, shaft - y);
        return MathF.Max(inHead, inShaft);
    }

    private static Texture2D Draw(Func<float, float, float> inside)
    {
        var picture = new Texture2D(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++) picture.SetPixel(x, y, Pixel(x, y, inside));
        picture.Apply();
        return picture;
    }

    private static Color Pixel(int x, int y, Func<float, float, float> inside)
    {
        var covered = 0f;
        var white = 0f;
        for (var i = 0; i < Samples * Samples; i++)
        {
            var offsetX = (i % Samples + 0.5f) / Samples;
            var offsetY = (i / Samples + 0.5f) / Samples;
            var depth = inside(x + offsetX - Size / 2f, y + offsetY - Size / 2f);
            if (depth < -Rim) continue;
            covered++;
            if (depth < 0) white++;
        }

        var brightness = covered > 0 ? white / covered : 0;
        return new Color(brightness, brightness, brightness, covered / (Samples * Samples));
    }
}
