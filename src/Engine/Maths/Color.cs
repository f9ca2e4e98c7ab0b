/*
 * Holds a colour as four floats and calculates with it channel by channel, alpha included. Only
 * `Lerp` limits its input, and the operators don't clamp their results, so sums can exceed 1 and
 * differences can be negative.
 */
namespace Rollendra.Engine.Maths;

/// <summary>An RGBA colour. Channels are normally between 0 and 1.</summary>
public struct Color(float r, float g, float b, float a = 1) : IEquatable<Color>
{
    public float r = r;
    public float g = g;
    public float b = b;
    public float a = a;

    public static Color White => new(1, 1, 1);
    public static Color Black => new(0, 0, 0);
    /// <summary>
    /// All channels are 0, so this is black with no opacity.
    /// </summary>
    public static Color Clear => default;
    public static Color Magenta => new(1, 0, 1);

    /// <summary>Converts 0xRRGGBB to an opaque colour.</summary>
    public static Color Rgb(uint hex) => new((hex >> 16 & 255) / 255f, (hex >> 8 & 255) / 255f, (hex & 255) / 255f);

    public readonly Color WithAlpha(float alpha) => new(r, g, b, alpha);

    public static Color Lerp(Color a, Color b, float t)
    {
        // Fractions outside 0 to 1 return one of the two ends instead of extrapolating.
        t = Math.Clamp(t, 0, 1);
        return new Color(a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t);
    }

    public static Color operator +(Color a, Color b) => new(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a);
    public static Color operator -(Color a, Color b) => new(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    public static Color operator *(Color a, Color b) => new(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a);
    /// <summary>
    /// Scales alpha as well: half of an opaque colour has alpha 0.5.
    /// </summary>
    public static Color operator *(Color a, float b) => new(a.r * b, a.g * b, a.b * b, a.a * b);
    public static bool operator ==(Color a, Color b)
    {
        var d = a - b;
        // Tolerates rounding errors: the colours are equal if their distance is below 0.00001, the
        // root of 1e-10.
        return d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a < 1e-10f;
    }

    public static bool operator !=(Color a, Color b) => !(a == b);

    /// <summary>
    /// Exact, unlike `==`, because equal colours must have equal hash codes. Reds of 0 and 0.000001
    /// are the same for `==`, but not here.
    /// </summary>
    public readonly bool Equals(Color other) => r.Equals(other.r) && g.Equals(other.g) && b.Equals(other.b) && a.Equals(other.a);
    public override readonly bool Equals(object? obj) => obj is Color other && Equals(other);
    public override readonly int GetHashCode() => HashCode.Combine(r, g, b, a);
    public override readonly string ToString() => FormattableString.Invariant($"({r}, {g}, {b}, {a})");
}
