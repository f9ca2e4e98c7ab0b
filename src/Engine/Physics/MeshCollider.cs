using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Uses the triangles of a mesh, which are one-sided, or its convex hull if <see cref="Convex"/> is set. Triggers and dynamic bodies always
/// use the hull.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Stored] private Mesh? mesh;
    [Stored] private bool convex;
    private BendingShape? bendingShape;

    /// <summary>Has to be set again after the mesh has changed.</summary>
    public Mesh? Mesh
    {
        get => mesh;
        set
        {
            mesh = value;
            OnShapeChanged();
        }
    }

    public bool Convex
    {
        get => convex;
        set
        {
            convex = value;
            OnShapeChanged();
        }
    }

    public override Bounds Bounds =>
        mesh == null ? new Bounds(Transform.Position, Vector3.Zero) : Transform.BoundsInWorld(ShapeCache.BoundsOf(mesh));

    /// <summary>Sets a mesh that changes in every step. The collider then reuses its memory.</summary>
    public void SetDynamicMesh(Mesh bent)
    {
        bendingShape ??= new BendingShape();
        Mesh = bent;
    }

    private protected override CollisionShape? UpdateShape(in Stretch stretch, bool mustBeConvex)
    {
        if (mesh == null) return null;
        if (mustBeConvex) return ShapeCache.Of(mesh, stretch, MeshUse.Hull, Solid?.Shape);
        if (convex) return ShapeCache.Of(mesh, stretch, MeshUse.HullTriangles, Solid?.Shape);
        return bendingShape != null ? bendingShape.Update(mesh, stretch) : ShapeCache.Of(mesh, stretch, MeshUse.Triangles, Solid?.Shape);
    }
}
