using System.Globalization;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Converts between strings, numbers, bytes and colours.</summary>
public static partial class Extensions
{
    /// <summary>Formats the colour as 0xRRGGBBAA.</summary>
    public static string colorToHex(this Color color) =>
        $"0x{(int)(color.r * 255):X2}{(int)(color.g * 255):X2}{(int)(color.b * 255):X2}{(int)(color.a * 255):X2}";

    /// <summary>Parses RRGGBB or RRGGBBAA, optionally after "0x" or "#". Returns black if the number of digits is wrong.</summary>
    public static Color hexToColor(string? hex)
    {
        var digits = (hex ?? "").Replace("0x", "").Replace("#", "");
        if (digits.Length != 6 && digits.Length != 8) return Color.Black;

        return new Color(ChannelAt(0), ChannelAt(2), ChannelAt(4), digits.Length == 8 ? ChannelAt(6) : 1);

        float ChannelAt(int start) => byte.Parse(digits.AsSpan(start, 2), NumberStyles.HexNumber, CultureInfo.InvariantCulture) / 255f;
    }

    public static Color SetAlpha(this Color color, float value) => color.WithAlpha(value);
    public static void SetAlpha(this Material material, float value) => material.Color = material.Color.WithAlpha(value);

    /// <summary>Converts a number in the format 0xRRGGBB.</summary>
    public static Color ToColor(this int rgb) => ((uint)rgb << 8 | 255).ToColor();

    /// <summary>Converts a number in the format 0xRRGGBBAA.</summary>
    public static Color ToColor(this uint rgba) => Color.Rgb(rgba >> 8).WithAlpha((rgba & 255) / 255f);

    /// <summary>Returns the colour as 0xAABBGGRR. ToColor expects the opposite order.</summary>
    public static uint ToUint(this Color color)
    {
        return Byte(color.r) | Byte(color.g) << 8 | Byte(color.b) << 16 | Byte(color.a) << 24;

        static uint Byte(float channel) => (byte)(int)(channel * 255);
    }

    /// <summary>Returns the colour as 0xBBGGRR.</summary>
    public static int ToInt(this Color color) => (int)(color.ToUint() & 0xFFFFFF);

    /// <summary>Returns the hue in degrees, or 0 for grey.</summary>
    public static int getHue(this Color color)
    {
        // Truncate the channels to whole levels, so that tiny differences between them don't produce a hue.
        var levels = (new Vector3(color.r, color.g, color.b) * 256).FloorNegative();
        var (r, g, b) = levels;
        var max = levels.Max();
        var span = max - levels.Min();
        if (span == 0) return 0;

        // Position on the colour wheel in sixths: 0 is red, 2 is green and 4 is blue.
        float sixths;
        if (max == r) sixths = (g - b) / span;
        else if (max == g) sixths = 2 + (b - r) / span;
        else sixths = 4 + (r - g) / span;

        var hue = 60 * sixths;
        if (hue < 0) hue += 360;
        return (int)MathF.Round(hue);
    }

    /// <summary>Shifts the hue by H degrees, and multiplies the saturation by S and the brightness by V. The result is opaque.</summary>
    public static Color TransformHSV(this Color color, float H, float S, float V)
    {
        double angle = H * MathF.PI / 180;
        double v = V;
        var cos = v * S * Math.Cos(angle);
        var sin = v * S * Math.Sin(angle);

        // In the YIQ colour space, Y is the brightness, and rotating (I, Q) shifts the hue. The factors below are the product of three
        // matrices: RGB to YIQ, the change itself, and YIQ to RGB.
        return new Color(
            Mix(0.299 * v + 0.701 * cos + 0.168 * sin, 0.587 * v - 0.587 * cos + 0.330 * sin, 0.114 * v - 0.114 * cos - 0.497 * sin),
            Mix(0.299 * v - 0.299 * cos - 0.328 * sin, 0.587 * v + 0.413 * cos + 0.035 * sin, 0.114 * v - 0.114 * cos + 0.292 * sin),
            Mix(0.299 * v - 0.300 * cos + 1.25 * sin, 0.587 * v - 0.588 * cos - 1.05 * sin, 0.114 * v + 0.886 * cos - 0.203 * sin));

        float Mix(double red, double green, double blue) => (float)(red * color.r + green * color.g + blue * color.b);
    }
}
