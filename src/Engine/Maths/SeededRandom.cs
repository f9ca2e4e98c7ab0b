namespace Rollendra.Engine.Maths;

/// <summary>
/// A random sequence that depends only on its seed, not on the platform or .NET version, so that a level plays the same everywhere.
/// </summary>
public sealed class SeededRandom(int seed)
{
    private ulong state = (ulong)(uint)seed;

    /// <summary>From 0 up to but not including 1.</summary>
    public float NextFloat()
    {
        // As many bits as a float can hold exactly.
        const int bits = 24;
        return (NextBits() >> (64 - bits)) / (float)(1 << bits);
    }

    /// <summary>From 0 up to but not including the limit; 0 for a limit below 1.</summary>
    public int Next(int limit)
    {
        if (limit < 1) return 0;

        // The upper 32 bits as a fraction of 2^32, times the limit.
        var fraction = NextBits() >> 32;
        return (int)(fraction * (ulong)limit >> 32);
    }

    public int Next(int from, int limit) => from + Next(limit - from);

    public float Range(float from, float to) => from + (to - from) * NextFloat();

    /// <summary>The algorithm "SplitMix64". System.Random isn't used, because its numbers may change with the .NET version.</summary>
    private ulong NextBits()
    {
        state += 0x9E3779B97F4A7C15;
        var bits = state;
        bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
        return bits ^ bits >> 31;
    }
}
