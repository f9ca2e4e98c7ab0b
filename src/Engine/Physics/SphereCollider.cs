using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A solid ball. Its radius in the world grows with the largest axis of the scale.</summary>
public sealed class SphereCollider : Collider
{
    /// <summary>A ball that turns has a slightly different scale after each step. Up to this fraction, it keeps its shape.</summary>
    private const float ScaleRounding = 1e-5f;

    [Stored] private Vector3 center;
    [Stored] private float radius = 0.5f;
    private BallShape? shape;

    /// <summary>
    /// The solver only notices a new size if it gets another shape. So two shapes take turns, which makes no garbage while a sphere grows.
    /// </summary>
    private BallShape? spare;

    public Vector3 Center
    {
        get => center;
        set
        {
            center = FiniteOr(value, center);
            OnShapeChanged();
        }
    }

    public float Radius
    {
        get => radius;
        set
        {
            radius = FiniteOr(value, radius);
            OnShapeChanged();
        }
    }

    public override Bounds Bounds =>
        new(ShapePosition, Vector3.One * (2 * MathF.Abs(radius) * Stretch.Of(Transform, Transform.Rotation).Largest));

    private protected override Vector3 ShapePosition => Transform.TransformPoint(center);

    private protected override CollisionShape? UpdateShape(in Stretch stretch, bool mustBeConvex)
    {
        var worldRadius = MathF.Abs(radius) * stretch.Largest;
        if (worldRadius < CollisionShape.MinThickness) return null;

        if (shape == null || MathF.Abs(shape.Radius - worldRadius) > ScaleRounding * worldRadius)
        {
            var resized = spare?.Resize(worldRadius) ?? new BallShape(worldRadius);
            spare = shape;
            shape = resized;
        }

        return shape;
    }
}
