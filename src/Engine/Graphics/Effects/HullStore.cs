using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Stores meshes with all vertices at the same position joined into one, so that they can be enlarged without tearing at sharp edges.
/// </summary>
internal sealed class HullStore(GL gl) : GpuMeshStore(gl)
{
    /// <summary>
    /// Copies a mesh for its outline. Vertices at the same position become one, with the mean of their normals, so that the mesh has no
    /// gaps when each vertex moves outwards.
    /// </summary>
    protected override void Fill(GpuMesh hull, Mesh mesh)
    {
        // For each vertex of the mesh, the index of the joined vertex at its position.
        var joined = new int[mesh.Vertices.Length];
        var positions = new List<Vector3>();
        var indexAt = new Dictionary<Vector3, int>();
        for (var i = 0; i < joined.Length; i++)
        {
            Vector3 position = mesh.Vertices[i];
            if (!indexAt.TryGetValue(position, out var index))
            {
                index = positions.Count;
                indexAt[position] = index;
                positions.Add(position);
            }

            joined[i] = index;
        }

        // The sum of the normals of all triangles that meet at each joined vertex.
        var normalSums = new Vector3[positions.Count];
        var indices = new List<int>();
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
            {
                var a = joined[triangles[i]];
                var b = joined[triangles[i + 1]];
                var c = joined[triangles[i + 2]];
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

        // If the mesh has changed once, it probably will again.
        var changesOften = hull.SourceVersion >= 0;
        hull.Fill(vertices, indices, changesOften);
        hull.SourceVersion = mesh.Version;
    }
}
