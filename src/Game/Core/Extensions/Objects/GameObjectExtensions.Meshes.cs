using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Combines the source meshes into this one. Replaces NaN coordinates by 0, also in the source meshes themselves.</summary>
    /// <param name="mergeSubMeshes">Creates a single submesh. Otherwise, each source mesh becomes a submesh.</param>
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

    /// <summary>The sum is NaN if one of the components is.</summary>
    private static bool HasNaN(Vector3 v) => float.IsNaN(v.Sum());

    private static Vector3 WithoutNaN(Vector3 v) =>
        new(float.IsNaN(v.x) ? 0 : v.x, float.IsNaN(v.y) ? 0 : v.y, float.IsNaN(v.z) ? 0 : v.z);

    /// <summary>
    /// Concatenates a vertex attribute, such as the normals, of all meshes. A mesh without it gets zeros. If no mesh has it, the result is
    /// empty.
    /// </summary>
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
