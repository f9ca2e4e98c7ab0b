using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Caches meshes for outlines on the graphics card. All vertices at the same position are merged, so that no gaps open at sharp edges when
/// the mesh is enlarged.
/// </summary>
internal sealed class HullStore(GL gl) : GpuMeshStore(gl)
{
    /// <summary>Merges all vertices at the same position into one with the mean of their normals, and uploads the result.</summary>
    protected override void Fill(GpuMesh hull, Mesh mesh)
    {
        // For each vertex of the mesh, the index of its merged vertex.
        var merged = new int[mesh.Vertices.Length];
        var positions = new List<Vector3>();
        var indexAt = new Dictionary<Vector3, int>();
        for (var i = 0; i < merged.Length; i++)
        {
            Vector3 position = mesh.Vertices[i];
            if (!indexAt.TryGetValue(position, out var index))
            {
                index = positions.Count;
                indexAt[position] = index;
                positions.Add(position);
            }

            merged[i] = index;
        }

        // For each merged vertex, the sum of the normals of its triangles.
        var normalSums = new Vector3[positions.Count];
        var indices = new List<int>();
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
            {
                var a = merged[triangles[i]];
                var b = merged[triangles[i + 1]];
                var c = merged[triangles[i + 2]];
                var normal = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
                var hasNoArea = normal.LengthSquared() < 1e-20f;
                if (hasNoArea) continue;
                normal = Vector3.Normalize(normal);
                normalSums[a] += normal;
                normalSums[b] += normal;
                normalSums[c] += normal;
                indices.AddRange([a, b, c]);
            }
        }

        var vertices = new List<SurfaceVertex>();
        for (var i = 0; i < positions.Count; i++)
        {
            var hasNormal = normalSums[i].LengthSquared() > 1e-12f;
            var normal = hasNormal ? Vector3.Normalize(normalSums[i]) : Vector3.UnitY;
            vertices.Add(new SurfaceVertex { Position = positions[i], Normal = normal });
        }

        hull.Parts.Clear();
        hull.Parts.Add((0, indices.Count));

        // A mesh that has changed once will probably change again.
        var changesOften = hull.SourceVersion >= 0;
        hull.Fill(vertices, indices, changesOften);
        hull.SourceVersion = mesh.Version;
    }
}
