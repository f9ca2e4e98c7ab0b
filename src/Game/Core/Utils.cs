using System.Buffers.Binary;

namespace Rollendra.Game.Core;

/// <summary>Small helpers for all parts of the game.</summary>
public static partial class Utils
{
    /// <summary>Returns true with the given probability, from 0 to 1.</summary>
    public static bool Probability(float value, SeededRandom? rng = null) => RandomFraction(rng) <= value;

    /// <summary>True on average once in as many calls as there are sides.</summary>
    public static bool RollDice(float sides, SeededRandom? rng = null) => RandomFraction(rng) * sides < 1;

    /// <summary>A random number with this many hexadecimal digits, in lower case.</summary>
    public static string GetRandomHexNumber(int digits) => Random.Shared.GetHexString(digits, lowercase: true);

    public static string GetUniqueHexNumber(ICollection<string> takenNumbers, int digits)
    {
        string number;
        do number = GetRandomHexNumber(digits);
        while (takenNumbers.Contains(number));
        return number;
    }

    /// <summary>The lower four bytes in reverse order.</summary>
    public static uint SwapEndianness(ulong x) => BinaryPrimitives.ReverseEndianness((uint)x);

    /// <summary>Lists each value once, even if it has several names.</summary>
    public static IEnumerable<T> GetEnumValues<T>() where T : struct, Enum => Enum.GetValues<T>().Distinct();

    /// <summary>The position of t between a (0) and b (1). Isn't clamped, so it may be below 0 or above 1.</summary>
    public static float InverseLerp(float a, float b, float t) => (t - a) / (b - a);

    /// <summary>
    /// A response curve from -1 to 1 through 0: with an exponent above 1 small values become smaller and large ones larger.
    /// </summary>
    public static float Ease(float t, float exponent)
    {
        var rising = MathF.Pow(MathF.Abs(t), exponent);
        var falling = MathF.Pow(1 - MathF.Abs(t), exponent);
        return (t < 0 ? -rising : rising) / (rising + falling);
    }

    /// <summary>Decibels of a volume; silence is -144.</summary>
    public static float valueToDb(float value) => value == 0 ? -144 : 20 * MathF.Log10(value);

    private static double RandomFraction(SeededRandom? rng) => rng?.NextFloat() ?? Random.Shared.NextDouble();
}
