using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The texture of the paper sheet below a level, with the soft shadow of the whole track and the chapter's print.</summary>
internal sealed class PaperSheet
{
    /// <summary>Width and height of <see cref="Tile"/> in texels.</summary>
    public const int TileTexels = 256;
    private const float Margin = 30;
    private const float DepthBelowTrack = 11;

    /// <summary>On sheets up to this size, the texture has enough texels to show the print sharply.</summary>
    private const float MaxSizeWithPrint = 160;
    private const float BlurRadius = 0.8f;
    private const float ShadowStrength = 1.15f;

    private readonly Plan plan;

    /// <summary>Everything that determines the content of the sheet.</summary>
    private sealed record Plan(
        float Height, Vector2 Corner, float Size, Vector3 Sun, PaperPrint Print, List<Vector3> Vertices, List<int> Indices)
    {
        /// <summary>Compares the elements of the lists. The equality of records compares only references to lists.</summary>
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
        Texels = HasPrintInData ? 1024 : 512;
        Mapping = new Vector4(1 / size, 1 / size, -corner.X / size, -corner.Y / size);
        Data = new byte[Texels * Texels * 2];
    }

    public float Height => plan.Height;

    /// <summary>Whether <see cref="Data"/> contains the print. Otherwise it is in <see cref="Tile"/>.</summary>
    private bool HasPrintInData => plan.Size <= MaxSizeWithPrint;

    /// <summary>Width and height of the texture in texels.</summary>
    public int Texels { get; }

    /// <summary>Converts world x and z to texture coordinates: x and y are the scale, z and w the offset.</summary>
    public Vector4 Mapping { get; }

    /// <summary>Two bytes for each texel: shadow and print.</summary>
    public byte[] Data { get; }

    /// <summary>
    /// One repetition of the print as a separate texture. Only for large sheets, because <see cref="Data"/> would show the print blurred.
    /// </summary>
    public byte[]? Tile { get; private set; }

    /// <summary>Draws the sheet below the given parts of a level.</summary>
    /// <param name="previous">The previous sheet, if any. It is returned again if nothing has changed, as when a level restarts.</param>
    public static PaperSheet Draw(List<StagePart> parts, StageGeometry geometry, Vector3 towardsSun, PaperPrint print, PaperSheet? previous)
    {
        var (min, max) = StagePart.BoxAround(parts);
        var height = min.Y - DepthBelowTrack;

        // A whole number of repetitions, so that the print continues evenly where the texture repeats beyond the sheet's edges.
        var longestSide = MathF.Max(max.X - min.X, max.Z - min.Z) + 2 * Margin;
        var size = MathF.Ceiling(longestSide / PaperPrints.Period) * PaperPrints.Period;
        var corner = new Vector2(MathF.Floor(min.X - Margin), MathF.Floor(min.Z - Margin));
        var plan = new Plan(height, corner, size, towardsSun, print, geometry.CasterVertices, [.. geometry.CasterIndices]);
        if (previous != null && previous.plan.IsSameAs(plan)) return previous;

        // The shadow is soft, so it needs fewer texels than the print. Sheets whose print is in Tile are larger and need more.
        var sheet = new PaperSheet(plan);
        var shadowTexels = sheet.HasPrintInData ? 256 : 512;
        var shadow = CastShadow(geometry, towardsSun, height, corner, shadowTexels, size);
        if (sheet.HasPrintInData)
        {
            var tileTexels = (int)MathF.Ceiling(PaperPrints.Period * sheet.Texels / size);
            sheet.Fill(shadow, shadowTexels, DrawTile(print, tileTexels), size);
        }
        else
        {
            float[] noPrint = [0];
            sheet.Fill(shadow, shadowTexels, noPrint, size);
            sheet.Tile = [.. DrawTile(print, TileTexels).Select(ToByte)];
        }

        return sheet;
    }

    /// <summary>Projects the triangles of all shadow casters onto the sheet, along the sunlight.</summary>
    private static TrackShadow CastShadow(StageGeometry geometry, Vector3 sun, float height, Vector2 corner, int texels, float size)
    {
        var shadow = new TrackShadow(texels);
        var indices = geometry.CasterIndices;
        for (var i = 0; i + 2 < indices.Count; i += 3)
            shadow.AddTriangle(Project(indices[i]), Project(indices[i + 1]), Project(indices[i + 2]));
        shadow.Blur(Math.Max(1, (int)(BlurRadius * texels / size)));
        return shadow;

        // Returns the position of a vertex's shadow, in texels.
        Vector2 Project(int vertex)
        {
            var point = geometry.CasterVertices[vertex];
            var distance = MathF.Max(point.Y - height, 0) / sun.Y;
            var onSheet = new Vector2(point.X - sun.X * distance, point.Z - sun.Z * distance);
            return (onSheet - corner) * (texels / size);
        }
    }

    /// <summary>Draws one repetition of the print, with nine samples per texel.</summary>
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

    /// <summary>Writes the shadow and the print into <see cref="Data"/>.</summary>
    /// <param name="tile">One repetition of the print: the brightness of a square that is repeated all over the sheet.</param>
    private void Fill(TrackShadow shadow, int shadowTexels, float[] tile, float size)
    {
        var tileTexels = (int)MathF.Sqrt(tile.Length);

        // The number of texels to advance in the tile and in the shadow for each texel of the sheet.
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
