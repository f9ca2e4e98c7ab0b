using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Triangles, solid on the side that they face; or, when convex, the hull round all vertices. As a trigger and on a body that forces move it is always the hull.</summary>
public sealed class MeshCollider : Collider
{
    [Stored] private Mesh? mesh;
    [Stored] private bool convex;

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

    public override Bounds Bounds => mesh == null ? new Bounds(Transform.Position, Vector3.Zero) : BoundsOf(MeshForms.BoundsOf(mesh));

    private protected override Form? FindForm(in Stretch stretch, bool convex) =>
        mesh == null ? null : MeshForms.Of(mesh, stretch, convex ? MeshUse.Hull : this.convex ? MeshUse.HullSides : MeshUse.Triangles);
}
