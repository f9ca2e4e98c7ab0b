namespace Rollendra.Engine.Maths;

/// <summary>Easing functions. Don't rename or reorder them: levels contain their names and numbers.</summary>
public enum Ease
{
    Unset, Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack,
    InBounce, OutBounce, InOutBounce,
    Flash, InFlash, OutFlash, InOutFlash,
    INTERNAL_Zero, INTERNAL_Custom,
}

/// <summary>Evaluates easing functions.</summary>
public static class Eases
{
    /// <summary>Standard value for the "back" functions. They overshoot the end by 10 % with it.</summary>
    private const float Overshoot = 1.70158f;

    /// <summary>
    /// Factor for <see cref="Ease.InOutBack"/>. It joins two curves of half the height, and would otherwise overshoot by less than 10 %.
    /// </summary>
    private const float InOutOvershoot = 1.525f;

    /// <summary>Period of the elastic functions.</summary>
    private const float Swing = 0.3f;

    /// <summary>
    /// Returns how much of the change is done after a fraction of the time. Some functions leave the range from 0 to 1 on the way.
    /// </summary>
    public static float Evaluate(this Ease ease, float t) => ease.EvaluateUnclamped(Math.Clamp(t, 0, 1), Overshoot);

    /// <summary>Like <see cref="Evaluate"/>, but without clamping the time to the range from 0 to 1.</summary>
    /// <param name="overshoot">How far the "back" eases swing over their ends; 0 for not at all.</param>
    public static float EvaluateUnclamped(this Ease ease, float t, float overshoot)
    {
        return ease switch
        {
            Ease.Unset => OutQuad(t),
            Ease.InSine => 1 - MathF.Cos(t * MathF.PI / 2),
            Ease.OutSine => MathF.Sin(t * MathF.PI / 2),
            Ease.InOutSine => (1 - MathF.Cos(t * MathF.PI)) / 2,
            Ease.InQuad => t * t,
            Ease.OutQuad => OutQuad(t),
            Ease.InOutQuad => InOutPower(t, 2),
            Ease.InCubic => t * t * t,
            Ease.OutCubic => 1 - MathF.Pow(1 - t, 3),
            Ease.InOutCubic => InOutPower(t, 3),
            Ease.InQuart => MathF.Pow(t, 4),
            Ease.OutQuart => 1 - MathF.Pow(1 - t, 4),
            Ease.InOutQuart => InOutPower(t, 4),
            Ease.InQuint => MathF.Pow(t, 5),
            Ease.OutQuint => 1 - MathF.Pow(1 - t, 5),
            Ease.InOutQuint => InOutPower(t, 5),
            Ease.InExpo => InExpo(t),
            Ease.OutExpo => 1 - InExpo(1 - t),
            Ease.InOutExpo => t < 0.5f ? InExpo(2 * t) / 2 : 1 - InExpo(2 - 2 * t) / 2,
            Ease.InCirc => InCirc(t),
            Ease.OutCirc => 1 - InCirc(1 - t),
            Ease.InOutCirc => t < 0.5f ? InCirc(2 * t) / 2 : 1 - InCirc(2 - 2 * t) / 2,
            Ease.InElastic => 1 - OutElastic(1 - t),
            Ease.OutElastic => OutElastic(t),
            Ease.InOutElastic => t < 0.5f ? (1 - OutElastic(1 - 2 * t)) / 2 : 0.5f + OutElastic(2 * t - 1) / 2,
            Ease.InBack => InBack(t, overshoot),
            Ease.OutBack => 1 - InBack(1 - t, overshoot),
            Ease.InOutBack => t < 0.5f
                ? InBack(2 * t, overshoot * InOutOvershoot) / 2
                : 1 - InBack(2 - 2 * t, overshoot * InOutOvershoot) / 2,
            Ease.InBounce => 1 - OutBounce(1 - t),
            Ease.OutBounce => OutBounce(t),
            Ease.InOutBounce => t < 0.5f ? (1 - OutBounce(1 - 2 * t)) / 2 : 0.5f + OutBounce(2 * t - 1) / 2,
            _ => t,
        };
    }

    private static float OutQuad(float t) => t * (2 - t);

    private static float InOutPower(float t, float power) =>
        t < 0.5f ? MathF.Pow(2 * t, power) / 2 : 1 - MathF.Pow(2 - 2 * t, power) / 2;

    private static float InExpo(float t) => t == 0 ? 0 : MathF.Pow(2, 10 * (t - 1));

    private static float InCirc(float t) => 1 - MathF.Sqrt(MathF.Max(0, 1 - t * t));

    private static float InBack(float t, float overshoot) => t * t * ((overshoot + 1) * t - overshoot);

    private static float OutElastic(float t) =>
        t is 0 or 1 ? t : MathF.Pow(2, -10 * t) * MathF.Sin((t - Swing / 4) * 2 * MathF.PI / Swing) + 1;

    /// <summary>
    /// Four parabolas, like the path of a ball that bounces off the value 1. Each line subtracts the time at which its parabola is lowest.
    /// The factor 7.5625 is 2.75².
    /// </summary>
    private static float OutBounce(float t) => t switch
    {
        < 1 / 2.75f => 7.5625f * t * t,
        < 2 / 2.75f => 7.5625f * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f,
        < 2.5f / 2.75f => 7.5625f * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f,
        _ => 7.5625f * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f,
    };
}
