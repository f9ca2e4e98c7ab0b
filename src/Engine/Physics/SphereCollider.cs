using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A solid sphere. If the object's scale is uneven, its largest axis determines the radius.</summary>
public sealed class SphereCollider : Collider
{
    /// <summary>Changes up to this fraction of the radius are ignored: the scale of a rotating object has rounding errors.</summary>
    private const float RadiusTolerance = 1e-5f;

    [Stored] private Vector3 center;
    [Stored] private float radius = 0.5f;
    private BallShape? shape;

    /// <summary>
    /// The previous shape, to be reused for the next size. The current one can't be resized, because the solver only notices a new object.
    /// </summary>
    private BallShape? spareShape;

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

        if (shape == null || MathF.Abs(shape.Radius - worldRadius) > RadiusTolerance * worldRadius)
        {
            var resized = spareShape?.Resize(worldRadius) ?? new BallShape(worldRadius);
            spareShape = shape;
            shape = resized;
        }

        return shape;
    }
}
