using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tweens;

/// <summary>Changes one value from what it is at the start to an end value.</summary>
internal sealed class ValueTween<T>(Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> interpolate) : Tween
{
    private T start = default!;

    public override float Length { get; } = float.IsFinite(seconds) ? MathF.Max(seconds, 0) : 0;

    protected override void Begin() => start = get();

    protected override void Show(float secondsOfPass, bool calls) => set(interpolate(start, end, FractionAt(secondsOfPass)));

    private float FractionAt(float secondsOfPass)
    {
        if (Length > 0) return Curve.Evaluate(secondsOfPass / Length);
        return secondsOfPass < 0 ? 0 : 1;
    }
}
