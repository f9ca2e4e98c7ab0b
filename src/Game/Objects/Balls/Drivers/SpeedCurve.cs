namespace Rollendra.Game.Objects;

/// <summary>A value that depends on speed: linear between the given points, and constant before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>
    /// The angular drag of a marble with a top speed of 12. Up to that speed the drag is high, so that the marble soon slows down; beyond,
    /// it is low, and the marble rolls almost freely.
    /// </summary>
    public static readonly SpeedCurve MarbleDrag = new((12, 4), (13, 0.5f));

    /// <summary>
    /// The angular drag in the realistic model, which has no other speed limit: from a speed of 12 on, the drag is stronger than the
    /// marble's torque. It is only slightly stronger, so that players who keep pushing stay fast for a while after speed strips and slopes.
    /// A slow marble rolls more freely.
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
