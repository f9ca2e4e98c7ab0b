using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Draws the double arrow cursors. They are black with a white outline, to be visible on any background.</summary>
internal static class ResizeCursor
{
    private const int Size = 32;

    /// <summary>Antialiasing samples per pixel in each direction.</summary>
    private const int Samples = 4;

    /// <summary>Width of the white outline in pixels.</summary>
    private const float OutlineWidth = 1.5f;

    public static Texture2D Horizontal { get; } = Draw((x, y) => DistanceInside(x, y));

    public static Texture2D Vertical { get; } = Draw((x, y) => DistanceInside(y, x));

    /// <summary>
    /// Distance from a point to the edge of the horizontal arrow, positive inside and negative outside. The origin is the centre of the
    /// arrow.
    /// </summary>
    private static float DistanceInside(float x, float y)
    {
        const float tip = 12, headStart = 6, halfShaftWidth = 1.5f;

        // The arrow is symmetrical, so only the quarter with positive coordinates is needed.
        (x, y) = (MathF.Abs(x), MathF.Abs(y));

        // The head is a triangle whose sides run at 45 degrees, along the line x + y = tip.
        const float sine45 = 0.7f;
        var insideHead = MathF.Min((tip - x - y) * sine45, x - headStart);

        // The shaft reaches 1 pixel into the head, so that there's no outline between them.
        var insideShaft = MathF.Min(headStart - x + 1, halfShaftWidth - y);
        return MathF.Max(insideHead, insideShaft);
    }

    private static Texture2D Draw(Func<float, float, float> distanceInside)
    {
        var texture = new Texture2D(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++) texture.SetPixel(x, y, GetPixel(x, y, distanceInside));
        texture.Apply();
        return texture;
    }

    /// <summary>Colour of a pixel: black inside the arrow, white in the outline, and transparent outside.</summary>
    private static Color GetPixel(int x, int y, Func<float, float, float> distanceInside)
    {
        var covered = 0f;
        var inOutline = 0f;
        for (var i = 0; i < Samples * Samples; i++)
        {
            var offsetX = (i % Samples + 0.5f) / Samples;
            var offsetY = (i / Samples + 0.5f) / Samples;
            var distance = distanceInside(x + offsetX - Size / 2f, y + offsetY - Size / 2f);
            if (distance < -OutlineWidth) continue;
            covered++;
            if (distance < 0) inOutline++;
        }

        var brightness = covered > 0 ? inOutline / covered : 0;
        return new Color(brightness, brightness, brightness, covered / (Samples * Samples));
    }
}
