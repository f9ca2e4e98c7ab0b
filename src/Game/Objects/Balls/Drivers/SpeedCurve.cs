namespace Rollendra.Game.Objects;

/// <summary>Straight lines between a few points over the speed, level before the first and after the last.</summary>
public sealed class SpeedCurve(params (float Speed, float Value)[] points)
{
    /// <summary>The angular drag of a marble with a top speed of 12: it slows down soon up to there and rolls almost freely beyond.</summary>
    public static readonly SpeedCurve MarbleDrag = new((12, 4), (13, 0.5f));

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
