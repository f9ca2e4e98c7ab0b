using System.Runtime.InteropServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics.Solver;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Physics;

/// <summary>
/// The solver's form of a mesh that changes in every step. Two forms take turns: the solver uses one while the other is filled.
/// </summary>
internal sealed class BendingForm
{
    private readonly List<Vector3> vertices = [];
    private readonly List<Vector3> corners = [];
    private MeshForm current = new();
    private MeshForm spare = new();
    private (Mesh? Mesh, int Version, Stretch Stretch) builtFrom;

    /// <summary>Returns the mesh's present form, or null if none of its triangles has an area.</summary>
    public MeshForm? Update(Mesh mesh, in Stretch stretch)
    {
        var isUpToDate = ReferenceEquals(builtFrom.Mesh, mesh) && builtFrom.Version == mesh.Version && builtFrom.Stretch.IsNear(stretch);
        if (!isUpToDate) Rebuild(mesh, stretch);
        return current.Count > 0 ? current : null;
    }

    private void Rebuild(Mesh mesh, in Stretch stretch)
    {
        builtFrom = (mesh, mesh.Version, stretch);
        vertices.Clear();
        corners.Clear();
        foreach (var vertex in mesh.Vertices) vertices.Add(stretch.Apply(vertex));
        for (var subMesh = 0; subMesh < mesh.SubMeshCount; subMesh++)
            MeshForms.AddCorners(CollectionsMarshal.AsSpan(vertices), mesh.GetTriangles(subMesh), stretch.IsMirrored, corners);
        spare.Fill(CollectionsMarshal.AsSpan(corners));
        (current, spare) = (spare, current);
    }
}
