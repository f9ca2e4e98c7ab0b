using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Joins several meshes into one, each at its own position.</summary>
internal sealed class MeshJoiner
{
    private readonly List<Vector3> vertices = [], normals = [];

    /// <summary>Triangle indices of each material.</summary>
    private readonly List<List<int>> subMeshes = [];

    /// <summary>Adds a copy of a mesh to the joined one.</summary>
    /// <param name="subMesh">Index of the material that the mesh gets in the joined one.</param>
    public MeshJoiner Add(Mesh mesh, Vector3 position, Quaternion rotation, Vector3? scale = null, int subMesh = 0)
    {
        var size = scale ?? Vector3.One;
        var first = vertices.Count;

        // Normals need the inverse scale to stay perpendicular to their surface.
        var normalScale = new Vector3(1 / size.x, 1 / size.y, 1 / size.z);
        foreach (var vertex in mesh.Vertices) vertices.Add(position + rotation * Vector3.Scale(vertex, size));
        foreach (var normal in mesh.Normals) normals.Add(rotation * Vector3.Scale(normal, normalScale).Normalized);
        while (subMeshes.Count <= subMesh) subMeshes.Add([]);
        subMeshes[subMesh].AddRange(mesh.Triangles.Select(corner => first + corner));
        return this;
    }

    public Mesh Join(string name)
    {
        var mesh = new Mesh(name) { Vertices = [.. vertices], Normals = [.. normals] };
        for (var i = 0; i < subMeshes.Count; i++) mesh.SetTriangles([.. subMeshes[i]], i);
        mesh.RecalculateBounds();
        return mesh;
    }
}
