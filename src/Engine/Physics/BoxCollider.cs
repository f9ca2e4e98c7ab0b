using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

public sealed class BoxCollider : Collider
{
    [Stored] private Vector3 center;
    [Stored] private Vector3 size = Vector3.One;
    private Form? form;
    private Vector3 formSize;
    private Stretch formStretch;
    private bool formIsConvex;

    public Vector3 Center
    {
        get => center;
        set
        {
            center = FiniteOr(value, center);
            OnShapeChanged();
        }
    }

    public Vector3 Size
    {
        get => size;
        set
        {
            size = FiniteOr(value, size);
            OnShapeChanged();
        }
    }

    public override Bounds Bounds => Transform.BoundsInWorld(new Bounds(center, size));

    private protected override Vector3 FormPosition => Transform.TransformPoint(center);

    private protected override Form? UpdateForm(in Stretch stretch, bool mustBeConvex)
    {
        if (formSize.Equals(size) && formIsConvex == mustBeConvex && formStretch.IsNear(stretch)) return form;
        formSize = size;
        formIsConvex = mustBeConvex;
        formStretch = stretch;
        return form = MakeForm(stretch, mustBeConvex);
    }

    private Form? MakeForm(in Stretch stretch, bool mustBeConvex)
    {
        if (stretch.IsSkewed) return MeshForms.OfBox(size, stretch, mustBeConvex);

        var halfSize = System.Numerics.Vector3.Abs(size * 0.5f * stretch.Scale);
        if (MathF.Max(halfSize.X, MathF.Max(halfSize.Y, halfSize.Z)) < Form.MinThickness) return null;
        return new BoxForm(System.Numerics.Vector3.Max(halfSize, new System.Numerics.Vector3(Form.MinThickness)));
    }
}
