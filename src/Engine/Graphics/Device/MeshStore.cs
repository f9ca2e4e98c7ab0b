using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>Keeps the meshes of things outside the stage (a level's still geometry) on the graphics card while they are drawn.</summary>
internal sealed class MeshStore(GL gl) : GpuMeshStore(gl)
{
    /// <summary>For meshes without texture coordinates, because no seam shows there.</summary>
    private static readonly Vector2 middleOfTile = new(0.5f, 0.5f);

    private readonly List<SurfaceVertex> vertices = [];
    private readonly List<int> indices = [];

    protected override void Fill(GpuMesh stored, Mesh mesh)
    {
        // If the mesh has changed once, it probably will again.
        var changesOften = stored.SourceVersion >= 0;
        stored.SourceVersion = mesh.Version;
        vertices.Clear();
        indices.Clear();
        stored.Parts.Clear();
        if (BoxMesh.Read(mesh) is { } box) BoxWriter.WriteStretchable(box, mesh.SubMeshCount, vertices, indices, stored.Parts);
        else CopyMesh(mesh, stored.Parts);
        stored.Fill(vertices, indices, changesOften);
    }

    /// <summary>Adds the vertices and triangles of a mesh to those that are about to be uploaded.</summary>
    private void CopyMesh(Mesh mesh, List<(int Start, int Count)> parts)
    {
        var normals = MeshNormals.Of(mesh);
        var uv = mesh.Uv;
        for (var i = 0; i < mesh.Vertices.Length; i++)
            vertices.Add(new SurfaceVertex
            {
                Position = mesh.Vertices[i],
                Normal = normals[i],
                Shadowed = SurfaceVertex.GetsShadows,
                Tint = SurfaceVertex.Untinted,
                Uv = i < uv.Length ? uv[i] : middleOfTile,
            });

        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            parts.Add((indices.Count, triangles.Length));
            indices.AddRange(triangles);
        }
    }
}
