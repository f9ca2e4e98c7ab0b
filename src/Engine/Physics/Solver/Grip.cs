namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Friction and bounce between two surfaces. Dynamic friction is clamped to static friction. Otherwise, it could be stronger than needed to
/// stop a sliding body, and push it backwards.
/// </summary>
internal readonly record struct Grip(float Static, float Dynamic, float Bounce)
{
    public static Grip Between(Surface a, Surface b)
    {
        var frictionMode = Stronger(a.FrictionMode, b.FrictionMode);
        var staticFriction = Friction(a.StaticFriction, b.StaticFriction, frictionMode);
        var dynamicFriction = Friction(a.DynamicFriction, b.DynamicFriction, frictionMode);
        var bounce = Combine(a.Bounce, b.Bounce, Stronger(a.BounceMode, b.BounceMode));
        return new Grip(staticFriction, Math.Min(staticFriction, dynamicFriction), Math.Min(1, ZeroOrMore(bounce)));
    }

    /// <summary>Clamps friction to <see cref="Surface.FullGrip"/>. Infinite friction would act even without any pressure.</summary>
    private static float Friction(float a, float b, CombineMode mode) =>
        Combine(Math.Min(ZeroOrMore(a), Surface.FullGrip), Math.Min(ZeroOrMore(b), Surface.FullGrip), mode);

    /// <summary>Replaces negative values and NaN by 0. The fields of <see cref="Surface"/> are public and may contain anything.</summary>
    private static float ZeroOrMore(float value) => value > 0 ? value : 0;

    /// <summary>Returns the mode with the higher priority. From low to high: average, minimum, multiply, maximum.</summary>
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
