namespace Rollendra.Game.Core;

public static partial class VectorExtensions
{
    public static Vector3 Floor(this Vector3 vector) => vector.Each(MathF.Floor);

    /// <summary>Rounds each component away from zero.</summary>
    public static Vector3 ClampNegative(this Vector3 vector) => vector.Each(clampNegative);
    public static float clampNegative(this float value) => value >= 0 ? MathF.Ceiling(value) : MathF.Floor(value);

    /// <summary>Rounds each component towards zero.</summary>
    public static Vector3 FloorNegative(this Vector3 vector) => vector.Each(MathF.Truncate);
    public static float FloorNegative(this float value) => MathF.Truncate(value);

    /// <summary>Rounds each component to the nearest whole number. Halves are rounded to the even one.</summary>
    public static Vector3 Round(this Vector3 vector) => vector.Each(RoundToWhole);

    private static float RoundToWhole(float value)
    {
        var isHalf = MathF.Abs(value % 1) == 0.5f;
        if (isHalf) return MathF.Round(value);

        // Unlike MathF.Round, this turns 0.49999997 into 1: after adding 0.5, the nearest float is 1. Kept for compatibility.
        return MathF.Truncate(value + MathF.CopySign(0.5f, value));
    }

    public static Vector3 RoundTo(this Vector3 vector, float x, float y, float z) =>
        new(vector.x.RoundTo(x), vector.y.RoundTo(y), vector.z.RoundTo(z));

    public static Vector3 RoundTo(this Vector3 vector, Vector3 roundTo) => vector.RoundTo(roundTo.x, roundTo.y, roundTo.z);

    public static Vector3 Snap(this Vector3 vector, float roundTo, float precision = float.MaxValue, float offset = 0) => new(
        Snap(vector.x, roundTo, precision, offset),
        Snap(vector.y, roundTo, precision, offset),
        Snap(vector.z, roundTo, precision, offset));

    /// <summary>Snaps to a grid that is shifted by -offset, but only if the nearest grid line is closer than `precision`.</summary>
    public static float Snap(this float value, float roundTo, float precision = float.MaxValue, float offset = 0)
    {
        var count = (int)Math.Round((double)((value + offset) / roundTo));
        var snapped = MultiplyStep(roundTo, count) - offset;
        return MathF.Abs(snapped - value) < precision ? snapped : value;
    }

    /// <summary>
    /// Multiplies with decimal numbers, so that ten steps of 0.01 are exactly 0.1. Otherwise, levels would store long fractions such as
    /// 0.099999994.
    /// </summary>
    private static float MultiplyStep(float step, int count)
    {
        // Fast path for steps such as 0.001: dividing the count by 1000 gives the same result. The step may have at most 7 decimal places,
        // because converting a float to decimal rounds it to 7 digits. 1 / n has that few if 10 million is divisible by n.
        var stepsPerUnit = (int)MathF.Round(1 / step);
        var hasUpTo7Decimals = stepsPerUnit > 0 && 10_000_000 % stepsPerUnit == 0 && 1f / stepsPerUnit == step;
        if (hasUpTo7Decimals) return (float)((double)count / stepsPerUnit);

        // The product with a larger step could exceed the range of decimal numbers.
        const float maxDecimalStep = 1e18f;
        return MathF.Abs(step) < maxDecimalStep ? (float)((decimal)step * count) : step * count;
    }

    private static Vector3 Each(this Vector3 vector, Func<float, float> change) =>
        new(change(vector.x), change(vector.y), change(vector.z));
}
