namespace Rollendra.Game.Core;

/// <summary>Rounds to steps of any size.</summary>
public static class FloatExtensions
{
    /// <summary>The nearest multiple of the step. A value halfway between two goes to the even multiple.</summary>
    public static float RoundTo(this float value, float roundTo) => (float)((double)roundTo * (int)MathF.Round(value / roundTo));
}
