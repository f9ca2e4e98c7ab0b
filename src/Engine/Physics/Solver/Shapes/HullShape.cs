using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The convex hull of some points. Used for meshes that are triggers or parts of a <see cref="LooseBody"/>.</summary>
internal sealed class HullShape : CollisionShape
{
    /// <summary>If there are more corners, only a sample is used. Each corner costs time, and the difference isn't noticeable.</summary>
    private const int MaxCorners = 96;

    private readonly VertexSupportMap corners;

    private HullShape(Vector3[] points, Vector3 min, Vector3 max) : base(min, max) =>
        corners = new VertexSupportMap(points.Select(point => (JVector)point).ToArray().AsSpan());

    public static HullShape Around(Vector3[] points)
    {
        var corners = points.Distinct().ToArray();
        if (corners.Length > MaxCorners)
        {
            var sample = ShapeHelper.SampleHull(Array.ConvertAll(corners, point => (JVector)point).AsSpan(), subdivisions: 2);
            corners = sample.Select(point => (Vector3)point).Distinct().ToArray();
        }

        var (min, max) = (corners[0], corners[0]);
        foreach (var corner in corners) (min, max) = (Vector3.Min(min, corner), Vector3.Max(max, corner));
        return new HullShape(corners, min, max);
    }

    public override void SupportMap(in JVector direction, out JVector result) => corners.SupportMap(direction, out result);

    public override bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal)
    {
        var found = NarrowPhase.RayCast(this, from, direction, out distance, out var hitNormal);
        normal = hitNormal;
        return found && distance > 0 && distance <= maxDistance;
    }
}
