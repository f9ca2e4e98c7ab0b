namespace Rollendra.Game.Inspector;

/// <summary>A colour as hue, saturation and brightness, each from 0 to 1.</summary>
public readonly record struct Hsv(float Hue, float Saturation, float Brightness)
{
    public static Hsv Of(Color color)
    {
        var most = MathF.Max(color.r, MathF.Max(color.g, color.b));
        var spread = most - MathF.Min(color.r, MathF.Min(color.g, color.b));
        if (spread <= 0 || most <= 0) return new Hsv(0, 0, most);

        var sixths = most == color.r ? (color.g - color.b) / spread
            : most == color.g ? 2 + (color.b - color.r) / spread
            : 4 + (color.r - color.g) / spread;
        return new Hsv((sixths / 6 + 1) % 1, spread / most, most);
    }

    public Color ToColor(float alpha = 1) => new(Channel(5), Channel(3), Channel(1), alpha);

    private float Channel(int sixthsAhead)
    {
        var place = (sixthsAhead + Hue * 6) % 6;
        return Brightness * (1 - Saturation * Math.Clamp(MathF.Min(place, 4 - place), 0, 1));
    }
}
