using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the objects that marbles darken, and the rectangle of the view in which that can be seen.</summary>
internal sealed class MarbleShade
{
    /// <summary>
    /// How far shadows reach from a marble's surface. The surface shader knows this distance and <see cref="DimReach"/> too, and lets the
    /// darkening fade out within them, so that it never ends in a visible edge.
    /// </summary>
    private const float ShadowReach = 5.5f;

    /// <summary>How far a marble darkens everything around it, in radii of the marble.</summary>
    private const float DimReach = 4;

    /// <summary>How much wider than the marble its shadow gets.</summary>
    private const float Blur = 0.5f;

    private CameraView view = null!;
    private List<(Vector3 Center, float Radius)> marbles = [];
    private Vector2 low, high;

    /// <summary>The corners of a box beyond which no marble darkens anything.</summary>
    private Vector3 reachMin, reachMax;

    /// <summary>The rectangle around everything that <see cref="Touches"/> has found since <see cref="Begin"/>.</summary>
    public (int Left, int Bottom, int Width, int Height) Pixels
    {
        get
        {
            var (left, bottom, width, height) = view.Pixels;
            var size = new Vector2(width, height);
            var from = Vector2.Clamp((low + Vector2.One) / 2 * size - Vector2.One, Vector2.Zero, size);
            var to = Vector2.Clamp((high + Vector2.One) / 2 * size + Vector2.One, from, size);
            return (left + (int)from.X, bottom + (int)from.Y, (int)to.X - (int)from.X, (int)to.Y - (int)from.Y);
        }
    }

    public void Begin(CameraView seen, List<(Vector3 Center, float Radius)> shadows)
    {
        view = seen;
        marbles = shadows;
        low = Vector2.One;
        high = -Vector2.One;
        reachMin = Vector3.PositiveInfinity;
        reachMax = Vector3.NegativeInfinity;
        foreach (var (center, radius) in marbles)
        {
            var reach = new Vector3(radius * DimReach + ShadowReach + Blur);
            reachMin = Vector3.Min(reachMin, center - reach);
            reachMax = Vector3.Max(reachMax, center + reach);
        }
    }

    public bool Touches(in Bounds part)
    {
        var sun = view.Block.Sun;
        Vector3 min = part.Min, max = part.Max;
        if (Vector3.LessThanAny(max, reachMin) || Vector3.GreaterThanAny(min, reachMax)) return false;

        var touches = false;
        foreach (var (center, radius) in marbles)
        {
            var dim = radius * DimReach;
            if (Vector3.DistanceSquared(center, Vector3.Clamp(center, min, max)) < dim * dim)
                touches |= Cover(Vector3.Max(center - new Vector3(dim), min), Vector3.Min(center + new Vector3(dim), max));

            var way = new Vector3(sun.X, sun.Y, sun.Z) * -(radius + ShadowReach);
            var margin = new Vector3(radius + Blur);
            if (Passage(center, way, min - margin, max + margin) is not var (enter, leave)) continue;
            touches |= Cover(Vector3.Max(Vector3.Min(enter, leave) - margin, min), Vector3.Min(Vector3.Max(enter, leave) + margin, max));
        }

        return touches;
    }

    private bool Cover(Vector3 min, Vector3 max)
    {
        if (!view.Frustum.Shows(new Bounds((min + max) / 2, max - min))) return false;
        for (var corner = 0; corner < 8; corner++)
        {
            var point = new Vector3(
                (corner & 1) == 0 ? min.X : max.X, (corner & 2) == 0 ? min.Y : max.Y, (corner & 4) == 0 ? min.Z : max.Z);
            var seen = Vector4.Transform(point, view.Block.ViewProjection);

            // A box that reaches behind the eye may be anywhere in the picture.
            var isAhead = seen.W > 0.01f;
            var place = new Vector2(seen.X, seen.Y) / seen.W;
            low = Vector2.Min(low, isAhead ? place : -Vector2.One);
            high = Vector2.Max(high, isAhead ? place : Vector2.One);
        }

        return true;
    }

    /// <summary>Where a straight way from a point enters and leaves a box; null if it misses the box.</summary>
    private static (Vector3 Enter, Vector3 Leave)? Passage(Vector3 from, Vector3 way, Vector3 min, Vector3 max)
    {
        var (enter, leave) = (0f, 1f);
        for (var k = 0; k < 3; k++)
        {
            if (MathF.Abs(way[k]) < 1e-6f)
            {
                if (from[k] < min[k] || from[k] > max[k]) return null;
                continue;
            }

            var (a, b) = ((min[k] - from[k]) / way[k], (max[k] - from[k]) / way[k]);
            enter = MathF.Max(enter, MathF.Min(a, b));
            leave = MathF.Min(leave, MathF.Max(a, b));
        }

        return enter <= leave ? (from + way * enter, from + way * leave) : null;
    }
}
