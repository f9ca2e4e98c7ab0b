namespace Rollendra.Game.Core;

public static partial class VectorExtensions
{
    public static Vector3 Floor(this Vector3 vector) => vector.Each(MathF.Floor);

    /// <summary>Rounds to whole numbers, away from zero.</summary>
    public static Vector3 ClampNegative(this Vector3 vector) => vector.Each(clampNegative);
    public static float clampNegative(this float value) => value >= 0 ? MathF.Ceiling(value) : MathF.Floor(value);

    /// <summary>Rounds to whole numbers, towards zero.</summary>
    public static Vector3 FloorNegative(this Vector3 vector) => vector.Each(MathF.Truncate);
    public static float FloorNegative(this float value) => MathF.Truncate(value);

    /// <summary>Rounds to the nearest whole numbers; halves go to the even one.</summary>
    public static Vector3 Round(this Vector3 vector) => vector.Each(RoundToWhole);

    private static float RoundToWhole(float value)
    {
        var isHalf = MathF.Abs(value % 1) == 0.5f;
        if (isHalf) return MathF.Round(value);

        // Unlike MathF.Round, this gives 1 for 0.49999997, because the sum is already rounded to 1.
        return MathF.Truncate(value + MathF.CopySign(0.5f, value));
    }

    public static Vector3 RoundTo(this Vector3 vector, float x, float y, float z) =>
        new(vector.x.RoundTo(x), vector.y.RoundTo(y), vector.z.RoundTo(z));

    public static Vector3 RoundTo(this Vector3 vector, Vector3 roundTo) => vector.RoundTo(roundTo.x, roundTo.y, roundTo.z);

    public static Vector3 Snap(this Vector3 vector, float roundTo, float precision = float.MaxValue, float offset = 0) => new(
        Snap(vector.x, roundTo, precision, offset),
        Snap(vector.y, roundTo, precision, offset),
        Snap(vector.z, roundTo, precision, offset));

    /// <summary>Snaps to the nearest line of a grid shifted by -offset, but only if the line is closer than the precision.</summary>
    public static float Snap(this float value, float roundTo, float precision = float.MaxValue, float offset = 0)
    {
        var count = (int)Math.Round((double)((value + offset) / roundTo));
        var snapped = MultiplyStep(roundTo, count) - offset;
        return MathF.Abs(snapped - value) < precision ? snapped : value;
    }

    /// <summary>Uses decimal numbers, so that ten steps of 0.01 are exactly 0.1 and stored levels don't fill with long fractions.</summary>
    private static float MultiplyStep(float step, int count)
    {
        // For steps such as 0.001 a division gives the same result as decimal numbers. It's much faster, and whole meshes are snapped.
        // A float is converted to a decimal number with 7 digits, so the step has to be a fraction that needs no more.
        const int sevenDigits = 10_000_000;
        var stepsPerUnit = (int)MathF.Round(1 / step);
        var isShortFraction = stepsPerUnit > 0 && sevenDigits % stepsPerUnit == 0 && 1f / stepsPerUnit == step;
        if (isShortFraction) return (float)((double)count / stepsPerUnit);

        // Any larger step, multiplied by the count, could exceed the range of decimal numbers.
        const float largestForDecimal = 1e18f;
        return MathF.Abs(step) < largestForDecimal ? (float)(double)((decimal)step * count) : step * count;
    }

    private static Vector3 Each(this Vector3 vector, Func<float, float> change) =>
        new(change(vector.x), change(vector.y), change(vector.z));
}
