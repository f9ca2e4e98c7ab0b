using System.Buffers.Binary;

namespace Rollendra.Game.Core;

/// <summary>Static methods for random numbers, files, JSON, XML, colours, meshes and sounds.</summary>
public static partial class Utils
{
    /// <summary>Returns true with the given probability, from 0 to 1.</summary>
    public static bool Probability(float value, SeededRandom? rng = null) => RandomFraction(rng) <= value;

    /// <summary>Rolls a die and returns true for one of its sides.</summary>
    public static bool RollDice(float sides, SeededRandom? rng = null) => RandomFraction(rng) * sides < 1;

    /// <summary>Returns a random hexadecimal number in lower case.</summary>
    public static string GetRandomHexNumber(int digits) => Random.Shared.GetHexString(digits, lowercase: true);

    public static string GetUniqueHexNumber(ICollection<string> takenNumbers, int digits)
    {
        string number;
        do number = GetRandomHexNumber(digits);
        while (takenNumbers.Contains(number));
        return number;
    }

    /// <summary>Reverses the order of the lower four bytes, and ignores the others.</summary>
    public static uint SwapEndianness(ulong x) => BinaryPrimitives.ReverseEndianness((uint)x);

    /// <summary>Enumerates the values of an enum. Contains each value only once, even if it has several names.</summary>
    public static IEnumerable<T> GetEnumValues<T>() where T : struct, Enum => Enum.GetValues<T>().Distinct();

    /// <summary>Returns the position of t between a (0) and b (1). The result isn't clamped to this range.</summary>
    public static float InverseLerp(float a, float b, float t) => (t - a) / (b - a);

    /// <summary>
    /// Applies a response curve to a value from -1 to 1. With an exponent above 1, small values get smaller and large ones larger.
    /// </summary>
    public static float Ease(float t, float exponent)
    {
        var rising = MathF.Pow(MathF.Abs(t), exponent);
        var falling = MathF.Pow(1 - MathF.Abs(t), exponent);
        return (t < 0 ? -rising : rising) / (rising + falling);
    }

    /// <summary>Converts a volume from 0 to 1 to decibels. Returns -144 for silence.</summary>
    public static float valueToDb(float value) => value == 0 ? -144 : 20 * MathF.Log10(value);

    private static double RandomFraction(SeededRandom? rng) => rng?.NextFloat() ?? Random.Shared.NextDouble();
}
