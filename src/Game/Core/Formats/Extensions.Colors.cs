using System.Globalization;
using Rollendra.Engine.Maths;

namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>"0x" and two digits for each of red, green, blue and alpha.</summary>
    public static string colorToHex(this Color color) =>
        $"0x{(int)(color.r * 255):X2}{(int)(color.g * 255):X2}{(int)(color.b * 255):X2}{(int)(color.a * 255):X2}";

    /// <summary>Opaque without alpha digits; opaque black for a text of any other length.</summary>
    public static Color hexToColor(string? hex)
    {
        var digits = (hex ?? "").Replace("0x", "").Replace("#", "");
        if (digits.Length != 6 && digits.Length != 8) return Color.Black;

        return new Color(Channel(0), Channel(2), Channel(4), digits.Length == 8 ? Channel(6) : 1);

        float Channel(int at) => byte.Parse(digits.AsSpan(at, 2), NumberStyles.HexNumber, CultureInfo.InvariantCulture) / 255f;
    }
}
