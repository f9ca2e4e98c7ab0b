using Rollendra.Engine.Maths;

namespace Rollendra.Game.Tests.Play;

/// <summary>A way through points with its corners rounded, measured by the distance from its start.</summary>
public sealed class Route
{
    private const float Step = 0.25f;

    /// <summary>How many samples on each side of a point show how tight the bend is.</summary>
    private const int Reach = 6;

    /// <summary>Balls cut the corner of tighter bends.</summary>
    private const float MinRadius = 0.6f;

    private const float StraightRadius = 10_000;

    private readonly List<Vector2> samples = [];

    public Route(IEnumerable<Vector2> points)
    {
        var corners = Round(Round([.. points])); // Twice for softer bends.
        samples.Add(corners[0]);

        // What is left of a line counts for the next one, so that all samples are equally far apart.
        var distanceToNext = Step;
        for (var i = 1; i < corners.Count; i++)
        {
            var (from, to) = (corners[i - 1], corners[i]);
            var length = (to - from).Length;
            for (; distanceToNext <= length; distanceToNext += Step) samples.Add(Vector2.Lerp(from, to, distanceToNext / length));
            distanceToNext -= length;
        }
    }

    public float Length => (samples.Count - 1) * Step;

    public Vector2 this[float distance] => samples[IndexOf(distance)];

    public int IndexOf(float distance) => Math.Clamp((int)MathF.Round(distance / Step), 0, samples.Count - 1);

    /// <summary>The distance from the start to the point nearest to a position, searched only between two distances.</summary>
    public float Nearest(Vector2 position, float from, float to)
    {
        var best = IndexOf(from);
        for (var i = best; i <= IndexOf(to); i++)
            if ((samples[i] - position).LengthSquared < (samples[best] - position).LengthSquared) best = i;
        return best * Step;
    }

    /// <summary>The highest speed at each sample with which a ball can hold the bend there and still brake for those ahead.</summary>
    /// <param name="sight">How far ahead a bend is seen.</param>
    public float[] SafeSpeeds(float grip, float sight = float.PositiveInfinity)
    {
        var limits = new float[samples.Count];
        for (var i = 0; i < limits.Length; i++)
        {
            // Calculates with squared speeds, because braking reduces them in proportion to the distance.
            var square = grip * RadiusAt(i);
            for (var other = i + 1; other < limits.Length; other++)
            {
                var distance = (other - i) * Step;
                var canStopBefore = 2 * grip * distance >= square;
                if (distance > sight || canStopBefore) break;
                square = MathF.Min(square, grip * (RadiusAt(other) + 2 * distance));
            }

            limits[i] = MathF.Sqrt(square);
        }

        return limits;
    }

    /// <summary>The radius of the circle through the point and its neighbours.</summary>
    private float RadiusAt(int index)
    {
        var a = samples[Math.Max(0, index - Reach)];
        var b = samples[index];
        var c = samples[Math.Min(samples.Count - 1, index + Reach)];
        var (ab, ac) = (b - a, c - a);
        var doubleArea = MathF.Abs(ab.x * ac.y - ab.y * ac.x);
        if (doubleArea < 1e-4f) return StraightRadius;
        return MathF.Max(ab.Length * ac.Length * (c - b).Length / (2 * doubleArea), MinRadius);
    }

    /// <summary>Cuts off each corner at a quarter of the lines that meet there.</summary>
    private static List<Vector2> Round(List<Vector2> points)
    {
        var round = new List<Vector2> { points[0] };
        for (var i = 1; i < points.Count; i++)
        {
            round.Add(Vector2.Lerp(points[i - 1], points[i], 0.25f));
            round.Add(Vector2.Lerp(points[i - 1], points[i], 0.75f));
        }

        round.Add(points[^1]);
        return round;
    }
}
