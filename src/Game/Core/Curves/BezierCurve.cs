namespace Rollendra.Game.Core;

/// <summary>A bent line through points, open or closed: the shape of tracks, profiles and paths.</summary>
public sealed partial class BezierCurve : IEquatable<BezierCurve>, ICopied
{
    /// <summary>A line needs two points, so editors don't delete the last two.</summary>
    public const int MinPoints = 2;

    private const int DefaultResolution = 30;

    /// <summary>Rounding errors, as a fraction of the coordinates: a curve that varies by less along an axis counts as flat.</summary>
    private const float Rounding = 1e-6f;

    /// <summary>Samples of each segment when the length is measured.</summary>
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

    /// <summary>The box round the curve; 1 wide where the curve is flat, so that one can divide by its size.</summary>
    public Bounds bounds { get; private set; }

    private int SegmentCount => _close ? points.Length : Math.Max(points.Length - 1, 0);

    /// <summary>Measures the curve again. Everything that changes it calls this.</summary>
    public void Recalculate()
    {
        profile = null;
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

    /// <summary>Finds the box round the curve, and widens it where the curve is flat.</summary>
    private void RecalculateBounds()
    {
        bounds = default;
        var samples = ApproximatePoints(DefaultResolution, false);
        if (samples.Length == 0) return;

        var box = Bounds.Around(samples);
        var size = box.Size;
        for (var axis = 0; axis < 3; axis++)
        {
            var largestCoordinate = MathF.Abs(box.center[axis]) + box.extents[axis];
            var isFlat = size[axis] <= Rounding * largestCoordinate;
            if (isFlat) size[axis] = 1;
        }

        box.Size = size;
        bounds = box;
    }

    /// <summary>The point at a fraction of the curve's length, from 0 to 1.</summary>
    /// <param name="normalize">Divides the point by the size of the bounds.</param>
    public Vector3 GetPointAt(float t, bool normalize)
    {
        var (index, fraction) = Locate(t);
        var point = fraction is null ? points[index].Position : GetPoint(points[index], PointAfter(index), fraction.Value);
        return normalize ? point.Divide(bounds.Size) : point;
    }

    /// <summary>The roll, in degrees, at a fraction of the curve's length, from 0 to 1.</summary>
    public float GetRotationAt(float t)
    {
        var (index, fraction) = Locate(t);
        var from = points[index].NormalRotation;
        if (fraction is null) return from;

        var to = PointAfter(index).NormalRotation;
        return from + (to - from) * Math.Clamp(fraction.Value, 0, 1);
    }

    /// <summary>
    /// Finds the segment at a fraction of the curve's length, and the fraction within that segment. At an end of the curve the result is
    /// the index of the point there, and null.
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

        // Because of rounding errors, the segments may end just before t.
        return (endPoint, null);
    }

    /// <summary>Points along the whole curve. A closed curve doesn't repeat its first point.</summary>
    /// <param name="resolution">The steps for each segment.</param>
    /// <param name="clean">Leaves out points that lie on a straight line between their neighbours.</param>
    public Vector3[] ApproximatePoints(int resolution, bool clean)
    {
        var samples = new List<Vector3>();
        for (var i = 0; i < SegmentCount; i++)
        {
            // The end of a segment is the start of the next one, and is only added there.
            var hasNext = _close || i < SegmentCount - 1;
            var sampleCount = hasNext ? resolution : resolution + 1;
            for (var j = 0; j < sampleCount; j++) samples.Add(GetPoint(points[i], PointAfter(i), (float)j / resolution));
        }

        return clean ? CleanPoints(samples) : [.. samples];
    }

    /// <summary>The points of a line that draws the curve. For a closed curve, the first point is repeated at the end.</summary>
    public Vector3[] Outline(int resolution)
    {
        var samples = ApproximatePoints(resolution, false);
        return _close && samples.Length > 0 ? [.. samples, samples[0]] : samples;
    }

    /// <summary>Leaves out the points where the line doesn't change its direction.</summary>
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

    /// <summary>Uses the curve as a profile: returns its height at a fraction of its width. Both run from 0 to 1.</summary>
    public float Evaluate(float t, int resolution) =>
        TryEvaluate(t, resolution) ?? throw new InvalidOperationException("Error in algorithm.");

    /// <summary>Like <see cref="Evaluate"/>, but returns null where the curve has no height, instead of throwing.</summary>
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

        // Because of rounding errors, the box may be slightly wider than the curve.
        const float tolerance = 1e-5f;
        if (samples.Length > 0 && MathF.Abs(x - samples[^1].x) <= size.x * tolerance) return samples[^1].y / size.y;
        return null;
    }

    /// <summary>The curve's samples. The last ones are kept, because a profile is evaluated many times in a row.</summary>
    private Vector3[] GetProfile(int resolution)
    {
        if (profile is { } last && last.Resolution == resolution) return last.Samples;
        var samples = ApproximatePoints(resolution, false);
        profile = (resolution, samples);
        return samples;
    }

    /// <summary>The height at x of the line from a to b.</summary>
    private static float HeightAt(float x, Vector3 a, Vector3 b) =>
        a.x == b.x ? a.y : a.y + (b.y - a.y) * ((x - a.x) / (b.x - a.x));

    /// <summary>The index of the first point that is exactly equal, or -1.</summary>
    public int GetPointIndex(BezierPoint point) => Array.IndexOf(points, point);

    private BezierPoint PointAfter(int index) => points[(index + 1) % points.Length];

    object ICopied.Copy() => Copy();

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
