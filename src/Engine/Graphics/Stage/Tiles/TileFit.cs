using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Scales the texture coordinates of a curved surface, so that a whole number of tiles fits on it in both directions.</summary>
internal readonly struct TileFit
{
    private readonly Vector2 start;
    private readonly Vector2 scale;

    public static TileFit None { get; } = new(Vector2.Zero, Vector2.One);

    private TileFit(Vector2 start, Vector2 scale) => (this.start, this.scale) = (start, scale);

    /// <summary>Measures a surface, and fits a whole number of tiles on it.</summary>
    /// <param name="subMesh">The submesh that gets the tiles.</param>
    /// <param name="objectScale">The object's scale along each axis of the mesh.</param>
    public TileFit(Mesh mesh, int subMesh, Vector3 objectScale) : this(Vector2.Zero, Vector2.One)
    {
        mesh = mesh.CutFrom ?? mesh;
        if (mesh.Uv.Length != mesh.Vertices.Length || subMesh >= mesh.SubMeshCount) return;
        var triangles = mesh.GetTriangles(subMesh);
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);

        // Computes the mean distance on the surface over which u and v change by 1. Each triangle is weighted by its area in the texture.
        var weightedLengths = Vector2.Zero;
        var totalWeight = 0f;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = triangles[i];
            var b = triangles[i + 1];
            var c = triangles[i + 2];
            Vector2 uv = mesh.Uv[a], uvToB = mesh.Uv[b] - mesh.Uv[a], uvToC = mesh.Uv[c] - mesh.Uv[a];
            low = Vector2.Min(low, Vector2.Min(uv, Vector2.Min(uv + uvToB, uv + uvToC)));
            high = Vector2.Max(high, Vector2.Max(uv, Vector2.Max(uv + uvToB, uv + uvToC)));
            var area = uvToB.X * uvToC.Y - uvToB.Y * uvToC.X;
            if (MathF.Abs(area) < 1e-9f) continue;

            // Solves toB = uvToB.X * tangent + uvToB.Y * bitangent, and the same for C.
            var toB = (Vector3)(mesh.Vertices[b] - mesh.Vertices[a]) * objectScale;
            var toC = (Vector3)(mesh.Vertices[c] - mesh.Vertices[a]) * objectScale;
            var tangent = (toB * uvToC.Y - toC * uvToB.Y) / area;
            var bitangent = (toC * uvToB.X - toB * uvToC.X) / area;
            weightedLengths += new Vector2(tangent.Length(), bitangent.Length()) * MathF.Abs(area);
            totalWeight += MathF.Abs(area);
        }

        if (totalWeight == 0) return;
        var range = Vector2.Max(high - low, new Vector2(1e-6f));
        var size = weightedLengths / totalWeight * range;
        start = low;
        scale = new Vector2(FloorTiles.CountTiles(size.X), FloorTiles.CountTiles(size.Y)) / range;
    }

    public Vector2 Apply(Vector2 uv) => (uv - start) * scale;
}
