namespace Rollendra.Game.Core;

/// <summary>An open or closed curve of Bezier segments. Used for tracks, profiles and paths.</summary>
public sealed partial class BezierCurve : IEquatable<BezierCurve>, ICopyable
{
    /// <summary>Editors don't delete points below this number, because a curve needs at least two.</summary>
    public const int MinPoints = 2;

    private const int DefaultResolution = 30;

    /// <summary>
    /// A curve counts as flat along an axis if it varies by less than this fraction of its coordinates. Allows for rounding errors.
    /// </summary>
    private const float FlatTolerance = 1e-6f;

    /// <summary>Number of samples per segment for measuring the length.</summary>
    public int resolution = DefaultResolution;

    private bool _close;
    private BezierPoint[] points = [];
    private float[] segmentLengths = [];
    private (int Resolution, Vector3[] Samples)? profile;

    public BezierCurve(BezierPoint[] points) => Points = points;

    /// <summary>Returns a copy. To change the curve, assign the changed array back.</summary>
    public BezierPoint[] Points
    {
        get => [.. points];
        set
        {
            points = [.. value];
            Recalculate();
        }
    }

    public BezierPoint this[int index]
    {
        get => points[index];
        set
        {
            points[index] = value;
            Recalculate();
        }
    }

    public int pointCount => points.Length;

    /// <summary>Whether the last point leads back to the first.</summary>
    public bool close
    {
        get => _close;
        set
        {
            if (value == _close) return;
            if (points.Length == 0) throw new IndexOutOfRangeException("A curve without points can't be closed.");
            _close = value;
            Recalculate();
        }
    }

    public float length { get; private set; }

    /// <summary>Bounding box of the curve. If the curve is flat along an axis, the size is 1 there instead of 0.</summary>
    public Bounds bounds { get; private set; }

    private int SegmentCount => _close ? points.Length : Math.Max(points.Length - 1, 0);

    /// <summary>Updates the length and the bounds. Only has to be called after changing `resolution`, as all setters call it.</summary>
    public void Recalculate()
    {
        profile = null;

        // Only the total length depends on `resolution`, not the lengths of the segments.
        segmentLengths = new float[SegmentCount];
        for (var i = 0; i < segmentLengths.Length; i++)
            segmentLengths[i] = ApproximateLength(points[i], PointAfter(i), DefaultResolution);
        RecalculateLength();
        RecalculateBounds();
    }

    private void RecalculateLength()
    {
        length = 0;
        for (var i = 0; i < segmentLengths.Length; i++)
            length += resolution == DefaultResolution ? segmentLengths[i] : ApproximateLength(points[i], PointAfter(i), resolution);
    }

    private void RecalculateBounds()
    {
        bounds = default;
        var samples = ApproximatePoints(DefaultResolution, false);
        if (samples.Length == 0) return;

        var box = Bounds.Around(samples);
        var size = box.Size;
        for (var axis = 0; axis < 3; axis++)
        {
            // Curves are normalized by dividing them by their size. Dividing by 1 leaves a flat axis unchanged.
            var largestCoordinate = MathF.Abs(box.center[axis]) + box.extents[axis];
            var isFlat = size[axis] <= FlatTolerance * largestCoordinate;
            if (isFlat) size[axis] = 1;
        }

        box.Size = size;
        bounds = box;
    }

    /// <summary>Returns the point at a fraction (0 to 1) of the curve's length.</summary>
    /// <param name="normalize">Divides the point by the size of the bounds.</param>
    public Vector3 GetPointAt(float t, bool normalize)
    {
        var (index, fraction) = Locate(t);
        var point = fraction is null ? points[index].Position : GetPoint(points[index], PointAfter(index), fraction.Value);
        return normalize ? point.Divide(bounds.Size) : point;
    }

    /// <summary>Returns the roll angle in degrees at a fraction (0 to 1) of the curve's length.</summary>
    public float GetRotationAt(float t)
    {
        var (index, fraction) = Locate(t);
        var from = points[index].NormalRotation;
        if (fraction is null) return from;

        var to = PointAfter(index).NormalRotation;
        return from + (to - from) * Math.Clamp(fraction.Value, 0, 1);
    }

    /// <summary>
    /// Finds the segment at a fraction of the curve's length, and the fraction within that segment. The fraction is null at the ends of the
    /// curve. There, the index is that of the end point.
    /// </summary>
    private (int Index, float? Fraction) Locate(float t)
    {
        if (length == 0 || t <= 0) return (0, null);
        var endPoint = _close ? 0 : points.Length - 1;
        if (t >= 1) return (endPoint, null);

        var segmentStart = 0f;
        for (var i = 0; i < segmentLengths.Length; i++)
        {
            var segmentFraction = segmentLengths[i] / length;
            if (t < segmentStart + segmentFraction) return (i, (t - segmentStart) / segmentFraction);
            segmentStart += segmentFraction;
        }

        // Rounding errors can make the fractions add up to slightly less than t.
        return (endPoint, null);
    }

    /// <summary>Returns points along the whole curve. The first point of a closed curve isn't repeated at the end.</summary>
    /// <param name="resolution">Number of steps per segment.</param>
    /// <param name="clean">Leaves out points that lie on a straight line between their neighbours.</param>
    public Vector3[] ApproximatePoints(int resolution, bool clean)
    {
        var samples = new List<Vector3>();
        for (var i = 0; i < SegmentCount; i++)
        {
            // The end point of a segment is also the start of the next one, which adds it.
            var hasNext = _close || i < SegmentCount - 1;
            var sampleCount = hasNext ? resolution : resolution + 1;
            for (var j = 0; j < sampleCount; j++) samples.Add(GetPoint(points[i], PointAfter(i), (float)j / resolution));
        }

        return clean ? CleanPoints(samples) : [.. samples];
    }

    /// <summary>Like <see cref="ApproximatePoints"/>, but repeats the first point of a closed curve at the end, for drawing it.</summary>
    public Vector3[] Outline(int resolution)
    {
        var samples = ApproximatePoints(resolution, false);
        return _close && samples.Length > 0 ? [.. samples, samples[0]] : samples;
    }

    /// <summary>Removes the points at which the line doesn't change its direction.</summary>
    private static Vector3[] CleanPoints(List<Vector3> samples)
    {
        if (samples.Count < 3) return [.. samples];
        var kept = new List<Vector3> { samples[0] };
        for (var i = 1; i < samples.Count - 1; i++)
        {
            var directionBefore = (samples[i] - samples[i - 1]).Normalized;
            var directionAfter = (samples[i + 1] - samples[i]).Normalized;
            if (directionBefore != directionAfter) kept.Add(samples[i]);
        }

        return [.. kept, samples[^1]];
    }

    /// <summary>Evaluates the curve as a function: returns y at x = t. Both are normalized to the range from 0 to 1.</summary>
    public float Evaluate(float t, int resolution) =>
        TryEvaluate(t, resolution) ?? throw new InvalidOperationException("Error in algorithm.");

    /// <summary>
    /// Like <see cref="Evaluate"/>, but returns null if the curve has no point at x = t. If the curve has no segments, both methods throw
    /// an <see cref="IndexOutOfRangeException"/> at the ends, where t is 0 or 1.
    /// </summary>
    public float? TryEvaluate(float t, int resolution)
    {
        var samples = GetProfile(resolution);
        var size = bounds.Size;
        if (t <= 0) return samples[0].y / size.y;
        if (t >= 1) return samples[^1].y / size.y;

        var x = size.x * t;
        for (var i = 0; i < samples.Length - 1; i++)
        {
            var isBetween = x <= samples[i + 1].x && samples[i].x <= x;
            if (isBetween) return HeightAt(x, samples[i], samples[i + 1]) / size.y;
        }

        if (samples.Length == 0) return null;

        // Rounding errors can make the bounds slightly wider than the curve.
        const float tolerance = 1e-5f;
        var isAtEnd = MathF.Abs(x - samples[^1].x) <= size.x * tolerance;
        return isAtEnd ? samples[^1].y / size.y : null;
    }

    /// <summary>Samples the curve. The result is cached, because callers evaluate the same curve many times in a row.</summary>
    private Vector3[] GetProfile(int resolution)
    {
        if (profile is { } last && last.Resolution == resolution) return last.Samples;
        var samples = ApproximatePoints(resolution, false);
        profile = (resolution, samples);
        return samples;
    }

    /// <summary>Returns y at the given x on the line from a to b.</summary>
    private static float HeightAt(float x, Vector3 a, Vector3 b) =>
        a.x == b.x ? a.y : a.y + (b.y - a.y) * ((x - a.x) / (b.x - a.x));

    /// <summary>Returns the index of the first equal point, or -1.</summary>
    public int GetPointIndex(BezierPoint point) => Array.IndexOf(points, point);

    private BezierPoint PointAfter(int index) => points[(index + 1) % points.Length];

    object ICopyable.Copy() => Copy();

    public BezierCurve Copy()
    {
        var copy = (BezierCurve)MemberwiseClone();
        copy.points = [.. points];
        return copy;
    }

    public bool Equals(BezierCurve? other) =>
        ReferenceEquals(this, other) || (other is not null && _close == other._close && points.AsSpan().SequenceEqual(other.points));

    public override bool Equals(object? obj) => Equals(obj as BezierCurve);

    public override int GetHashCode()
    {
        var hash = new HashCode();
        foreach (var point in points) hash.Add(point);
        return (_close ? 1 : 0) * 397 ^ hash.ToHashCode();
    }

    public static bool operator ==(BezierCurve? a, BezierCurve? b) => ReferenceEquals(a, b) || (a is not null && a.Equals(b));
    public static bool operator !=(BezierCurve? a, BezierCurve? b) => !(a == b);
}
