using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The shape of a solid in its own space, scale included. It never changes while solids share it.</summary>
internal abstract class CollisionShape(Vector3 min, Vector3 max) : ISupportMappable
{
    /// <summary>Flat things keep at least this thickness: a box without any has no sides to lie on.</summary>
    public const float MinThickness = 0.0002f;

    public Vector3 Min { get; private set; } = min;
    public Vector3 Max { get; private set; } = max;

    /// <summary>How far the shape's farthest corner lies from the point about which it turns.</summary>
    public float Reach { get; private set; } = ReachOf(min, max);

    private static float ReachOf(Vector3 min, Vector3 max) => Vector3.Max(Vector3.Abs(min), Vector3.Abs(max)).Length();

    protected void SetBounds(Vector3 min, Vector3 max)
    {
        Min = min;
        Max = max;
        Reach = ReachOf(min, max);
    }

    /// <summary>The point farthest in a direction.</summary>
    public abstract void SupportMap(in JVector direction, out JVector result);

    public void GetCenter(out JVector point) => point = (Min + Max) * 0.5f;

    /// <summary>
    /// Finds where a ray enters the shape. Distances count in lengths of <paramref name="direction"/>. A ray that starts inside finds
    /// nothing.
    /// </summary>
    public abstract bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal);

    /// <summary>The box round the shape in this pose.</summary>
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
