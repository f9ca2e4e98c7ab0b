using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Puts meshes together.</summary>
internal static class MeshParts
{
    /// <summary>Merges all submeshes of all meshes into one.</summary>
    public static Mesh Merge(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: true, [.. meshes]);

    /// <summary>Makes each mesh, even an empty one, a submesh with a material of its own.</summary>
    public static Mesh AsSubMeshes(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: false, [.. meshes]);

    /// <summary>Closes the end of a pipe.</summary>
    /// <param name="ring">The last point repeats the first.</param>
    public static Mesh Lid(Vector3[] ring, Vector3 outwards)
    {
        var triangles = new List<int>();
        for (var i = 1; i < ring.Length - 2; i++)
        {
            var facesOut = Vector3.Dot(Vector3.Cross(ring[i] - ring[0], ring[i + 1] - ring[0]), outwards) > 0;
            triangles.AddRange(facesOut ? [0, i, i + 1] : [0, i + 1, i]);
        }

        return new Mesh { Vertices = ring, Normals = [.. Enumerable.Repeat(outwards.Normalized, ring.Length)], Triangles = [.. triangles] };
    }
}
