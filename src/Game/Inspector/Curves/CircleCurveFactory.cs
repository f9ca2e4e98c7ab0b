namespace Rollendra.Game.Inspector;

/// <summary>Builds a horizontal circle round the origin, or a part of one.</summary>
public static class CircleCurveFactory
{
    public const string Name = "circle";

    /// <summary>The length of the handles, as a fraction of the radius, with which a segment comes closest to a quarter circle.</summary>
    public const float HandleOfRadius = 0.5522848f;

    /// <summary>Directions from the centre to the four points at which the quarter circles meet.</summary>
    private static readonly Vector3[] directions = [new(1, 0, 0), new(0, 0, 1), new(-1, 0, 0), new(0, 0, -1)];

    public static BezierCurve Build(CircleSettings settings)
    {
        var curve = new BezierCurve([.. GetPoints(settings.Quandrants, settings.Radius)]);
        if (settings.Reverse) curve = curve.Reverse();
        curve.close = settings.Closed && curve.pointCount > 0;
        return curve;
    }

    public static IEnumerable<BezierPoint> GetPoints(int quadrants, float radius)
    {
        var handle = radius * HandleOfRadius;
        for (var i = 0; i <= quadrants; i++)
        {
            // The tangent at a point is parallel to the directions of the previous and next points, which are a quarter turn away.
            var previous = directions[(i + 3) % 4];
            var next = directions[(i + 1) % 4];
            yield return new BezierPoint(directions[i % 4] * radius, previous * handle, next * handle);
        }
    }
}
