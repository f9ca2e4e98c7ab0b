using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Puts meshes together.</summary>
internal static class MeshParts
{
    /// <summary>All parts of all meshes as one part.</summary>
    public static Mesh Merge(params IEnumerable<Mesh> meshes) => Combine(meshes, merge: true);

    /// <summary>Each mesh as a part of its own, for a material of its own, even an empty one.</summary>
    public static Mesh Stack(params IEnumerable<Mesh> meshes) => Combine(meshes, merge: false);

    private static Mesh Combine(IEnumerable<Mesh> meshes, bool merge)
    {
        var (vertices, normals, uv) = (new List<Vector3>(), new List<Vector3>(), new List<Vector2>());
        var parts = new List<List<int>>();
        if (merge) parts.Add([]);

        foreach (var mesh in meshes)
        {
            var first = vertices.Count;
            vertices.AddRange(mesh.Vertices.Select(Finite));
            normals.AddRange(mesh.Normals);
            uv.AddRange(mesh.Uv.Length > 0 ? mesh.Uv : new Vector2[mesh.Vertices.Length]);
            if (!merge) parts.Add([]);
            foreach (var corner in mesh.Triangles) parts[^1].Add(first + corner);
        }

        var whole = new Mesh { Vertices = [.. vertices], Normals = [.. normals], Uv = [.. uv] };
        for (var i = 0; i < parts.Count; i++) whole.SetTriangles([.. parts[i]], i);
        whole.RecalculateBounds();
        return whole;
    }

    private static Vector3 Finite(Vector3 vertex) =>
        vertex.IsFinite ? vertex : new Vector3(Finite(vertex.x), Finite(vertex.y), Finite(vertex.z));

    private static float Finite(float coordinate) => float.IsFinite(coordinate) ? coordinate : 0;
}
