using System.Runtime.InteropServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics.Solver;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Physics;

/// <summary>
/// The collision shape of a mesh that changes in every step. It is double-buffered: the solver uses one shape while the other is rebuilt.
/// </summary>
internal sealed class BendingShape
{
    private readonly List<Vector3> vertices = [];
    private readonly List<Vector3> corners = [];
    private MeshShape current = new();
    private MeshShape spare = new();
    private (Mesh? Mesh, int Version, Stretch Stretch) builtFrom;

    /// <summary>Returns the up-to-date shape, or null if none of the mesh's triangles has an area.</summary>
    public MeshShape? Update(Mesh mesh, in Stretch stretch)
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
            ShapeCache.AddCorners(CollectionsMarshal.AsSpan(vertices), mesh.GetTriangles(subMesh), stretch.IsMirrored, corners);

        // The solver still uses the current shape, so fill the spare one and swap them. The collider detects the change by comparing
        // references.
        spare.Fill(CollectionsMarshal.AsSpan(corners));
        (current, spare) = (spare, current);
    }
}
