namespace Rollendra.Engine.Physics.Solver;

/// <summary>The friction and bounce that two surfaces have on each other.</summary>
internal readonly record struct Grip(float Static, float Dynamic, float Bounce)
{
    public static Grip Between(Surface a, Surface b)
    {
        var friction = Stronger(a.FrictionMode, b.FrictionMode);
        return new Grip(
            Combine(a.StaticFriction, b.StaticFriction, friction),
            Combine(a.DynamicFriction, b.DynamicFriction, friction),
            Math.Clamp(Combine(a.Bounce, b.Bounce, Stronger(a.BounceMode, b.BounceMode)), 0, 1));
    }

    /// <summary>Where two surfaces ask for different modes, the later in this row wins: average, minimum, multiply, maximum.</summary>
    private static CombineMode Stronger(CombineMode a, CombineMode b) => Strength(a) >= Strength(b) ? a : b;

    private static int Strength(CombineMode mode) => mode switch
    {
        CombineMode.Average => 0,
        CombineMode.Minimum => 1,
        CombineMode.Multiply => 2,
        _ => 3,
    };

    private static float Combine(float a, float b, CombineMode mode) => mode switch
    {
        CombineMode.Minimum => Math.Min(a, b),
        CombineMode.Multiply => a * b,
        CombineMode.Maximum => Math.Max(a, b),
        _ => (a + b) / 2,
    };
}
