using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Lets deformers bend the mesh on the same object. The mesh changes in physics steps, so that whatever stands on it rises and
/// falls evenly.
/// </summary>
public sealed class Deformable : Component
{
    private Vector3[] original = [];
    private Vector3[] bent = [];
    private Vector3[] normals = [];
    private Mesh? own;

    public List<IDeformer> Deformers { get; } = [];

    /// <summary>Gets the shape of the bent mesh. If null, the mesh only looks bent.</summary>
    [NotStored] public MeshCollider? Collider;

    protected override void PhysicsStep()
    {
        if (GetComponent<MeshFilter>() is not { SharedMesh: not null } filter) return;
        if (!ReferenceEquals(filter.SharedMesh, own))
        {
            if (GetComponent<MeshRenderer>() is { } renderer) renderer.Restless = true;
            own = filter.Mesh;
            original = own.Vertices;
            bent = new Vector3[original.Length];
            normals = new Vector3[bent.Length];
        }

        original.CopyTo(bent, 0);
        foreach (var deformer in Deformers) deformer.Deform(bent);
        own.Vertices = bent;
        own.RecalculateNormals(normals);
        own.RecalculateBounds();
        if (Collider != null) Collider!.Follow(own);
    }
}
