using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tweens;

/// <summary>Changes one value from what it is at the start to an end value.</summary>
internal sealed class ValueTween<T>(Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> between) : Tween
{
    private T start = default!;

    public override float Length { get; } = float.IsFinite(seconds) ? MathF.Max(seconds, 0) : 0;

    protected override void Begin() => start = get();

    protected override void Show(float secondsOfPass, bool calls)
    {
        var part = Length > 0 ? Curve.Evaluate(secondsOfPass / Length) : secondsOfPass < 0 ? 0 : 1;
        set(between(start, end, part));
    }
}
