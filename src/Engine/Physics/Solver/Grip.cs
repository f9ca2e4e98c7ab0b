namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// The friction and bounce between two surfaces. Dynamic friction is never above static friction, whatever the surfaces say; otherwise a
/// sliding thing would be pushed back faster than it came.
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

    /// <summary>
    /// Friction is limited to full grip. More holds no better, and infinite friction would hold even without any pressure.
    /// </summary>
    private static float Friction(float a, float b, CombineMode mode) =>
        Combine(Math.Min(ZeroOrMore(a), Surface.FullGrip), Math.Min(ZeroOrMore(b), Surface.FullGrip), mode);

    /// <summary>Turns negative values into 0, and NaN as well, because any code may write to the fields of a surface.</summary>
    private static float ZeroOrMore(float value) => value > 0 ? value : 0;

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
