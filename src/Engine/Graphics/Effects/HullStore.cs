using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Stores meshes with all vertices at the same position joined into one, so that they can be enlarged without tearing at sharp edges.
/// </summary>
internal sealed class HullStore(GL gl) : GpuMeshStore(gl)
{
    protected override void Fill(GpuMesh hull, Mesh mesh)
    {
        var places = new Dictionary<Vector3, int>();
        var positions = new List<Vector3>();
        var sums = new List<Vector3>();
        var joined = new int[mesh.Vertices.Length];
        for (var i = 0; i < joined.Length; i++)
        {
            if (!places.TryGetValue(mesh.Vertices[i], out joined[i]))
            {
                joined[i] = places[mesh.Vertices[i]] = positions.Count;
                positions.Add(mesh.Vertices[i]);
                sums.Add(Vector3.Zero);
            }
        }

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
                if (normal.LengthSquared() < 1e-20f) continue;
                normal = Vector3.Normalize(normal);
                foreach (var corner in (ReadOnlySpan<int>)[a, b, c]) sums[corner] += normal;
                indices.AddRange([a, b, c]);
            }
        }

        var vertices = positions.Select((position, i) => new SurfaceVertex
        {
            Position = position,
            Normal = sums[i].LengthSquared() > 1e-12f ? Vector3.Normalize(sums[i]) : Vector3.UnitY,
        }).ToList();
        hull.Parts.Clear();
        hull.Parts.Add((0, indices.Count));
        hull.Fill(vertices, indices, hull.SourceVersion >= 0);
        hull.SourceVersion = mesh.Version;
    }
}
