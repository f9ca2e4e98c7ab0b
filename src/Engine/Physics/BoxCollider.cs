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
    private bool formConvex;

    public Vector3 Center
    {
        get => center;
        set
        {
            center = Finite(value, center);
            OnShapeChanged();
        }
    }

    public Vector3 Size
    {
        get => size;
        set
        {
            size = Finite(value, size);
            OnShapeChanged();
        }
    }

    public override Bounds Bounds => Transform.BoundsInWorld(new Bounds(center, size));

    private protected override Vector3 FormPosition => Transform.TransformPoint(center);

    private protected override Form? FindForm(in Stretch stretch, bool convex)
    {
        if (formSize.Equals(size) && formConvex == convex && formStretch.IsNear(stretch)) return form;
        formSize = size;
        formConvex = convex;
        formStretch = stretch;
        return form = Make(stretch, convex);
    }

    private Form? Make(in Stretch stretch, bool convex)
    {
        if (stretch.IsSkewed) return MeshForms.OfBox(size, stretch, convex);

        var half = System.Numerics.Vector3.Abs(size * 0.5f * stretch.Scale);
        if (MathF.Max(half.X, MathF.Max(half.Y, half.Z)) < Form.Thinnest) return null;
        return new BoxForm(System.Numerics.Vector3.Max(half, new System.Numerics.Vector3(Form.Thinnest)));
    }
}
