namespace Rollendra.Game.Objects;

/// <summary>Straight lines between a few points over the speed, level before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>
    /// The angular drag of a marble with a top speed of 12: it slows down soon up to there and rolls almost freely beyond.
    /// </summary>
    public static readonly SpeedCurve MarbleDrag = new((12, 4), (13, 0.5f));

    /// <summary>
    /// For the realistic model, whose only limit it is: drag times speed outweighs the marble's torque from 12 on. Beyond, it does so by
    /// a little only, so that who keeps pushing keeps the speed of arrows and slopes for a while. A slow marble rolls more freely.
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
