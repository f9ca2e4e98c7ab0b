using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// The shape of a solid in local space, including the object's scale. Solids may share a shape. It must not change while it is in use.
/// </summary>
internal abstract class CollisionShape(Vector3 min, Vector3 max) : ISupportMappable
{
    /// <summary>Minimum half size of a box on each axis. Gives flat boxes a slight thickness, so that bodies can rest on them.</summary>
    public const float MinThickness = 0.0002f;

    public Vector3 Min { get; private set; } = min;
    public Vector3 Max { get; private set; } = max;

    /// <summary>Upper limit for the distance of any point of the shape from the local origin.</summary>
    public float Reach { get; private set; } = ReachOf(min, max);

    private static float ReachOf(Vector3 min, Vector3 max) => Vector3.Max(Vector3.Abs(min), Vector3.Abs(max)).Length();

    protected void SetBounds(Vector3 min, Vector3 max)
    {
        Min = min;
        Max = max;
        Reach = ReachOf(min, max);
    }

    /// <summary>Returns the point of the shape that is farthest in the given direction.</summary>
    public abstract void SupportMap(in JVector direction, out JVector result);

    public void GetCenter(out JVector point) => point = (Min + Max) * 0.5f;

    /// <summary>
    /// Finds where a ray enters the shape. Distances are multiples of the length of <paramref name="direction"/>. A ray that starts inside
    /// the shape doesn't hit it.
    /// </summary>
    public abstract bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal);

    /// <summary>Returns the axis-aligned bounding box of the shape in the given pose.</summary>
    public virtual JBoundingBox BoxAt(Vector3 position, Quaternion orientation)
    {
        var halfSize = (Max - Min) * 0.5f;
        var center = position + Vector3.Transform((Min + Max) * 0.5f, orientation);
        var halfBox = Vector3.Abs(Vector3.Transform(new Vector3(halfSize.X, 0, 0), orientation))
            + Vector3.Abs(Vector3.Transform(new Vector3(0, halfSize.Y, 0), orientation))
            + Vector3.Abs(Vector3.Transform(new Vector3(0, 0, halfSize.Z), orientation));
        return new JBoundingBox(center - halfBox, center + halfBox);
    }
}
