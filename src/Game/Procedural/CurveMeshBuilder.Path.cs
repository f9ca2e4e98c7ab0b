namespace Rollendra.Game.Procedural;

public sealed partial class CurveMeshBuilder
{
    /// <summary>The distance, in steps, over which the direction at an end of the path is measured if it has no Bezier handle.</summary>
    private const float MeasuredFraction = 0.1f;

    /// <summary>A direction counts as vertical if its cross product with the vertical axis is shorter than this.</summary>
    private const float MinNormalLength = 0.001f;

    /// <summary>The step counts, limited to what a mesh can have.</summary>
    private Vector2 StepCounts => Steps.Limit(Segments);

    private int Columns => (int)StepCounts.x + 1;
    private int Rows => (int)StepCounts.y + 1;

    /// <summary>One anchor for each step of the path; empty if the path has no length.</summary>
    public CurveAnchor[] GetAnchors()
    {
        if (Curve.pointCount == 0) return [];

        var points = CalculateCurve();
        var directions = CalculateNormals(points);
        if (directions.Length == 0) return [];

        var planes = CalculatePlanes(directions);
        var rolls = CalculateRotations();
        var falloffs = CalculateInnerFalloff();
        var anchors = new CurveAnchor[points.Length];
        for (var i = 0; i < anchors.Length; i++) anchors[i] = new CurveAnchor(points[i], directions[i], planes[i], rolls[i], falloffs[i]);
        return anchors;
    }

    private Vector3[] CalculateCurve() => AtEachStep(GetCurvePoint);

    private float[] CalculateRotations() => AtEachStep(RollAt);

    private float[] CalculateInnerFalloff() => AtEachStep(FalloffAt);

    private T[] AtEachStep<T>(Func<float, T> read)
    {
        var values = new T[Columns];
        for (var i = 0; i < values.Length; i++) values[i] = read(i / StepCounts.x);
        return values;
    }

    private Vector3 GetCurvePoint(float pos) => Curve.GetPointAt(OffsetPosition(pos), false);

    private float OffsetPosition(float pos) => CurveOffset.x + (CurveOffset.y - CurveOffset.x) * Math.Clamp(pos, 0, 1);

    private float RollAt(float pos)
    {
        var falloff = CurveRotateAngleFalloff is { pointCount: > 0 } curve ? curve.GetPointAt(OffsetPosition(pos), false).y : 1;
        return Curve.GetRotationAt(OffsetPosition(pos)) + falloff * CurveRotateAngle;
    }

    private float FalloffAt(float pos) => ProfileFalloffCurve is { pointCount: > 0 } curve ? curve.GetPointAt(pos, false).y : 1;

    /// <summary>
    /// Returns the normals of the cross-sections, which are the path's directions at each step. Where the path folds back on itself, the
    /// previous direction is repeated.
    /// </summary>
    private Vector3[] CalculateNormals(Vector3[] points)
    {
        var directions = new Vector3[points.Length];
        for (var i = 1; i < points.Length - 1; i++) directions[i] = (points[i + 1] - points[i - 1]).Normalized;
        directions[0] = StartDirection();
        directions[^1] = EndDirection();

        var fallback = Array.Find(directions, direction => direction != Vector3.Zero);
        if (fallback == Vector3.Zero) return [];

        for (var i = 0; i < directions.Length; i++)
        {
            if (directions[i] == Vector3.Zero) directions[i] = fallback;
            fallback = directions[i];
        }

        return directions;
    }

    private Vector3 StartDirection()
    {
        var handle = Curve[0].Handle2.Normalized;
        var beginsAtHandle = CurveOffset.x <= 0;
        return handle != Vector3.Zero && beginsAtHandle ? handle : MeasureDirection(0, MeasuredFraction / StepCounts.x);
    }

    private Vector3 EndDirection()
    {
        var handle = -Curve[Curve.close ? 0 : Curve.pointCount - 1].Handle1.Normalized;
        var endsAtHandle = CurveOffset.y >= 1;
        return handle != Vector3.Zero && endsAtHandle ? handle : -MeasureDirection(1, -MeasuredFraction / StepCounts.x);
    }

    /// <summary>Returns the direction from one end of the path into it, as a second-order finite difference.</summary>
    /// <param name="distance">The distance between the measured points, as a fraction of the path. Negative at the path's end.</param>
    private Vector3 MeasureDirection(float end, float distance) =>
        (4 * GetCurvePoint(end + distance) - 3 * GetCurvePoint(end) - GetCurvePoint(end + 2 * distance)).Normalized;

    /// <summary>Returns the vertical plane along the path at each step, or the previous one where the path itself is vertical.</summary>
    private Plane[] CalculatePlanes(Vector3[] directions)
    {
        var ownPlanes = Array.ConvertAll(directions, GetPlane);
        var lastNormal = Array.Find(ownPlanes, plane => plane != null)?.normal ?? Vector3.Right;
        var planes = new Plane[ownPlanes.Length];
        for (var i = 0; i < planes.Length; i++)
        {
            var normal = ownPlanes[i]?.normal ?? lastNormal;

            // Where the path turns back, for example past the vertical in a loop, the normal flips to the other side. Flip it back, so that
            // the profile goes on upside down instead of being twisted.
            var turnsBack = Vector3.Dot(normal, lastNormal) < 0;
            lastNormal = turnsBack && !KeepUpright ? -normal : normal;
            planes[i] = new Plane(lastNormal, 0f);
        }

        return planes;
    }

    /// <summary>The vertical plane that contains the direction; null if the direction itself is vertical.</summary>
    private static Plane? GetPlane(Vector3 direction)
    {
        var normal = Vector3.Cross(Vector3.Up, -direction);
        return normal.Length >= MinNormalLength ? new Plane(normal.Normalized, 0f) : null;
    }

    /// <summary>The local axes of the profile at one step of the path, including its roll.</summary>
    private readonly struct Frame
    {
        public readonly Vector3 Side;
        public readonly Vector3 Up;

        public Frame(CurveAnchor anchor)
        {
            var up = Quaternion.AngleAxis(90, anchor.Plane.normal) * anchor.Direction;
            var side = Quaternion.AngleAxis(90, -up) * anchor.Direction;
            var roll = Quaternion.AngleAxis(anchor.Roll, -anchor.Direction);
            Side = roll * side;
            Up = roll * up;
        }

        /// <summary>The vector from the path to a point of the profile.</summary>
        public Vector3 ToOffset(Vector2 profilePoint) => Side * profilePoint.x + Up * profilePoint.y;
    }
}
