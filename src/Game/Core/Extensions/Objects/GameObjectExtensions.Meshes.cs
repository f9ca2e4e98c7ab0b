using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Fills a mesh with all others. Places in them that are not numbers become 0.</summary>
    /// <param name="mergeSubMeshes">One part for all; else a part for each.</param>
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

    /// <summary>A mesh that lacks what others have gets zeros; what all lack stays away.</summary>
    private static T[] Join<T>(Mesh[] meshes, Func<Mesh, T[]> read) => Array.TrueForAll(meshes, mesh => read(mesh).Length == 0)
        ? []
        : [.. meshes.SelectMany(mesh => read(mesh).Length > 0 ? read(mesh) : new T[mesh.Vertices.Length])];
}
