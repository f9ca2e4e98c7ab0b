using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Fills a mesh with the content of all others. Coordinates that are NaN become 0, in the other meshes too.</summary>
    /// <param name="mergeSubMeshes">Makes a single submesh of all; otherwise each mesh becomes a submesh.</param>
    public static Mesh Combine(this Mesh mesh, bool mergeSubMeshes, Mesh[] meshes)
    {
        foreach (var source in meshes)
            if (Array.Exists(source.Vertices, HasNaN)) source.Vertices = Array.ConvertAll(source.Vertices, WithoutNaN);

        var subMeshes = new List<int[]>();
        var vertexCount = 0;
        foreach (var source in meshes)
        {
            var firstVertex = vertexCount;
            subMeshes.Add(Array.ConvertAll(source.Triangles, index => index + firstVertex));
            vertexCount += source.Vertices.Length;
        }

        var vertices = Join(meshes, source => source.Vertices);
        var normals = Join(meshes, source => source.Normals);
        var uv = Join(meshes, source => source.Uv);
        mesh.Clear();
        mesh.Vertices = vertices;
        mesh.Normals = normals;
        mesh.Uv = uv;
        if (mergeSubMeshes)
        {
            mesh.Triangles = [.. subMeshes.SelectMany(triangles => triangles)];
        }
        else
        {
            for (var i = 0; i < subMeshes.Count; i++) mesh.SetTriangles(subMeshes[i], i);
        }

        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>A sum is NaN if one of its parts is.</summary>
    private static bool HasNaN(Vector3 v) => float.IsNaN(v.Sum());

    private static Vector3 WithoutNaN(Vector3 v) =>
        new(float.IsNaN(v.x) ? 0 : v.x, float.IsNaN(v.y) ? 0 : v.y, float.IsNaN(v.z) ? 0 : v.z);

    /// <summary>Joins one array of each mesh. A mesh without it gets zeros, but if all are without it, the result is empty.</summary>
    private static T[] Join<T>(Mesh[] meshes, Func<Mesh, T[]> read)
    {
        if (Array.TrueForAll(meshes, mesh => read(mesh).Length == 0)) return [];

        var joined = new List<T>();
        foreach (var mesh in meshes)
        {
            var values = read(mesh);
            joined.AddRange(values.Length > 0 ? values : new T[mesh.Vertices.Length]);
        }

        return [.. joined];
    }
}
