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
    private const float LargestWithPrint = 160;
    private const float BlurRadius = 0.8f;

    private readonly Plan plan;

    /// <summary>All that the picture depends on.</summary>
    private sealed record Plan(
        float Height, Vector2 Corner, float Size, Vector3 Sun, PaperPrint Print, List<Vector3> Vertices, List<int> Indices)
    {
        public bool IsSameAs(Plan other) => this == other with { Vertices = Vertices, Indices = Indices }
            && Vertices.SequenceEqual(other.Vertices) && Indices.SequenceEqual(other.Indices);
    }

    private PaperSheet(Plan plan)
    {
        this.plan = plan;
        var (corner, size) = (plan.Corner, plan.Size);
        Texels = size <= LargestWithPrint ? 1024 : 512;
        Mapping = new Vector4(1 / size, 1 / size, -corner.X / size, -corner.Y / size);
        Data = new byte[Texels * Texels * 2];
    }

    public float Height => plan.Height;

    /// <summary>The number of texels on each side of the picture.</summary>
    public int Texels { get; }

    /// <summary>Scale and offset from world x and z to the picture.</summary>
    public Vector4 Mapping { get; }

    /// <summary>Shadow and print of each texel.</summary>
    public byte[] Data { get; }

    /// <summary>Only for large sheets, on which the print would get blurred: one repetition of it as a texture of its own.</summary>
    public byte[]? Tile { get; private set; }

    /// <param name="before">The previous sheet, if any. It is returned again if nothing has changed, as when a level restarts.</param>
    public static PaperSheet Draw(List<StagePart> parts, StageGeometry geometry, Vector3 towardsSun, PaperPrint print, PaperSheet? before)
    {
        var (min, max) = StagePart.Span(parts);
        var height = min.Y - BelowLowest;
        var size = MathF.Ceiling((MathF.Max(max.X - min.X, max.Z - min.Z) + 2 * Margin) / PaperPrints.Period) * PaperPrints.Period;
        var corner = new Vector2(MathF.Floor(min.X - Margin), MathF.Floor(min.Z - Margin));
        var plan = new Plan(height, corner, size, towardsSun, print, geometry.CasterVertices, [.. geometry.CasterIndices]);
        if (before != null && before.plan.IsSameAs(plan)) return before;

        var sheet = new PaperSheet(plan);
        var shadowTexels = sheet.Texels == 1024 ? 256 : 512;
        var shadow = ThrowShadow(geometry, towardsSun, height, corner, shadowTexels, size);
        if (size <= LargestWithPrint)
        {
            sheet.Fill(shadow, shadowTexels, PrintTile(print, (int)MathF.Ceiling(PaperPrints.Period * sheet.Texels / size)), size);
            return sheet;
        }

        sheet.Fill(shadow, shadowTexels, [0], size);
        sheet.Tile = [.. PrintTile(print, TileTexels).Select(ToByte)];
        return sheet;
    }

    /// <summary>Throws the triangles of all casters onto the sheet, along the light.</summary>
    private static TrackShadow ThrowShadow(StageGeometry geometry, Vector3 sun, float height, Vector2 corner, int texels, float size)
    {
        var shadow = new TrackShadow(texels);
        var indices = geometry.CasterIndices;
        for (var i = 0; i + 2 < indices.Count; i += 3) shadow.AddTriangle(Fall(indices[i]), Fall(indices[i + 1]), Fall(indices[i + 2]));
        shadow.Blur(Math.Max(1, (int)(BlurRadius * texels / size)));
        return shadow;

        Vector2 Fall(int vertex)
        {
            var point = geometry.CasterVertices[vertex];
            var drop = MathF.Max(point.Y - height, 0) / sun.Y;
            return (new Vector2(point.X - sun.X * drop, point.Z - sun.Z * drop) - corner) * (texels / size);
        }
    }

    /// <summary>One repetition of the print, each texel the mean of nine points.</summary>
    private static float[] PrintTile(PaperPrint print, int texels)
    {
        var tile = new float[texels * texels];
        var step = PaperPrints.Period / texels;
        Parallel.For(0, texels, y =>
        {
            for (var x = 0; x < texels; x++)
            {
                var sum = 0f;
                for (var i = 0; i < 9; i++) sum += PaperPrints.At(print, (x + (i % 3 + 0.5f) / 3) * step, (y + (i / 3 + 0.5f) / 3) * step);
                tile[y * texels + x] = sum / 9;
            }
        });
        return tile;
    }

    private void Fill(TrackShadow shadow, int shadowTexels, float[] tile, float size)
    {
        var tileTexels = (int)MathF.Sqrt(tile.Length);
        var tileStep = size / Texels * tileTexels / PaperPrints.Period;
        var shadowStep = shadowTexels / (float)Texels;
        Parallel.For(0, Texels, v =>
        {
            for (var u = 0; u < Texels; u++)
            {
                var at = (v * Texels + u) * 2;
                Data[at] = ToByte(shadow.At((u + 0.5f) * shadowStep, (v + 0.5f) * shadowStep) * 1.15f);
                Data[at + 1] = ToByte(tile[(int)(v * tileStep) % tileTexels * tileTexels + (int)(u * tileStep) % tileTexels]);
            }
        });
    }

    private static byte ToByte(float share) => (byte)Math.Clamp(255 * share, 0, 255);
}
