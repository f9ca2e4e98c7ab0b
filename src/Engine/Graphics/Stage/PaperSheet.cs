using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The picture on the sheet below a level: the whole track's soft shadow and the chapter's print.</summary>
internal sealed class PaperSheet
{
    /// <summary>Texels across one repetition of the print, when it has a picture of its own.</summary>
    public const int TileTexels = 256;
    private const float Margin = 30;
    private const float BelowLowest = 11;

    /// <summary>The largest sheet whose picture shows the print sharply.</summary>
    private const float MaxSizeWithPrint = 160;
    private const float BlurRadius = 0.8f;
    private const float ShadowStrength = 1.15f;

    private readonly Plan plan;

    /// <summary>All that the picture depends on.</summary>
    private sealed record Plan(
        float Height, Vector2 Corner, float Size, Vector3 Sun, PaperPrint Print, List<Vector3> Vertices, List<int> Indices)
    {
        /// <summary>Compares the lists by what they hold. The record's own comparison would want the very same lists.</summary>
        public bool IsSameAs(Plan other)
        {
            var isSameWithoutLists = this == other with { Vertices = Vertices, Indices = Indices };
            return isSameWithoutLists && Vertices.SequenceEqual(other.Vertices) && Indices.SequenceEqual(other.Indices);
        }
    }

    private PaperSheet(Plan plan)
    {
        this.plan = plan;
        var (corner, size) = (plan.Corner, plan.Size);
        Texels = HasPrint ? 1024 : 512;
        Mapping = new Vector4(1 / size, 1 / size, -corner.X / size, -corner.Y / size);
        Data = new byte[Texels * Texels * 2];
    }

    public float Height => plan.Height;

    /// <summary>Whether the print is part of the picture. Otherwise it is a texture of its own, see <see cref="Tile"/>.</summary>
    private bool HasPrint => plan.Size <= MaxSizeWithPrint;

    /// <summary>The number of texels on each side of the picture.</summary>
    public int Texels { get; }

    /// <summary>Scale and offset from world x and z to the picture.</summary>
    public Vector4 Mapping { get; }

    /// <summary>Shadow and print of each texel.</summary>
    public byte[] Data { get; }

    /// <summary>
    /// One repetition of the print as a texture of its own. Only large sheets have it, because the print would be blurred on them.
    /// </summary>
    public byte[]? Tile { get; private set; }


    /// <summary>Draws the sheet below these parts of a level: as large as their shadow needs, and a little below the lowest.</summary>
    /// <param name="previous">The previous sheet, if any. It is returned again if nothing has changed, as when a level restarts.</param>
    public static PaperSheet Draw(List<StagePart> parts, StageGeometry geometry, Vector3 towardsSun, PaperPrint print, PaperSheet? previous)
    {
        var (min, max) = StagePart.BoxAround(parts);
        var height = min.Y - BelowLowest;

        // A whole number of repetitions, so that the print goes on evenly beyond the sheet's edges.
        var longestSide = MathF.Max(max.X - min.X, max.Z - min.Z) + 2 * Margin;
        var size = MathF.Ceiling(longestSide / PaperPrints.Period) * PaperPrints.Period;
        var corner = new Vector2(MathF.Floor(min.X - Margin), MathF.Floor(min.Z - Margin));
        var plan = new Plan(height, corner, size, towardsSun, print, geometry.CasterVertices, [.. geometry.CasterIndices]);
        if (previous != null && previous.plan.IsSameAs(plan)) return previous;

        var sheet = new PaperSheet(plan);
        var shadowTexels = sheet.HasPrint ? 256 : 512;
        var shadow = ThrowShadow(geometry, towardsSun, height, corner, shadowTexels, size);
        if (sheet.HasPrint)
        {
            var tileTexels = (int)MathF.Ceiling(PaperPrints.Period * sheet.Texels / size);
            sheet.Fill(shadow, shadowTexels, DrawTile(print, tileTexels), size);
            return sheet;
        }

        float[] emptyTile = [0];
        sheet.Fill(shadow, shadowTexels, emptyTile, size);
        sheet.Tile = [.. DrawTile(print, TileTexels).Select(ToByte)];
        return sheet;
    }

    /// <summary>Throws the triangles of all casters onto the sheet, along the light.</summary>
    private static TrackShadow ThrowShadow(StageGeometry geometry, Vector3 sun, float height, Vector2 corner, int texels, float size)
    {
        var shadow = new TrackShadow(texels);
        var indices = geometry.CasterIndices;
        for (var i = 0; i + 2 < indices.Count; i += 3)
            shadow.AddTriangle(ShadowOf(indices[i]), ShadowOf(indices[i + 1]), ShadowOf(indices[i + 2]));
        shadow.Blur(Math.Max(1, (int)(BlurRadius * texels / size)));
        return shadow;

        // The texel on which a vertex throws its shadow.
        Vector2 ShadowOf(int vertex)
        {
            var point = geometry.CasterVertices[vertex];
            var distance = MathF.Max(point.Y - height, 0) / sun.Y;
            var onSheet = new Vector2(point.X - sun.X * distance, point.Z - sun.Z * distance);
            return (onSheet - corner) * (texels / size);
        }
    }

    /// <summary>One repetition of the print, each texel the mean of nine points.</summary>
    private static float[] DrawTile(PaperPrint print, int texels)
    {
        var tile = new float[texels * texels];
        var step = PaperPrints.Period / texels;
        Parallel.For(0, texels, y =>
        {
            for (var x = 0; x < texels; x++)
            {
                var sum = 0f;
                for (var row = 0; row < 3; row++)
                    for (var column = 0; column < 3; column++)
                        sum += PaperPrints.At(print, (x + (column + 0.5f) / 3) * step, (y + (row + 0.5f) / 3) * step);
                tile[y * texels + x] = sum / 9;
            }
        });
        return tile;
    }

    /// <summary>Writes the shadow and the print into each texel of the picture.</summary>
    /// <param name="tile">The brightness of one repetition of the print, a square that is repeated all over the sheet.</param>
    private void Fill(TrackShadow shadow, int shadowTexels, float[] tile, float size)
    {
        // The steps say how far the next texel of the picture is away in the tile and in the shadow.
        var tileTexels = (int)MathF.Sqrt(tile.Length);
        var tileStep = size / Texels * tileTexels / PaperPrints.Period;
        var shadowStep = shadowTexels / (float)Texels;
        Parallel.For(0, Texels, v =>
        {
            for (var u = 0; u < Texels; u++)
            {
                var index = (v * Texels + u) * 2;
                Data[index] = ToByte(shadow.At((u + 0.5f) * shadowStep, (v + 0.5f) * shadowStep) * ShadowStrength);
                var tileRow = (int)(v * tileStep) % tileTexels;
                var tileColumn = (int)(u * tileStep) % tileTexels;
                Data[index + 1] = ToByte(tile[tileRow * tileTexels + tileColumn]);
            }
        });
    }

    private static byte ToByte(float fraction) => (byte)Math.Clamp(255 * fraction, 0, 255);
}
