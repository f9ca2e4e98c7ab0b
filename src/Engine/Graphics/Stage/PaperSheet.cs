using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The picture on the sheet below a level: the whole track's soft shadow and the chapter's print.</summary>
internal sealed class PaperSheet
{
    private const float Margin = 30;
    private const float BelowLowest = 11;
    private const float DeepestBelowTops = 8;
    private const int ShadowTexels = 256;
    private const float BlurRadius = 0.8f;

    private PaperSheet(float height, Vector2 corner, float size, int texels)
    {
        (Height, Texels) = (height, texels);
        Mapping = new Vector4(1 / size, 1 / size, -corner.X / size, -corner.Y / size);
        Data = new byte[texels * texels * 2];
    }

    public float Height { get; }

    /// <summary>Across and along.</summary>
    public int Texels { get; }

    /// <summary>Scale and offset from world x and z to the picture.</summary>
    public Vector4 Mapping { get; }

    /// <summary>Shadow and print of each texel.</summary>
    public byte[] Data { get; }

    public static PaperSheet Draw(List<StagePart> parts, StageGeometry geometry, Vector3 towardsSun, PaperPrint print)
    {
        var (min, max, lowestTop) = (new Vector3(float.MaxValue), new Vector3(float.MinValue), float.MaxValue);
        foreach (var part in parts)
        {
            (min, max) = (Vector3.Min(min, part.Bounds.Min), Vector3.Max(max, part.Bounds.Max));
            lowestTop = MathF.Min(lowestTop, part.Bounds.Max.y);
        }

        var height = MathF.Max(min.Y, lowestTop - DeepestBelowTops) - BelowLowest;
        var size = MathF.Ceiling((MathF.Max(max.X - min.X, max.Z - min.Z) + 2 * Margin) / PaperPrints.Period) * PaperPrints.Period;
        var corner = new Vector2(MathF.Floor(min.X - Margin), MathF.Floor(min.Z - Margin));
        var sheet = new PaperSheet(height, corner, size, size <= 160 ? 1024 : 2048);
        var shadow = Blur(Shadow(geometry, towardsSun, height, corner, ShadowTexels / size), Math.Max(1, (int)(BlurRadius * ShadowTexels / size)));
        sheet.Fill(shadow, PrintTile(print, sheet.Texels / size), size);
        return sheet;
    }

    /// <summary>Throws the triangles of all casters onto the sheet, along the light.</summary>
    private static float[] Shadow(StageGeometry geometry, Vector3 sun, float height, Vector2 corner, float scale)
    {
        var shadow = new float[ShadowTexels * ShadowTexels];
        var indices = geometry.CasterIndices;
        for (var i = 0; i + 2 < indices.Count; i += 3)
            FillTriangle(shadow, Fall(indices[i]), Fall(indices[i + 1]), Fall(indices[i + 2]));
        return shadow;

        Vector2 Fall(int vertex)
        {
            var point = geometry.CasterVertices[vertex];
            var drop = MathF.Max(point.Y - height, 0) / sun.Y;
            return (new Vector2(point.X - sun.X * drop, point.Z - sun.Z * drop) - corner) * scale;
        }
    }

    private static void FillTriangle(float[] texels, Vector2 a, Vector2 b, Vector2 c)
    {
        var area = Cross(b - a, c - a);
        if (MathF.Abs(area) < 1e-6f) return;
        var (low, high) = (Vector2.Min(a, Vector2.Min(b, c)), Vector2.Max(a, Vector2.Max(b, c)));
        var (x0, x1) = (Math.Max((int)low.X, 0), Math.Min((int)high.X, ShadowTexels - 1));
        var (y0, y1) = (Math.Max((int)low.Y, 0), Math.Min((int)high.Y, ShadowTexels - 1));
        for (var y = y0; y <= y1; y++)
            for (var x = x0; x <= x1; x++)
            {
                var point = new Vector2(x + 0.5f, y + 0.5f);
                var (u, v) = (Cross(point - a, c - a) / area, Cross(b - a, point - a) / area);
                if (u >= 0 && v >= 0 && u + v <= 1) texels[y * ShadowTexels + x] = 1;
            }
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;

    /// <summary>Three runs of a plain mean in both directions look like a soft lens.</summary>
    private static float[] Blur(float[] texels, int radius)
    {
        for (var pass = 0; pass < 3; pass++)
        {
            texels = BlurRows(texels, radius, 1, ShadowTexels);
            texels = BlurRows(texels, radius, ShadowTexels, 1);
        }

        return texels;
    }

    private static float[] BlurRows(float[] texels, int radius, int step, int row)
    {
        var blurred = new float[texels.Length];
        Parallel.For(0, ShadowTexels, line =>
        {
            for (var i = 0; i < ShadowTexels; i++)
            {
                var sum = 0f;
                for (var k = -radius; k <= radius; k++) sum += texels[line * row + Math.Clamp(i + k, 0, ShadowTexels - 1) * step];
                blurred[line * row + i * step] = sum / (2 * radius + 1);
            }
        });
        return blurred;
    }

    /// <summary>One repetition of the print, each texel the mean of nine points.</summary>
    private static float[] PrintTile(PaperPrint print, float texelsPerUnit)
    {
        var size = (int)MathF.Ceiling(PaperPrints.Period * texelsPerUnit);
        var tile = new float[size * size];
        var texel = PaperPrints.Period / size;
        Parallel.For(0, size, y =>
        {
            for (var x = 0; x < size; x++)
            {
                var sum = 0f;
                for (var i = 0; i < 9; i++) sum += PaperPrints.At(print, (x + (i % 3 + 0.5f) / 3) * texel, (y + (i / 3 + 0.5f) / 3) * texel);
                tile[y * size + x] = sum / 9;
            }
        });
        return tile;
    }

    private void Fill(float[] shadow, float[] tile, float size)
    {
        var tileSize = (int)MathF.Sqrt(tile.Length);
        var perTexel = size / Texels * tileSize / PaperPrints.Period;
        var shadowStep = ShadowTexels / (float)Texels;
        Parallel.For(0, Texels, v =>
        {
            for (var u = 0; u < Texels; u++)
            {
                var at = (v * Texels + u) * 2;
                Data[at] = (byte)(255 * MathF.Min(1, Between(shadow, (u + 0.5f) * shadowStep - 0.5f, (v + 0.5f) * shadowStep - 0.5f) * 1.15f));
                var print = tile[(int)(v * perTexel) % tileSize * tileSize + (int)(u * perTexel) % tileSize];
                Data[at + 1] = (byte)Math.Clamp(255 * print, 0, 255);
            }
        });
    }

    private static float Between(float[] texels, float x, float y)
    {
        (x, y) = (Math.Clamp(x, 0, ShadowTexels - 1.001f), Math.Clamp(y, 0, ShadowTexels - 1.001f));
        var (i, k) = ((int)x, (int)y);
        var (dx, dy) = (x - i, y - k);
        var at = k * ShadowTexels + i;
        return (texels[at] * (1 - dx) + texels[at + 1] * dx) * (1 - dy) + (texels[at + ShadowTexels] * (1 - dx) + texels[at + ShadowTexels + 1] * dx) * dy;
    }
}
