using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A solid ball. Its radius in the world grows with the largest axis of the scale.</summary>
public sealed class SphereCollider : Collider
{
    /// <summary>A ball that turns has a slightly different scale after each step. Up to this fraction, it keeps its form.</summary>
    private const float ScaleRounding = 1e-5f;

    [Stored] private Vector3 center;
    [Stored] private float radius = 0.5f;
    private BallForm? form;

    /// <summary>
    /// The solver only notices a new size if it gets another form. So two forms take turns, which makes no garbage while a sphere grows.
    /// </summary>
    private BallForm? spare;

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
        new(FormPosition, Vector3.One * (2 * MathF.Abs(radius) * Stretch.Of(Transform, Transform.Rotation).Largest));

    private protected override Vector3 FormPosition => Transform.TransformPoint(center);

    private protected override Form? UpdateForm(in Stretch stretch, bool mustBeConvex)
    {
        var worldRadius = MathF.Abs(radius) * stretch.Largest;
        if (worldRadius < Form.MinThickness) return null;

        if (form == null || MathF.Abs(form.Radius - worldRadius) > ScaleRounding * worldRadius)
        {
            var resized = spare?.Resize(worldRadius) ?? new BallForm(worldRadius);
            spare = form;
            form = resized;
        }

        return form;
    }
}
