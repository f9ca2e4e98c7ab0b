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
    private MeshForm held = new();
    private MeshForm spare = new();
    private (Mesh? Mesh, int Version, Stretch Stretch) source;

    public MeshForm? Of(Mesh mesh, in Stretch stretch)
    {
        var isKnown = ReferenceEquals(source.Mesh, mesh) && source.Version == mesh.Version && source.Stretch.IsNear(stretch);
        if (!isKnown) Follow(mesh, stretch);
        return held.Count > 0 ? held : null;
    }

    private void Follow(Mesh mesh, in Stretch stretch)
    {
        source = (mesh, mesh.Version, stretch);
        vertices.Clear();
        corners.Clear();
        foreach (var vertex in mesh.Vertices) vertices.Add(stretch.Apply(vertex));
        for (var part = 0; part < mesh.SubMeshCount; part++)
            MeshForms.AddCorners(CollectionsMarshal.AsSpan(vertices), mesh.GetTriangles(part), stretch.IsMirrored, corners);
        spare.Fill(CollectionsMarshal.AsSpan(corners));
        (held, spare) = (spare, held);
    }
}
