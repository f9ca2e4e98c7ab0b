using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

internal sealed class BallShape(float radius) : CollisionShape(new Vector3(-radius), new Vector3(radius))
{
    public float Radius { get; private set; } = radius;

    /// <summary>Changes the radius. Only allowed while no solid uses this shape.</summary>
    public BallShape Resize(float newRadius)
    {
        Radius = newRadius;
        SetBounds(new Vector3(-newRadius), new Vector3(newRadius));
        return this;
    }

    public override void SupportMap(in JVector direction, out JVector result) =>
        SupportPrimitives.CreateSphere(Radius).SupportMap(direction, out result);

    public override JBoundingBox BoxAt(Vector3 position, Quaternion orientation) => new(position + Min, position + Max);

    public override bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal)
    {
        (distance, normal) = (0, default);

        // Find the point of the ray that is closest to the centre, which is the origin. It is halfway between entry and exit.
        var length = direction.Length();
        var unitDirection = direction / length;
        var toClosest = -Vector3.Dot(from, unitDirection);
        var closestSquared = (from + unitDirection * toClosest).LengthSquared();
        if (toClosest <= 0 || closestSquared > Radius * Radius) return false;

        // Return the distance as a multiple of the direction's length.
        var toEntry = toClosest - MathF.Sqrt(Radius * Radius - closestSquared);
        distance = toEntry / length;
        normal = Vector3.Normalize(from + unitDirection * toEntry);
        return toEntry > 0 && distance <= maxDistance;
    }
}
