namespace Rollendra.Game.Inspector;

/// <summary>A colour as hue, saturation and brightness, each from 0 to 1.</summary>
public readonly record struct Hsv(float Hue, float Saturation, float Brightness)
{
    public static Hsv Of(Color color)
    {
        var max = MathF.Max(color.r, MathF.Max(color.g, color.b));
        var range = max - MathF.Min(color.r, MathF.Min(color.g, color.b));
        if (range <= 0 || max <= 0) return new Hsv(0, 0, max);

        // Red is at 0, green at 2 and blue at 4 sixths.
        var hueInSixths = max == color.r ? (color.g - color.b) / range
            : max == color.g ? 2 + (color.b - color.r) / range
            : 4 + (color.r - color.g) / range;
        return new Hsv((hueInSixths / 6 + 1) % 1, range / max, max);
    }

    public Color ToColor(float alpha = 1) => new(Channel(5), Channel(3), Channel(1), alpha);

    /// <summary>
    /// Round the hue circle, each channel goes down for one sixth, stays low for two, goes up for one and stays high for two. The channels
    /// only differ in where they begin.
    /// </summary>
    private float Channel(int sixthsAhead)
    {
        var sixths = (sixthsAhead + Hue * 6) % 6;
        var lowness = Math.Clamp(MathF.Min(sixths, 4 - sixths), 0, 1);
        return Brightness * (1 - Saturation * lowness);
    }
}
