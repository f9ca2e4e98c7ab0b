namespace Rollendra.Engine.Maths;

/// <summary>A random sequence that its seed fixes for every platform and version, so that a level plays the same everywhere.</summary>
public sealed class SeededRandom(int seed)
{
    private ulong state = (ulong)(uint)seed;

    /// <summary>From 0 up to but not including 1.</summary>
    public float NextFloat() => (NextBits() >> 40) / (float)(1 << 24);

    /// <summary>From 0 up to but not including the limit; 0 for a limit below 1.</summary>
    public int Next(int limit) => limit < 1 ? 0 : (int)((NextBits() >> 32) * (ulong)limit >> 32);

    public int Next(int from, int limit) => from + Next(limit - from);

    public float Range(float from, float to) => from + (to - from) * NextFloat();

    /// <summary>The generator "SplitMix64": tiny, well spread, and free of the base library's right to change its own.</summary>
    private ulong NextBits()
    {
        state += 0x9E3779B97F4A7C15;
        var bits = state;
        bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
        return bits ^ bits >> 31;
    }
}
