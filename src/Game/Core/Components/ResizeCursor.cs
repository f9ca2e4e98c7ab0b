using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>The cursors with an arrow at both ends, black with a white rim so that they are visible on any background.</summary>
internal static class ResizeCursor
{
    private const int Size = 32;

    /// <summary>Each pixel is sampled this often in both directions, so that the edges are smooth.</summary>
    private const int Samples = 4;

    /// <summary>The width of the white rim in pixels.</summary>
    private const float Rim = 1.5f;

    public static Texture2D Horizontal { get; } = Draw((x, y) => DepthInArrow(x, y));

    public static Texture2D Vertical { get; } = Draw((x, y) => DepthInArrow(y, x));

    /// <summary>How deep a point lies inside the arrow; negative outside. The point is relative to the middle of the picture.</summary>
    private static float DepthInArrow(float x, float y)
    {
        const float halfLength = 12, headLength = 6, halfThickness = 1.5f;

        // The sides of the head run diagonally, so they are nearer to a point than they seem along an axis.
        const float diagonal = 0.7f;

        // Lets the shaft reach into the head, so that there is no gap.
        const float overlap = 1;

        // All four quarters of the arrow are alike.
        (x, y) = (MathF.Abs(x), MathF.Abs(y));
        var depthInHead = MathF.Min((halfLength - x - y) * diagonal, x - (halfLength - headLength));
        var depthInShaft = MathF.Min(halfLength - headLength - x + overlap, halfThickness - y);
        return MathF.Max(depthInHead, depthInShaft);
    }

    private static Texture2D Draw(Func<float, float, float> depthAt)
    {
        var picture = new Texture2D(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++) picture.SetPixel(x, y, Pixel(x, y, depthAt));
        picture.Apply();
        return picture;
    }

    /// <summary>The colour of a pixel: white for the rim, black for the arrow, and translucent at the edges.</summary>
    private static Color Pixel(int x, int y, Func<float, float, float> depthAt)
    {
        var covered = 0f;
        var inRim = 0f;
        for (var i = 0; i < Samples * Samples; i++)
        {
            var offsetX = (i % Samples + 0.5f) / Samples;
            var offsetY = (i / Samples + 0.5f) / Samples;
            var depth = depthAt(x + offsetX - Size / 2f, y + offsetY - Size / 2f);
            if (depth < -Rim) continue;
            covered++;
            if (depth < 0) inRim++;
        }

        var brightness = covered > 0 ? inRim / covered : 0;
        return new Color(brightness, brightness, brightness, covered / (Samples * Samples));
    }
}
