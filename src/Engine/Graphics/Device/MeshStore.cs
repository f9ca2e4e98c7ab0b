using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>Keeps the meshes of things outside the stage (a level's still geometry) on the graphics card while they are drawn.</summary>
internal sealed class MeshStore(GL gl) : GpuMeshStore(gl)
{
    /// <summary>For meshes without texture coordinates: the middle of a tile, so that no seam shows.</summary>
    private static readonly Vector2 noPicture = new(0.5f, 0.5f);

    private readonly List<SurfaceVertex> vertices = [];
    private readonly List<int> indices = [];

    protected override void Fill(GpuMesh stored, Mesh mesh)
    {
        var changesOften = stored.SourceVersion >= 0;
        stored.SourceVersion = mesh.Version;
        vertices.Clear();
        indices.Clear();
        stored.Parts.Clear();
        if (BoxMesh.Read(mesh) is { } box) BoxWriter.WriteStretchable(box, mesh.SubMeshCount, vertices, indices, stored.Parts);
        else Copy(mesh, stored);
        stored.Fill(vertices, indices, changesOften);
    }

    private void Copy(Mesh mesh, GpuMesh stored)
    {
        var normals = MeshNormals.Of(mesh);
        var uv = mesh.Uv;
        for (var i = 0; i < mesh.Vertices.Length; i++)
            vertices.Add(new SurfaceVertex
            {
                Position = mesh.Vertices[i],
                Normal = normals[i],
                Shadowed = 127,
                Tint = 128,
                Uv = i < uv.Length ? uv[i] : noPicture,
            });

        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            stored.Parts.Add((indices.Count, triangles.Length));
            indices.AddRange(triangles);
        }
    }
}
