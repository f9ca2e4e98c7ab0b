namespace Rollendra.Engine.Maths;

/// <summary>
/// Random number generator whose sequence only depends on the seed, and not on the platform or .NET version. So a level plays the same
/// everywhere.
/// </summary>
public sealed class SeededRandom(int seed)
{
    private ulong state = (ulong)(uint)seed;

    /// <summary>Returns a number from 0 up to but not including 1.</summary>
    public float NextFloat()
    {
        // Number of bits that a float can represent exactly.
        const int bits = 24;
        return (NextBits() >> (64 - bits)) / (float)(1 << bits);
    }

    /// <summary>Returns a number from 0 up to but not including the limit, or 0 if the limit is below 1.</summary>
    public int Next(int limit)
    {
        if (limit < 1) return 0;

        // Multiply the limit by a random fraction of 32 bits.
        var fraction = NextBits() >> 32;
        return (int)(fraction * (ulong)limit >> 32);
    }

    public int Next(int from, int limit) => from + Next(limit - from);

    public float Range(float from, float to) => from + (to - from) * NextFloat();

    /// <summary>
    /// Returns 64 random bits (SplitMix64). System.Random isn't used, because its sequence may change with the .NET version.
    /// </summary>
    private ulong NextBits()
    {
        state += 0x9E3779B97F4A7C15;
        var bits = state;
        bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
        return bits ^ bits >> 31;
    }
}
