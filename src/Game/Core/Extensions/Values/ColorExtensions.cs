namespace Rollendra.Game.Core;

/// <summary>Interpolates colours.</summary>
public static class ColorExtensions
{
    public static Color Lerp(this Color colorA, Color colorB, float t) => Color.Lerp(colorA, colorB, t);
}
