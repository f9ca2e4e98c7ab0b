using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Finds the objects that are darkened by marbles, and the rectangle of the view that contains all darkened pixels.</summary>
internal sealed class MarbleShade
{
    /// <summary>
    /// The length of a marble's shadow, measured from the marble's surface. The surface shader has the same constant, as well as
    /// <see cref="DimReach"/>, and fades out the darkening within these distances.
    /// </summary>
    private const float ShadowReach = 5.5f;

    /// <summary>A marble also darkens everything close to it, up to this distance from its centre, in marble radii.</summary>
    private const float DimReach = 4;

    /// <summary>The width of the shadow's soft edge outside the marble's outline.</summary>
    private const float Blur = 0.5f;

    private CameraView view = null!;
    private List<(Vector3 Center, float Radius)> marbles = [];

    /// <summary>Whether the view has lights other than the sun. They cast shadows straight down, wherever they are.</summary>
    private bool hasLamps;

    /// <summary>The corners of <see cref="Pixels"/> in coordinates from -1 to 1 across the view.</summary>
    private Vector2 pixelsMin, pixelsMax;

    /// <summary>The corners of a box that contains everything that the marbles can darken.</summary>
    private Vector3 reachMin, reachMax;

    /// <summary>The rectangle with all darkened pixels of the objects added since <see cref="Begin"/>.</summary>
    public (int Left, int Bottom, int Width, int Height) Pixels
    {
        get
        {
            var (left, bottom, width, height) = view.Pixels;
            var size = new Vector2(width, height);

            // Includes a margin of one pixel.
            var from = Vector2.Clamp((pixelsMin + Vector2.One) / 2 * size - Vector2.One, Vector2.Zero, size);
            var to = Vector2.Clamp((pixelsMax + Vector2.One) / 2 * size + Vector2.One, from, size);
            return (left + (int)from.X, bottom + (int)from.Y, (int)to.X - (int)from.X, (int)to.Y - (int)from.Y);
        }
    }

    /// <summary>Starts over with an empty rectangle for a new view.</summary>
    /// <param name="shadows">The marbles with shadows in this view.</param>
    public void Begin(CameraView newView, List<(Vector3 Center, float Radius)> shadows)
    {
        view = newView;
        marbles = shadows;
        hasLamps = false;
        foreach (var light in VisibleWorld.Lights) hasLamps |= light != view.Sun && (light.CullingMask & view.Mask) != 0;

        // The minimum starts at the upper limit and the maximum at the lower one, so that the first object sets both.
        pixelsMin = Vector2.One;
        pixelsMax = -Vector2.One;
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
    /// Returns whether marbles may darken an object. If so, extends the rectangle <see cref="Pixels"/> to include the darkened part.
    /// </summary>
    public bool AddIfDarkened(in Bounds part)
    {
        Vector3 min = part.Min, max = part.Max;
        if (Vector3.LessThanAny(max, reachMin) || Vector3.GreaterThanAny(min, reachMax)) return false;

        var sun = view.Block.Sun;
        var isDarkened = false;
        foreach (var (center, radius) in marbles)
        {
            if (AddSurroundings(center, radius, min, max)) isDarkened = true;
            if (AddShadow(center, radius, min, max, new Vector3(sun.X, sun.Y, sun.Z))) isDarkened = true;
            if (hasLamps && AddShadow(center, radius, min, max, Vector3.UnitY)) isDarkened = true;
        }

        return isDarkened;
    }

    /// <summary>Extends the rectangle <see cref="Pixels"/> to include the part of a box that a close marble darkens.</summary>
    /// <returns>False if there is no such part, or the view doesn't show it.</returns>
    private bool AddSurroundings(Vector3 center, float radius, Vector3 min, Vector3 max)
    {
        var reach = radius * DimReach;
        var nearestInBox = Vector3.Clamp(center, min, max);
        var isClose = Vector3.DistanceSquared(center, nearestInBox) < reach * reach;
        return isClose && AddVisible(Vector3.Max(center - new Vector3(reach), min), Vector3.Min(center + new Vector3(reach), max));
    }

    /// <summary>Extends the rectangle <see cref="Pixels"/> to include the part of a box that lies in a marble's shadow.</summary>
    /// <returns>False if there is no such part, or the view doesn't show it.</returns>
    private bool AddShadow(Vector3 center, float radius, Vector3 min, Vector3 max, Vector3 toLight)
    {
        // The shadow is a cylinder. Instead of testing it against the box, this tests its axis against a box enlarged by its radius.
        var axis = toLight * -(radius + ShadowReach);
        var margin = new Vector3(radius + Blur);
        var intersection = Intersect(center, axis, min - margin, max + margin);
        if (intersection == null) return false;

        var (enter, leave) = intersection.Value;
        var shadowMin = Vector3.Min(enter, leave) - margin;
        var shadowMax = Vector3.Max(enter, leave) + margin;
        return AddVisible(Vector3.Max(shadowMin, min), Vector3.Min(shadowMax, max));
    }

    /// <summary>Extends the rectangle <see cref="Pixels"/> to include a box. Returns false if the view doesn't show the box.</summary>
    private bool AddVisible(Vector3 min, Vector3 max)
    {
        if (!view.Frustum.Shows(new Bounds((min + max) / 2, max - min))) return false;
        for (var corner = 0; corner < 8; corner++)
        {
            // The corner's number has one bit for each axis.
            var point = new Vector3(
                (corner & 1) == 0 ? min.X : max.X, (corner & 2) == 0 ? min.Y : max.Y, (corner & 4) == 0 ? min.Z : max.Z);
            var clip = Vector4.Transform(point, view.Block.ViewProjection);

            // If a corner lies behind the camera, the box may cover the whole view.
            var isAhead = clip.W > 0.01f;
            var inView = new Vector2(clip.X, clip.Y) / clip.W;
            pixelsMin = Vector2.Min(pixelsMin, isAhead ? inView : -Vector2.One);
            pixelsMax = Vector2.Max(pixelsMax, isAhead ? inView : Vector2.One);
        }

        return true;
    }

    /// <summary>Returns the points at which a line segment enters and leaves a box, or null if it misses the box.</summary>
    /// <param name="line">The vector from the start of the segment to its end.</param>
    private static (Vector3 Enter, Vector3 Leave)? Intersect(Vector3 start, Vector3 line, Vector3 min, Vector3 max)
    {
        // The range of the segment inside the box, as fractions of its length. The loop narrows it down axis by axis.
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
