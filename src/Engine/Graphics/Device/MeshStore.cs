using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Caches the meshes of all objects outside the stage (a level's static geometry) on the graphics card.</summary>
internal sealed class MeshStore(GL gl) : GpuMeshStore(gl)
{
    /// <summary>The texture coordinates for meshes without any. Seams between tiles don't show there.</summary>
    private static readonly Vector2 middleOfTile = new(0.5f, 0.5f);

    private readonly List<SurfaceVertex> vertices = [];
    private readonly List<int> indices = [];

    protected override void Fill(GpuMesh stored, Mesh mesh)
    {
        // A mesh that has changed once will probably change again.
        var changesOften = stored.SourceVersion >= 0;
        stored.SourceVersion = mesh.Version;
        vertices.Clear();
        indices.Clear();
        stored.Parts.Clear();
        var box = BoxMesh.Read(mesh);
        stored.TileFit = box != null ? FitTiles(box) : InstanceData.UnchangedUv;
        if (box != null) BoxWriter.WriteStretchable(box, mesh.SubMeshCount, vertices, indices, stored.Parts);
        else CopyMesh(mesh, stored.Parts);
        stored.Fill(vertices, indices, changesOften);
    }

    /// <summary>Fits a whole number of tiles on the top of a box. The seams at its edges lie in the bevel, where they don't show.</summary>
    private static Vector4 FitTiles(BoxMesh box)
    {
        const int topFace = 3;
        var uv = box.FaceUvs[topFace];
        var end = uv.Origin + uv.AlongFirst + uv.AlongSecond;
        var (factorX, offsetX) = Fit(uv.Origin.X, end.X);
        var (factorY, offsetY) = Fit(uv.Origin.Y, end.Y);
        return new Vector4(factorX, factorY, offsetX, offsetY);

        static (float Factor, float Offset) Fit(float from, float to)
        {
            // Usually, texture coordinates grow by 1 for each TileSize.
            var length = MathF.Abs(to - from) * FloorTiles.TileSize;
            if (length == 0) return (1, 0);
            var tiles = FloorTiles.CountTiles(length);
            var bevel = BoxMesh.BevelWidth / length * tiles;
            var factor = (tiles - 2 * bevel) / MathF.Abs(to - from);
            return (factor, bevel - MathF.Min(from, to) * factor);
        }
    }

    /// <summary>Adds the vertices and triangles of a mesh to the lists for the upload.</summary>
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
