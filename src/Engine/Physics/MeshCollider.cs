using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Either the triangles of a mesh, which are solid on their front only, or, if convex, the hull round all vertices. Triggers and
/// bodies moved by forces always use the hull.
/// </summary>
public sealed class MeshCollider : Collider
{
    [Stored] private Mesh? mesh;
    [Stored] private bool convex;
    private BendingForm? bending;

    /// <summary>Set it again after the mesh has changed.</summary>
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
        mesh == null ? new Bounds(Transform.Position, Vector3.Zero) : Transform.BoundsInWorld(MeshForms.BoundsOf(mesh));

    /// <summary>Takes a mesh that changes in every step, without allocating new memory each time.</summary>
    public void Follow(Mesh bent)
    {
        bending ??= new BendingForm();
        Mesh = bent;
    }

    private protected override Form? FindForm(in Stretch stretch, bool convex)
    {
        if (mesh == null) return null;
        var use = convex ? MeshUse.Hull : this.convex ? MeshUse.HullSides : MeshUse.Triangles;
        return bending != null && use == MeshUse.Triangles ? bending.Of(mesh, stretch) : MeshForms.Of(mesh, stretch, use, Solid?.Form);
    }
}
