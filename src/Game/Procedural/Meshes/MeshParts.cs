using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Puts meshes together, and cuts them.</summary>
internal static class MeshParts
{
    /// <summary>Merges all submeshes of all meshes into one.</summary>
    public static Mesh Merge(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: true, [.. meshes]);

    /// <summary>Makes each mesh, even an empty one, a submesh with a material of its own.</summary>
    public static Mesh AsSubMeshes(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: false, [.. meshes]);

    /// <summary>Returns the part of a mesh above a height, without texture coordinates. It is open at the bottom.</summary>
    public static Mesh Above(Mesh mesh, float height)
    {
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var subMeshes = Enumerable.Range(0, mesh.SubMeshCount).Select(_ => new List<int>()).ToArray();
        for (var subMesh = 0; subMesh < subMeshes.Length; subMesh++)
            foreach (var triangle in mesh.GetTriangles(subMesh).Chunk(3))
            {
                var corners = Array.ConvertAll(triangle, i => new CutCorner(mesh.Vertices[i], mesh.Normals[i], default));
                var heights = Array.ConvertAll(corners, corner => corner.Position.y - height);
                if (CutPolygon.Create(corners, subMesh) is not { } polygon) continue;

                var first = vertices.Count;
                var above = polygon.Split(heights).Front.Corners;
                vertices.AddRange(above.Select(corner => corner.Position));
                normals.AddRange(above.Select(corner => corner.Normal));
                for (var i = 1; i + 1 < above.Length; i++) subMeshes[subMesh].AddRange(first, first + i, first + i + 1);
            }

        var rest = new Mesh(mesh.Name) { Vertices = [.. vertices], Normals = [.. normals] };
        for (var i = 0; i < subMeshes.Length; i++) rest.SetTriangles([.. subMeshes[i]], i);
        rest.RecalculateBounds();
        return rest;
    }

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
