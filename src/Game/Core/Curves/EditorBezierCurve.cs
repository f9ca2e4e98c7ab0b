namespace Rollendra.Game.Core;

/// <summary>A curve whose points are scene objects.</summary>
public sealed class EditorBezierCurve : Component
{
    /// <summary>Number of samples per segment with which <see cref="GetPointAt"/> measures the segments.</summary>
    private const int SearchResolution = 10;

    /// <summary>Number of samples per segment with which <see cref="length"/> is measured.</summary>
    public int resolution = 30;

    [Stored] private bool _close;
    [Stored] private EditorBezierPoint[] points = [];
    private float _length;

    /// <summary>Set when the length has to be measured again.</summary>
    public bool dirty { get; set; } = true;

    public bool close
    {
        get => _close;
        set
        {
            dirty |= value != _close;
            _close = value;
        }
    }

    public EditorBezierPoint this[int index] => points[index];

    public int pointCount => points.Length;

    public float length
    {
        get
        {
            if (dirty) _length = Segments().Sum(segment => ApproximateLength(segment.From, segment.To, resolution));
            dirty = false;
            return _length;
        }
    }

    public void SetDirty() => dirty = true;

    public void AddPoint(EditorBezierPoint point)
    {
        points = [.. points, point];
        SetDirty();
    }

    /// <summary>Adds a point at the end of the curve. The position is in world space.</summary>
    public EditorBezierPoint AddPointAt(Vector3 position)
    {
        var point = SceneObject.AddChild($"Point {pointCount}").AddComponent<EditorBezierPoint>();
        point.position = position;
        point.curve = this;
        return point;
    }

    public void RemovePoint(EditorBezierPoint point)
    {
        points = [.. points.RemoveAtIndex(GetPointIndex(point))];
        SetDirty();
    }

    public EditorBezierPoint[] GetAnchorPoints() => [.. points];

    public int GetPointIndex(EditorBezierPoint point) => Array.IndexOf(points, point);

    /// <summary>
    /// Returns the point at a fraction (0 to 1) of the curve's length. Closed curves jump at the end: t = 1 returns the last point instead
    /// of the first one. This is kept for compatibility.
    /// </summary>
    public Vector3 GetPointAt(float t)
    {
        if (t <= 0) return points[0].position;
        if (t >= 1) return points[^1].position;

        var segmentStart = 0f;
        foreach (var (from, to) in Segments())
        {
            var segmentFraction = ApproximateLength(from, to, SearchResolution) / length;
            if (t < segmentStart + segmentFraction) return GetPoint(from, to, (t - segmentStart) / segmentFraction);
            segmentStart += segmentFraction;
        }

        // `length` is measured with more samples, so it's a bit more than the sum of these segments. If t is almost 1, none contains it.
        return points[close ? 0 : ^1].position;
    }

    /// <summary>Returns points along the whole curve. Contains the points between two segments twice.</summary>
    public Vector3[] ApproximatePoints(int resolution) =>
        [.. Segments().SelectMany(segment => ApproxCurve(segment.From, segment.To, resolution))];

    /// <summary>Copies the handles in local space, so the rotation and scale of the point objects are lost.</summary>
    public BezierCurve ToBezierCurve() => new([.. points.Select(ToBezierPoint)]) { close = close };

    public static IEnumerable<Vector3> ApproxCurve(EditorBezierPoint a, EditorBezierPoint b, int res) =>
        Enumerable.Range(0, res + 1).Select(i => GetPoint(a, b, (float)i / res));

    public static float ApproximateLength(EditorBezierPoint p1, EditorBezierPoint p2, int resolution) =>
        BezierCurve.ApproximateLength(p1.InWorld, p2.InWorld, resolution);

    public static Vector3 GetPoint(EditorBezierPoint p1, EditorBezierPoint p2, float t) => BezierCurve.GetPoint(p1.InWorld, p2.InWorld, t);

    public static Vector3 GetPoint(float t, Vector3[] points) => BezierCurve.GetPoint(t, points);

    public static Vector3 GetCubicCurvePoint(Vector3 p1, Vector3 p2, Vector3 p3, Vector3 p4, float t) =>
        BezierCurve.GetCubicCurvePoint(p1, p2, p3, p4, t);

    public static Vector3 GetQuadraticCurvePoint(Vector3 p1, Vector3 p2, Vector3 p3, float t) =>
        BezierCurve.GetQuadraticCurvePoint(p1, p2, p3, t);

    public static Vector3 GetLinearPoint(Vector3 p1, Vector3 p2, float t) => BezierCurve.GetLinearPoint(p1, p2, t);

    public static int BinomialCoefficient(int i, int n) => BezierCurve.BinomialCoefficient(i, n);

    public static int Factoral(int i) => BezierCurve.Factoral(i);

    private IEnumerable<(EditorBezierPoint From, EditorBezierPoint To)> Segments()
    {
        var ends = points.Skip(1);
        if (close) ends = ends.Append(points[0]);
        return points.Zip(ends);
    }

    private static BezierPoint ToBezierPoint(EditorBezierPoint point) => Enum.IsDefined(point.handleStyle)
        ? new BezierPoint(point.position, point.handle1, point.handle2, HandleType: (BezierPoint.HandleTypeEnum)point.handleStyle)
        : throw new ArgumentOutOfRangeException(nameof(point), point.handleStyle, null);
}
