using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Stores for each small cell of a level how much open space surrounds it and how much sunlight reaches it. With a single look-up, the
/// shaders get soft shadows and darker corners from it.
/// </summary>
internal sealed class LightVolume
{
    private const int MostCells = 14_000_000;
    private const int Block = 8;
    private const int OpennessReach = 7;
    private const int SunSteps = 44;
    private const float SunStep = 0.7f;

    private static readonly Vector3[] aroundDirections = RayFans.Around(40);

    /// <summary>Limits how many rows and points are marked, because things that overlap mark the same cells again and again.</summary>
    private readonly Allowance marking = new(30_000_000);
    private readonly bool[] solid;
    private readonly bool[] near;

    /// <summary>Which rows along x have something solid in them, or next to them. Most rows of a level don't, and are skipped.</summary>
    private readonly bool[] solidRows, nearRows;
    private readonly Vector3 towardsSun;

    private LightVolume(Vector3 origin, float cell, (int X, int Y, int Z) size, Vector3 towardsSun)
    {
        Origin = origin;
        Cell = cell;
        Size = size;
        this.towardsSun = towardsSun;
        solid = new bool[size.X * size.Y * size.Z];
        near = new bool[solid.Length];
        solidRows = new bool[size.Y * size.Z];
        nearRows = new bool[solidRows.Length];
        Data = new byte[solid.Length * 2];
    }

    public Vector3 Origin { get; }
    public float Cell { get; }
    public (int X, int Y, int Z) Size { get; }

    /// <summary>Two bytes for each cell: openness and sunlight. The cells are stored along x first, then y, then z.</summary>
    public byte[] Data { get; }

    /// <param name="before">The previous volume, if there is one. Cells far from any change take their light from it.</param>
    public static LightVolume Bake(List<StagePart> parts, Vector3 towardsSun, LightVolume? before)
    {
        var volume = Frame(parts, towardsSun);
        foreach (var part in parts)
            if (part.Casts && !volume.marking.IsUsedUp) volume.Mark(part);
        volume.FindNear();
        volume.Light(before);
        volume.FillSolid();
        return volume;
    }

    private static LightVolume Frame(List<StagePart> parts, Vector3 towardsSun)
    {
        var (min, max) = StagePart.Span(parts);
        min -= new Vector3(2);
        max += new Vector3(2, 4, 2);
        for (var cell = 0.5f; ; cell *= 2)
        {
            var step = cell * Block;
            var origin = new Vector3(MathF.Floor(min.X / step), MathF.Floor(min.Y / step), MathF.Floor(min.Z / step)) * step;
            var blocks = (max - origin) / step;
            var size = (Cells(blocks.X), Cells(blocks.Y), Cells(blocks.Z));
            if ((long)size.Item1 * size.Item2 * size.Item3 <= MostCells) return new LightVolume(origin, cell, size, towardsSun);
        }

        static int Cells(float blocks) => (int)MathF.Ceiling(MathF.Max(blocks, 1)) * Block;
    }

    private void Mark(StagePart part)
    {
        if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box)
        {
            var (from, to) = ((box.Min - Origin) / Cell, (box.Max - Origin) / Cell);
            var (x0, x1) = Range(from.X, to.X, Size.X);
            var (y0, y1) = Range(from.Y, to.Y, Size.Y);
            var (z0, z1) = Range(from.Z, to.Z, Size.Z);
            marking.Spend((long)(z1 - z0) * (y1 - y0));
            for (var z = z0; z < z1; z++)
                for (var y = y0; y < y1; y++) Array.Fill(solid, true, (z * Size.Y + y) * Size.X + x0, x1 - x0);
            return;
        }

        // Marks cells a little below the surface; otherwise slopes would show steps.
        SurfacePoints.Scatter(part, marking, point =>
        {
            var at = (point - new Vector3(0, 1.44f * Cell, 0) - Origin) / Cell;
            if (IsInside((int)at.X, (int)at.Y, (int)at.Z)) solid[Index((int)at.X, (int)at.Y, (int)at.Z)] = true;
        });
    }

    /// <summary>Thin things fill the cell below their top.</summary>
    private static (int From, int To) Range(float from, float to, int size)
    {
        var (low, high) = ((int)MathF.Round(from), (int)MathF.Round(to));
        if (low == high) low--;
        return (Math.Clamp(low, 0, size), Math.Clamp(high, Math.Clamp(low, 0, size), size));
    }

    private int Index(int x, int y, int z) => (z * Size.Y + y) * Size.X + x;

    private bool IsInside(int x, int y, int z) => (uint)x < (uint)Size.X && (uint)y < (uint)Size.Y && (uint)z < (uint)Size.Z;

    private bool IsSolid(Vector3 at)
    {
        var x = (int)MathF.Floor(at.X);
        var y = (int)MathF.Floor(at.Y);
        var z = (int)MathF.Floor(at.Z);
        return IsInside(x, y, z) && solid[Index(x, y, z)];
    }

    /// <summary>Only cells next to something solid need light of their own; all others are open.</summary>
    private void FindNear()
    {
        for (var row = 0; row < solidRows.Length; row++) solidRows[row] = solid.AsSpan(row * Size.X, Size.X).Contains(true);
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!TouchesSolidRow(y, z)) continue;
                nearRows[z * Size.Y + y] = true;
                for (var x = 0; x < Size.X; x++)
                    if (TouchesSolid(x, y, z)) near[Index(x, y, z)] = true;
            }
        });
    }

    private bool TouchesSolidRow(int y, int z)
    {
        for (var c = Math.Max(z - 1, 0); c <= Math.Min(z + 1, Size.Z - 1); c++)
            for (var b = Math.Max(y - 1, 0); b <= Math.Min(y + 1, Size.Y - 1); b++)
                if (solidRows[c * Size.Y + b]) return true;
        return false;
    }

    private bool TouchesSolid(int x, int y, int z)
    {
        var (x0, x1) = (Math.Max(x - 1, 0), Math.Min(x + 1, Size.X - 1));
        for (var c = Math.Max(z - 1, 0); c <= Math.Min(z + 1, Size.Z - 1); c++)
            for (var b = Math.Max(y - 1, 0); b <= Math.Min(y + 1, Size.Y - 1); b++)
                if (solid.AsSpan(Index(x0, b, c), x1 - x0 + 1).Contains(true)) return true;
        return false;
    }

    private void Light(LightVolume? before)
    {
        var sameGrid = before != null && before.Origin == Origin && before.Cell == Cell && before.Size == Size;
        CellBox? changed = sameGrid && before!.towardsSun == towardsSun ? ChangedBox(before) : null;
        var sunRays = RayFans.Towards(towardsSun, 12);
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!nearRows[z * Size.Y + y])
                {
                    Data.AsSpan(Index(0, y, z) * 2, Size.X * 2).Fill(255);
                    continue;
                }

                for (var x = 0; x < Size.X; x++)
                {
                    var at = Index(x, y, z) * 2;
                    if (!near[at / 2] || solid[at / 2]) Data[at] = Data[at + 1] = 255;
                    else if (changed is { } box && !box.Reaches(x, y, z, OpennessReach + 1, towardsSun))
                    {
                        Data[at] = before!.Data[at];
                        Data[at + 1] = before.Data[at + 1];
                    }
                    else
                    {
                        Data[at] = Openness(x, y, z);
                        Data[at + 1] = Sun(x, y, z, sunRays);
                    }
                }
            }
        });
    }

    private byte Openness(int x, int y, int z)
    {
        var middle = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f);
        var open = 0f;
        foreach (var way in aroundDirections)
        {
            var share = 1f;
            for (var step = 1; step <= OpennessReach; step++)
            {
                if (!IsSolid(middle + way * (step * 0.9f))) continue;
                share = (step - 1f) / OpennessReach * 0.8f;
                break;
            }

            open += share;
        }

        return (byte)(255 * Math.Clamp(open / aroundDirections.Length / 0.56f, 0, 1));
    }

    private byte Sun(int x, int y, int z, Vector3[] rays)
    {
        var free = 0;
        for (var i = 0; i < rays.Length; i++)
        {
            // Rays start at scattered places of the cell, or its edge would show in the shadow.
            var start = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f)
                + new Vector3(i * 0.618f % 1 - 0.5f, i * 0.317f % 1 * 0.5f, i * 0.7548f % 1 - 0.5f) * 0.9f;
            if (!IsBlocked(start, rays[i])) free++;
        }

        return (byte)(255 * free / rays.Length);
    }

    private bool IsBlocked(Vector3 start, Vector3 way)
    {
        for (var step = 1; step < SunSteps; step++)
        {
            var at = start + way * (step * SunStep);
            if (at.Y > Size.Y) return false;
            if (IsSolid(at)) return true;
        }

        return false;
    }

    /// <summary>Solid cells take the mean of their open neighbours, so that looking up between cells never pulls in false light.</summary>
    private void FillSolid()
    {
        var source = (byte[])Data.Clone();
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
                for (var x = 0; x < Size.X && solidRows[z * Size.Y + y]; x++)
                    if (solid[Index(x, y, z)]) Fill(source, x, y, z);
        });
    }

    private void Fill(byte[] source, int x, int y, int z)
    {
        var open = 0;
        var sun = 0;
        var count = 0;
        for (var c = Math.Max(z - 1, 0); c <= Math.Min(z + 1, Size.Z - 1); c++)
            for (var b = Math.Max(y - 1, 0); b <= Math.Min(y + 1, Size.Y - 1); b++)
                for (var a = Math.Max(x - 1, 0); a <= Math.Min(x + 1, Size.X - 1); a++)
                {
                    var at = Index(a, b, c);
                    if (solid[at] || !near[at]) continue;
                    open += source[at * 2];
                    sun += source[at * 2 + 1];
                    count++;
                }

        if (count == 0) return;
        var own = Index(x, y, z) * 2;
        Data[own] = (byte)(open / count * 0.8f);
        Data[own + 1] = (byte)(sun / count);
    }

    /// <summary>The box of cells in which something appeared or vanished.</summary>
    private CellBox ChangedBox(LightVolume before)
    {
        var box = new CellBox(int.MaxValue, int.MaxValue, int.MaxValue, int.MinValue, int.MinValue, int.MinValue);
        for (var z = 0; z < Size.Z; z++)
            for (var y = 0; y < Size.Y; y++)
            {
                var row = Index(0, y, z);
                var now = solid.AsSpan(row, Size.X);
                var then = before.solid.AsSpan(row, Size.X);
                var first = now.CommonPrefixLength(then);
                if (first == Size.X) continue;
                var last = Size.X - 1;
                while (now[last] == then[last]) last--;
                box = box.With(first, last, y, z);
            }

        return box;
    }
}
