namespace Rollendra.Game.Objects;

/// <summary>Straight lines between a few points over the speed, level before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>For a top speed of 12: quick to brake up to there, almost free beyond.</summary>
    public static readonly SpeedCurve Arcade = new((12, 4), (13, 0.5f));

    /// <summary>Balances the spin that the player gives at a speed of 12; beyond, it falls.</summary>
    public static readonly SpeedCurve Realistic = new((0, 3.5f), (8.4f, 3.5f), (12, 5.5f), (14, 4.8f), (19, 3.7f), (25, 2.6f), (40, 1.7f));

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
