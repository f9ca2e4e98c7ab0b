namespace Rollendra.Game.Inspector;

/// <summary>Builds a horizontal circle round the origin, or a part of one.</summary>
public static class CircleCurveFactory
{
    public const string Name = "circle";

    /// <summary>The length of the handles, as a fraction of the radius, with which a segment comes closest to a quarter circle.</summary>
    public const float HandleOfRadius = 0.5522848f;

    private static readonly Vector3[] quarters = [new(1, 0, 0), new(0, 0, 1), new(-1, 0, 0), new(0, 0, -1)];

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
            yield return new BezierPoint(quarters[i % 4] * radius, quarters[(i + 3) % 4] * handle, quarters[(i + 1) % 4] * handle);
    }
}
