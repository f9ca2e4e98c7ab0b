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

    /// <summary>How far a marble darkens everything around it, in radii of the marble. The closer, the darker.</summary>
    private const float DimReach = 4;

    /// <summary>How much wider than the marble its shadow gets.</summary>
    private const float Blur = 0.5f;

    private CameraView view = null!;
    private List<(Vector3 Center, float Radius)> marbles = [];

    /// <summary>The corners of <see cref="Pixels"/>, from -1 to 1 across the view.</summary>
    private Vector2 lowest, highest;

    /// <summary>The corners of a box beyond which no marble darkens anything.</summary>
    private Vector3 reachMin, reachMax;

    /// <summary>The rectangle around everything that <see cref="TryAdd"/> has found since <see cref="Begin"/>.</summary>
    public (int Left, int Bottom, int Width, int Height) Pixels
    {
        get
        {
            var (left, bottom, width, height) = view.Pixels;
            var size = new Vector2(width, height);

            // With a margin of one pixel.
            var from = Vector2.Clamp((lowest + Vector2.One) / 2 * size - Vector2.One, Vector2.Zero, size);
            var to = Vector2.Clamp((highest + Vector2.One) / 2 * size + Vector2.One, from, size);
            return (left + (int)from.X, bottom + (int)from.Y, (int)to.X - (int)from.X, (int)to.Y - (int)from.Y);
        }
    }

    /// <summary>Finds the space that the shadows of these marbles can reach.</summary>
    public void Begin(CameraView seen, List<(Vector3 Center, float Radius)> shadows)
    {
        view = seen;
        marbles = shadows;
        lowest = Vector2.One;
        highest = -Vector2.One;
        reachMin = Vector3.PositiveInfinity;
        reachMax = Vector3.NegativeInfinity;
        foreach (var (center, radius) in marbles)
        {
            var reach = new Vector3(radius * DimReach + ShadowReach + Blur);
            reachMin = Vector3.Min(reachMin, center - reach);
            reachMax = Vector3.Max(reachMax, center + reach);
        }
    }

    /// <summary>
    /// Enlarges <see cref="Pixels"/> until it covers the places of an object that marbles darken. Returns false if the view shows none.
    /// </summary>
    public bool TryAdd(in Bounds part)
    {
        Vector3 min = part.Min, max = part.Max;
        if (Vector3.LessThanAny(max, reachMin) || Vector3.GreaterThanAny(min, reachMax)) return false;

        var isDarkened = false;
        foreach (var (center, radius) in marbles)
        {
            if (CoverSurroundings(center, radius, min, max)) isDarkened = true;
            if (CoverShadow(center, radius, min, max)) isDarkened = true;
        }

        return isDarkened;
    }

    /// <summary>Covers the part of a box that a marble darkens because it is close.</summary>
    /// <returns>False if nothing of that can be seen.</returns>
    private bool CoverSurroundings(Vector3 center, float radius, Vector3 min, Vector3 max)
    {
        var reach = radius * DimReach;
        var nearestInBox = Vector3.Clamp(center, min, max);
        var isClose = Vector3.DistanceSquared(center, nearestInBox) < reach * reach;
        return isClose && Cover(Vector3.Max(center - new Vector3(reach), min), Vector3.Min(center + new Vector3(reach), max));
    }

    /// <summary>Covers the part of a box on which a marble's shadow falls.</summary>
    /// <returns>False if nothing of that can be seen.</returns>
    private bool CoverShadow(Vector3 center, float radius, Vector3 min, Vector3 max)
    {
        // The middle line of the shadow meets the enlarged box if the shadow itself meets the box.
        var sun = view.Block.Sun;
        var middleLine = new Vector3(sun.X, sun.Y, sun.Z) * -(radius + ShadowReach);
        var margin = new Vector3(radius + Blur);
        var passage = FindPassage(center, middleLine, min - margin, max + margin);
        if (passage == null) return false;

        var (enter, leave) = passage.Value;
        var shadowMin = Vector3.Min(enter, leave) - margin;
        var shadowMax = Vector3.Max(enter, leave) + margin;
        return Cover(Vector3.Max(shadowMin, min), Vector3.Min(shadowMax, max));
    }

    /// <summary>Enlarges <see cref="Pixels"/> until it covers a box.</summary>
    /// <returns>False if the view doesn't show the box.</returns>
    private bool Cover(Vector3 min, Vector3 max)
    {
        if (!view.Frustum.Shows(new Bounds((min + max) / 2, max - min))) return false;
        for (var corner = 0; corner < 8; corner++)
        {
            // The corner's number has one bit for each axis.
            var point = new Vector3(
                (corner & 1) == 0 ? min.X : max.X, (corner & 2) == 0 ? min.Y : max.Y, (corner & 4) == 0 ? min.Z : max.Z);
            var clip = Vector4.Transform(point, view.Block.ViewProjection);

            // A box that reaches behind the eye may be anywhere in the picture.
            var isAhead = clip.W > 0.01f;
            var inPicture = new Vector2(clip.X, clip.Y) / clip.W;
            lowest = Vector2.Min(lowest, isAhead ? inPicture : -Vector2.One);
            highest = Vector2.Max(highest, isAhead ? inPicture : Vector2.One);
        }

        return true;
    }

    /// <summary>Where a line enters and leaves a box; null if it misses the box.</summary>
    /// <param name="line">From the line's start to its end.</param>
    private static (Vector3 Enter, Vector3 Leave)? FindPassage(Vector3 start, Vector3 line, Vector3 min, Vector3 max)
    {
        // As fractions of the line. Each axis leaves less of it.
        var (enter, leave) = (0f, 1f);
        for (var axis = 0; axis < 3; axis++)
        {
            var isParallel = MathF.Abs(line[axis]) < 1e-6f;
            if (isParallel)
            {
                if (start[axis] < min[axis] || start[axis] > max[axis]) return null;
                continue;
            }

            var atMin = (min[axis] - start[axis]) / line[axis];
            var atMax = (max[axis] - start[axis]) / line[axis];
            enter = MathF.Max(enter, MathF.Min(atMin, atMax));
            leave = MathF.Min(leave, MathF.Max(atMin, atMax));
        }

        return enter <= leave ? (start + line * enter, start + line * leave) : null;
    }
}
