/*
 * Supplies the collision shape of a box, built from its size and the object's stretch, and keeps
 * it until one of them or the demand for convexity changes. The centre only affects the shape's
 * position, so moving it needs no new shape.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

public sealed class BoxCollider : Collider
{
    [Stored] private Vector3 center;
    [Stored] private Vector3 size = Vector3.One;
    private CollisionShape? shape;
    private Vector3 shapeSize;
    private Stretch shapeStretch;
    private bool shapeIsConvex;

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

    private protected override Vector3 ShapePosition => Transform.TransformPoint(center);

    private protected override CollisionShape? UpdateShape(in Stretch stretch, bool mustBeConvex)
    {
        // A null result is kept too, so a box that is too small isn't tried again until an input
        // changes.
        if (shapeSize.Equals(size) && shapeIsConvex == mustBeConvex && shapeStretch.IsNear(stretch)) return shape;
        shapeSize = size;
        shapeIsConvex = mustBeConvex;
        shapeStretch = stretch;
        return shape = MakeShape(stretch, mustBeConvex);
    }

    private CollisionShape? MakeShape(in Stretch stretch, bool mustBeConvex)
    {
        // Half sizes alone can't describe a skewed box.
        if (stretch.IsSkewed) return ShapeCache.OfBox(size, stretch, mustBeConvex);

        var halfSize = System.Numerics.Vector3.Abs(size * 0.5f * stretch.Scale);
        // Null only if all three axes are too thin. Size (2, 0, 2) at scale 1 gives (1, 0, 1), and
        // the next line thickens y.
        if (MathF.Max(halfSize.X, MathF.Max(halfSize.Y, halfSize.Z)) < CollisionShape.MinThickness) return null;
        return new BoxShape(System.Numerics.Vector3.Max(halfSize, new System.Numerics.Vector3(CollisionShape.MinThickness)));
    }
}
