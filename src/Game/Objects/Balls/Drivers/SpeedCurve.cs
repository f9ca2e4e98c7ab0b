namespace Rollendra.Game.Objects;

/// <summary>A value that depends on speed: linear between the given points, and constant before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>
    /// Angular drag of a marble. Up to 12, its top speed when steered, high drag lets it stop quickly. Speed strips and slopes can make it
    /// faster, and low drag preserves that extra speed.
    /// </summary>
    public static readonly SpeedCurve MarbleDrag = new((12, 4), (13, 0.5f));

    /// <summary>
    /// Angular drag for realistic handling, which has no other speed limit. From a speed of 12 on, drag slightly exceeds the marble's
    /// torque: as long as players keep steering, speed gained on speed strips and slopes fades slowly. Slow marbles roll more freely.
    /// </summary>
    public static readonly SpeedCurve TorqueDrag = new((6, 2.8f), (12, 4.47f), (14, 4.25f), (18, 3.5f), (25, 2.65f), (40, 1.8f));

    public float Evaluate(float speed)
    {
        if (speed <= points[0].Speed) return points[0].Value;

        for (var i = 1; i < points.Length; i++)
        {
            var (from, to) = (points[i - 1], points[i]);
            if (speed < to.Speed) return from.Value + (to.Value - from.Value) * (speed - from.Speed) / (to.Speed - from.Speed);
        }

        return points[^1].Value;
    }
}
