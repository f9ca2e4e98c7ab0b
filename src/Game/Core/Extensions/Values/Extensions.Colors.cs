using System.Globalization;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Small conversions of texts, numbers, colours and references.</summary>
public static partial class Extensions
{
    /// <summary>"0x" and two digits for each of red, green, blue and alpha.</summary>
    public static string colorToHex(this Color color) =>
        $"0x{(int)(color.r * 255):X2}{(int)(color.g * 255):X2}{(int)(color.b * 255):X2}{(int)(color.a * 255):X2}";

    /// <summary>Without alpha digits the colour is opaque. A text that doesn't have 6 or 8 digits gives opaque black.</summary>
    public static Color hexToColor(string? hex)
    {
        var digits = (hex ?? "").Replace("0x", "").Replace("#", "");
        if (digits.Length != 6 && digits.Length != 8) return Color.Black;

        return new Color(ChannelAt(0), ChannelAt(2), ChannelAt(4), digits.Length == 8 ? ChannelAt(6) : 1);

        float ChannelAt(int start) => byte.Parse(digits.AsSpan(start, 2), NumberStyles.HexNumber, CultureInfo.InvariantCulture) / 255f;
    }

    public static Color SetAlpha(this Color color, float value) => color.WithAlpha(value);
    public static void SetAlpha(this Material material, float value) => material.Color = material.Color.WithAlpha(value);

    /// <summary>From 0xRRGGBB.</summary>
    public static Color ToColor(this int rgb) => ((uint)rgb << 8 | 255).ToColor();

    /// <summary>From 0xRRGGBBAA.</summary>
    public static Color ToColor(this uint rgba) => Color.Rgb(rgba >> 8).WithAlpha((rgba & 255) / 255f);

    /// <summary>As 0xAABBGGRR, the reverse of the order in which ToColor reads.</summary>
    public static uint ToUint(this Color color)
    {
        return Byte(color.r) | Byte(color.g) << 8 | Byte(color.b) << 16 | Byte(color.a) << 24;

        static uint Byte(float channel) => (byte)(int)(channel * 255);
    }

    /// <summary>As 0xBBGGRR.</summary>
    public static int ToInt(this Color color) => (int)(color.ToUint() & 0xFFFFFF);

    /// <summary>In degrees; 0 for grey.</summary>
    public static int getHue(this Color color)
    {
        var levels = (new Vector3(color.r, color.g, color.b) * 256).FloorNegative();
        var (r, g, b) = levels;
        var max = levels.Max();
        var span = max - levels.Min();
        if (span == 0) return 0;

        // The colour wheel in sixths: red is at 0, green at 2 and blue at 4.
        float sixths;
        if (max == r) sixths = (g - b) / span;
        else if (max == g) sixths = 2 + (b - r) / span;
        else sixths = 4 + (r - g) / span;

        var hue = 60 * sixths;
        if (hue < 0) hue += 360;
        return (int)MathF.Round(hue);
    }

    /// <summary>Shifts the hue by H degrees and scales saturation and brightness. The result is opaque.</summary>
    public static Color TransformHSV(this Color color, float H, float S, float V)
    {
        double angle = H * MathF.PI / 180;
        double v = V;
        var u = v * S * Math.Cos(angle);
        var w = v * S * Math.Sin(angle);

        // One matrix does all three changes. Red adds 0.299 to a colour's brightness, green 0.587 and blue 0.114; V scales this brightness.
        // The terms with u and w scale and rotate the difference between the colour and a grey of the same brightness.
        return new Color(
            Mix(0.299 * v + 0.701 * u + 0.168 * w, 0.587 * v - 0.587 * u + 0.330 * w, 0.114 * v - 0.114 * u - 0.497 * w),
            Mix(0.299 * v - 0.299 * u - 0.328 * w, 0.587 * v + 0.413 * u + 0.035 * w, 0.114 * v - 0.114 * u + 0.292 * w),
            Mix(0.299 * v - 0.300 * u + 1.25 * w, 0.587 * v - 0.588 * u - 1.05 * w, 0.114 * v + 0.886 * u - 0.203 * w));

        float Mix(double ofRed, double ofGreen, double ofBlue) => (float)(ofRed * color.r + ofGreen * color.g + ofBlue * color.b);
    }
}
