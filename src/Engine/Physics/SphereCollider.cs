using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Its world radius grows with the largest axis of the scale.</summary>
public sealed class SphereCollider : Collider
{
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
            center = Finite(value, center);
            OnShapeChanged();
        }
    }

    public float Radius
    {
        get => radius;
        set
        {
            radius = Finite(value, radius);
            OnShapeChanged();
        }
    }

    public override Bounds Bounds =>
        new(FormPosition, Vector3.One * (2 * MathF.Abs(radius) * Stretch.Of(Transform, Transform.Rotation).Largest));

    private protected override Vector3 FormPosition => Transform.TransformPoint(center);

    private protected override Form? FindForm(in Stretch stretch, bool convex)
    {
        var size = MathF.Abs(radius) * stretch.Largest;
        if (size < Form.Thinnest) return null;

        // A ball that turns has a slightly different scale after each step.
        if (form == null || MathF.Abs(form.Radius - size) > 1e-5f * size) (form, spare) = (spare?.Resize(size) ?? new BallForm(size), form);
        return form;
    }
}
