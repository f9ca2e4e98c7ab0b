using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Applies deformers to the mesh on the same object. This happens in physics steps, so that objects standing on the mesh move smoothly
/// with it.
/// </summary>
public sealed class Deformable : Component
{
    private Vector3[] originalVertices = [];
    private Vector3[] deformedVertices = [];
    private Vector3[] normals = [];
    private Mesh? deformedMesh;

    public List<IDeformer> Deformers { get; } = [];

    /// <summary>The collider that follows the deformed mesh. If null, the deformation is only visual.</summary>
    [NotStored] public MeshCollider? Collider;

    /// <summary>Deforms the original mesh again in each step, and updates the collider.</summary>
    protected override void PhysicsStep()
    {
        if (GetComponent<MeshFilter>() is not { SharedMesh: not null } filter) return;

        // Starts over whenever the object gets another mesh.
        if (deformedMesh is null || !ReferenceEquals(filter.SharedMesh, deformedMesh)) deformedMesh = CopyMesh(filter);

        originalVertices.CopyTo(deformedVertices, 0);
        foreach (var deformer in Deformers) deformer.Deform(deformedVertices);
        deformedMesh.Vertices = deformedVertices;
        deformedMesh.RecalculateNormals(normals);
        deformedMesh.RecalculateBounds();
        if (Collider != null) Collider!.SetDynamicMesh(deformedMesh);
    }

    /// <summary>Gives the object its own copy of its mesh, and remembers the original shape.</summary>
    private Mesh CopyMesh(MeshFilter filter)
    {
        // A mesh that changes all the time can't be part of the level's static geometry.
        if (GetComponent<MeshRenderer>() is { } renderer) renderer.KeepsMoving = true;

        // The getter copies a shared mesh.
        var mesh = filter.Mesh;
        originalVertices = mesh.Vertices;
        deformedVertices = new Vector3[originalVertices.Length];
        normals = new Vector3[originalVertices.Length];
        return mesh;
    }
}
