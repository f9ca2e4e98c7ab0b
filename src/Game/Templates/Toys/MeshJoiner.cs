using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Joins several meshes into one, each at its own position.</summary>
internal sealed class MeshJoiner
{
    private readonly List<Vector3> vertices = [], normals = [];
    private readonly List<List<int>> parts = [];

    /// <param name="part">The index of the mesh's material in the joined mesh.</param>
    public MeshJoiner Add(Mesh mesh, Vector3 place, Quaternion turn, Vector3? scale = null, int part = 0)
    {
        var size = scale ?? Vector3.One;
        var first = vertices.Count;
        var flatter = new Vector3(1 / size.x, 1 / size.y, 1 / size.z);
        foreach (var vertex in mesh.Vertices) vertices.Add(place + turn * Vector3.Scale(vertex, size));
        foreach (var normal in mesh.Normals) normals.Add(turn * Vector3.Scale(normal, flatter).Normalized);
        while (parts.Count <= part) parts.Add([]);
        parts[part].AddRange(mesh.Triangles.Select(corner => first + corner));
        return this;
    }

    public Mesh Join(string name)
    {
        var mesh = new Mesh(name) { Vertices = [.. vertices], Normals = [.. normals] };
        for (var i = 0; i < parts.Count; i++) mesh.SetTriangles([.. parts[i]], i);
        mesh.RecalculateBounds();
        return mesh;
    }
}
