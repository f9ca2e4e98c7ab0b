namespace Rollendra.Game.Core;

/// <summary>Rounds numbers to a step size.</summary>
public static class FloatExtensions
{
    /// <summary>Rounds to the nearest multiple of `roundTo`. If two are equally near, to the even multiple.</summary>
    public static float RoundTo(this float value, float roundTo) => (float)((double)roundTo * (int)MathF.Round(value / roundTo));
}
