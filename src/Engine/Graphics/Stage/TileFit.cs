/*
 * Measures how long a textured surface is along u and v, and derives an offset and a factor that
 * turn its texture coordinates into tile counts. The constructor does all the measuring once;
 * Apply then only subtracts and multiplies. Surfaces that can't be measured keep the same identity
 * mapping as None.
 */
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Fits tiles of about two units onto a curved surface, so that a whole number of them runs along it and across it.</summary>
internal readonly struct TileFit
{
    private const float TileSize = 2;
    private readonly Vector2 start;
    private readonly Vector2 scale;

    public static TileFit None { get; } = new(Vector2.Zero, Vector2.One);

    private TileFit(Vector2 start, Vector2 scale) => (this.start, this.scale) = (start, scale);

    public TileFit(Mesh mesh, int[] triangles, Vector3 stretch) : this(Vector2.Zero, Vector2.One)
    {
        // Returning early is valid because the chained constructor has already set the identity
        // mapping.
        if (mesh.Uv.Length != mesh.Vertices.Length || triangles.Length == 0) return;
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        var lengths = Vector2.Zero;
        var weight = 0f;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = triangles[i];
            var b = triangles[i + 1];
            var c = triangles[i + 2];
            Vector2 uv = mesh.Uv[a], ab = mesh.Uv[b] - mesh.Uv[a], ac = mesh.Uv[c] - mesh.Uv[a];
            low = Vector2.Min(low, Vector2.Min(uv, Vector2.Min(uv + ab, uv + ac)));
            high = Vector2.Max(high, Vector2.Max(uv, Vector2.Max(uv + ab, uv + ac)));
            var area = ab.X * ac.Y - ab.Y * ac.X;
            // Dividing by a tiny area would blow up the lengths. The corners still count towards
            // low and high.
            if (MathF.Abs(area) < 1e-9f) continue;

            // How far the surface reaches for one unit along each texture axis.
            var wayB = (Vector3)(mesh.Vertices[b] - mesh.Vertices[a]) * stretch;
            var wayC = (Vector3)(mesh.Vertices[c] - mesh.Vertices[a]) * stretch;
            var along = ((wayB * ac.Y - wayC * ab.Y) / area).Length();
            var across = ((wayC * ab.X - wayB * ac.X) / area).Length();
            // Weighting by the absolute area lets mirrored triangles add to the mean instead of
            // cancelling out.
            lengths += new Vector2(along, across) * MathF.Abs(area);
            weight += MathF.Abs(area);
        }

        if (weight == 0) return;
        var range = Vector2.Max(high - low, new Vector2(1e-6f));
        var whole = lengths / weight * range / TileSize;
        start = low;
        // For example, 5.4 units give 2.7, so 3 tiles; with a range of 0.5 the scale is 6, and
        // Apply returns 0 to 3.
        scale = new Vector2(MathF.Max(1, MathF.Round(whole.X)), MathF.Max(1, MathF.Round(whole.Y))) / range;
    }

    public Vector2 Apply(Vector2 uv) => (uv - start) * scale;
}
