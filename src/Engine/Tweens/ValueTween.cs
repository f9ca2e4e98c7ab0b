using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tweens;

/// <summary>Changes a value to an end value, from the value that it has when the tween starts.</summary>
internal sealed class ValueTween<T>(Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> interpolate) : Tween
{
    private T start = default!;

    public override float Length { get; } = float.IsFinite(seconds) ? MathF.Max(seconds, 0) : 0;

    protected override void Begin() => start = get();

    protected override void Show(float secondsInLoop, bool withCallbacks) => set(interpolate(start, end, FractionAt(secondsInLoop)));

    private float FractionAt(float secondsInLoop)
    {
        if (Length > 0) return Curve.Evaluate(secondsInLoop / Length);
        return secondsInLoop < 0 ? 0 : 1;
    }
}
