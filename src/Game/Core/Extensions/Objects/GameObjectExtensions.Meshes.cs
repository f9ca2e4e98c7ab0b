using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Fills a mesh with the content of all others. Coordinates that are NaN become 0, in the other meshes too.</summary>
    /// <param name="mergeSubMeshes">Makes a single submesh of all; otherwise each mesh becomes a submesh.</param>
    public static Mesh Combine(this Mesh mesh, bool mergeSubMeshes, Mesh[] meshes)
    {
        foreach (var source in meshes)
            if (Array.Exists(source.Vertices, vertex => float.IsNaN(vertex.Sum())))
                source.Vertices = Array.ConvertAll(source.Vertices, WithoutNaN);

        var parts = new List<int[]>();
        var first = 0;
        foreach (var source in meshes)
        {
            var start = first;
            parts.Add(Array.ConvertAll(source.Triangles, index => index + start));
            first += source.Vertices.Length;
        }

        var vertices = Join(meshes, source => source.Vertices);
        var normals = Join(meshes, source => source.Normals);
        var uv = Join(meshes, source => source.Uv);
        mesh.Clear();
        mesh.Vertices = vertices;
        mesh.Normals = normals;
        mesh.Uv = uv;
        if (mergeSubMeshes) mesh.Triangles = [.. parts.SelectMany(part => part)];
        else for (var i = 0; i < parts.Count; i++) mesh.SetTriangles(parts[i], i);
        mesh.RecalculateBounds();
        return mesh;
    }

    private static Vector3 WithoutNaN(Vector3 v) =>
        new(float.IsNaN(v.x) ? 0 : v.x, float.IsNaN(v.y) ? 0 : v.y, float.IsNaN(v.z) ? 0 : v.z);

    /// <summary>Joins one array of each mesh. A mesh without it gets zeros, but if all are without it, the result is empty.</summary>
    private static T[] Join<T>(Mesh[] meshes, Func<Mesh, T[]> read) => Array.TrueForAll(meshes, mesh => read(mesh).Length == 0)
        ? []
        : [.. meshes.SelectMany(mesh => read(mesh).Length > 0 ? read(mesh) : new T[mesh.Vertices.Length])];
}
