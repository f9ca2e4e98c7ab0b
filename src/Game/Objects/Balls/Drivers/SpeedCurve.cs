namespace Rollendra.Game.Objects;

/// <summary>A value that depends on speed: linear between the given points, and constant before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>
    /// Angular drag of a marble. It is high up to the top speed of 12, so that marbles stop quickly. It is low above that, so that marbles
    /// keep the extra speed that they gain on speed strips and slopes.
    /// </summary>
    public static readonly SpeedCurve MarbleDrag = new((12, 4), (13, 0.5f));

    /// <summary>
    /// Angular drag for realistic handling, where it is the only speed limit. Above a speed of about 12, it slightly outweighs the torque
    /// of the driver, so that extra speed from speed strips and slopes fades slowly while players steer. Slow marbles roll more freely.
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
