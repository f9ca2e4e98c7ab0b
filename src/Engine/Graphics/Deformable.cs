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
    private Vector3[] originalVertices = [];
    private Vector3[] bentVertices = [];
    private Vector3[] normals = [];
    private Mesh? bentMesh;

    public List<IDeformer> Deformers { get; } = [];

    /// <summary>Gets the shape of the bent mesh. If null, the mesh only looks bent.</summary>
    [NotStored] public MeshCollider? Collider;

    /// <summary>Bends the original mesh anew in each step, and the collider with it.</summary>
    protected override void PhysicsStep()
    {
        if (GetComponent<MeshFilter>() is not { SharedMesh: not null } filter) return;

        // Begins anew whenever the object gets another mesh.
        if (bentMesh is null || !ReferenceEquals(filter.SharedMesh, bentMesh)) bentMesh = TakeMesh(filter);

        originalVertices.CopyTo(bentVertices, 0);
        foreach (var deformer in Deformers) deformer.Deform(bentVertices);
        bentMesh.Vertices = bentVertices;
        bentMesh.RecalculateNormals(normals);
        bentMesh.RecalculateBounds();
        if (Collider != null) Collider!.Follow(bentMesh);
    }

    /// <summary>Gives the object a copy of its mesh that may be bent, and remembers the original shape.</summary>
    private Mesh TakeMesh(MeshFilter filter)
    {
        // Something that bends all the time can't be part of the level's still geometry.
        if (GetComponent<MeshRenderer>() is { } renderer) renderer.KeepsMoving = true;
        var mesh = filter.Mesh;
        originalVertices = mesh.Vertices;
        bentVertices = new Vector3[originalVertices.Length];
        normals = new Vector3[originalVertices.Length];
        return mesh;
    }
}
