using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Stores for each small cell of a level how much open space surrounds it and how much sunlight reaches it. With a single look-up, the
/// shaders get soft shadows and darker corners from it.
/// </summary>
internal sealed class LightVolume
{
    private const int MaxCells = 14_000_000;

    /// <summary>
    /// In cells. The volume begins and ends at multiples of this, so that it keeps its place when a level changes a little. Only then
    /// cells can take their light from the previous volume.
    /// </summary>
    private const int BlockSize = 8;

    /// <summary>How many steps rays go to find out how open a place is, and the length of a step in cells.</summary>
    private const int OpennessReach = 7;
    private const float OpennessStep = 0.9f;

    /// <summary>What a blocked ray counts at most, even if it gets far. A free ray counts 1.</summary>
    private const float MaxWeightIfBlocked = 0.8f;

    /// <summary>The mean openness from which a cell counts as fully open. A cell above a wide floor has a little more.</summary>
    private const float FullyOpen = 0.56f;

    /// <summary>How open a solid cell is, compared with the cells around it.</summary>
    private const float OpennessIfSolid = 0.8f;

    /// <summary>How many steps rays go towards the sun, and the length of a step in cells.</summary>
    private const int SunSteps = 44;
    private const float SunStep = 0.7f;
    private const int SunRays = 12;

    private static readonly Vector3[] aroundDirections = RayFans.Around(40);

    /// <summary>Limits how many rows and points are marked, because things that overlap mark the same cells again and again.</summary>
    private readonly Allowance marking = new(30_000_000);
    private readonly bool[] solid;

    /// <summary>Which cells are solid or touch a solid one.</summary>
    private readonly bool[] nearSolid;

    /// <summary>Which rows along x have something solid in them, or next to them. Most rows of a level don't, and are skipped.</summary>
    private readonly bool[] solidRows, rowsNearSolid;
    private readonly Vector3 towardsSun;

    private LightVolume(Vector3 origin, float cellSize, (int X, int Y, int Z) size, Vector3 towardsSun)
    {
        Origin = origin;
        CellSize = cellSize;
        Size = size;
        this.towardsSun = towardsSun;
        solid = new bool[size.X * size.Y * size.Z];
        nearSolid = new bool[solid.Length];
        solidRows = new bool[size.Y * size.Z];
        rowsNearSolid = new bool[solidRows.Length];
        Data = new byte[solid.Length * 2];
    }

    public Vector3 Origin { get; }
    public float CellSize { get; }
    public (int X, int Y, int Z) Size { get; }

    /// <summary>Two bytes for each cell: openness and sunlight. The cells are stored along x first, then y, then z.</summary>
    public byte[] Data { get; }

    /// <param name="previous">The previous volume, if there is one. Cells far from any change take their light from it.</param>
    public static LightVolume Bake(List<StagePart> parts, Vector3 towardsSun, LightVolume? previous)
    {
        var volume = MakeAround(parts, towardsSun);
        foreach (var part in parts)
            if (part.Casts && !volume.marking.IsUsedUp) volume.MarkSolid(part);
        volume.MarkNearSolid();
        volume.FillWithLight(previous);
        volume.FillSolidCells();
        return volume;
    }

    /// <summary>Makes an empty volume that holds all parts. Its cells get larger until there are few enough.</summary>
    private static LightVolume MakeAround(List<StagePart> parts, Vector3 towardsSun)
    {
        var (min, max) = StagePart.BoxAround(parts);

        // Everything beyond the volume gets the light at its border, so there has to be some open space around the parts.
        min -= new Vector3(2);
        max += new Vector3(2, 4, 2);
        for (var cellSize = 0.5f; ; cellSize *= 2)
        {
            var block = cellSize * BlockSize;
            var origin = new Vector3(MathF.Floor(min.X / block), MathF.Floor(min.Y / block), MathF.Floor(min.Z / block)) * block;
            var blocks = (max - origin) / block;
            var (x, y, z) = (CellsIn(blocks.X), CellsIn(blocks.Y), CellsIn(blocks.Z));
            if ((long)x * y * z <= MaxCells) return new LightVolume(origin, cellSize, (x, y, z), towardsSun);
        }

        static int CellsIn(float blocks) => (int)MathF.Ceiling(MathF.Max(blocks, 1)) * BlockSize;
    }

    /// <summary>Marks the cells that a part fills. Of a part that isn't a box, only the surface counts.</summary>
    private void MarkSolid(StagePart part)
    {
        if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box)
        {
            MarkSolid(box);
            return;
        }

        // Marks cells a little below the surface; otherwise slopes would show steps.
        var below = new Vector3(0, 1.44f * CellSize, 0);
        SurfacePoints.Scatter(part, marking, point =>
        {
            var cellPosition = (point - below - Origin) / CellSize;
            var (x, y, z) = ((int)cellPosition.X, (int)cellPosition.Y, (int)cellPosition.Z);
            if (IsInside(x, y, z)) solid[Index(x, y, z)] = true;
        });
    }

    private void MarkSolid(AlignedBox box)
    {
        var (from, to) = ((box.Min - Origin) / CellSize, (box.Max - Origin) / CellSize);
        var (x0, x1) = CellsBetween(from.X, to.X, Size.X);
        var (y0, y1) = CellsBetween(from.Y, to.Y, Size.Y);
        var (z0, z1) = CellsBetween(from.Z, to.Z, Size.Z);
        marking.Spend((long)(z1 - z0) * (y1 - y0));
        for (var z = z0; z < z1; z++)
            for (var y = y0; y < y1; y++) Array.Fill(solid, true, Index(x0, y, z), x1 - x0);
    }

    /// <summary>The cells that a thing fills on one axis; the last is excluded. Thin things fill the cell below their top.</summary>
    private static (int From, int To) CellsBetween(float from, float to, int size)
    {
        var (low, high) = ((int)MathF.Round(from), (int)MathF.Round(to));
        if (low == high) low--;
        low = Math.Clamp(low, 0, size);
        return (low, Math.Clamp(high, low, size));
    }

    private int Index(int x, int y, int z) => (z * Size.Y + y) * Size.X + x;

    private bool IsInside(int x, int y, int z) => (uint)x < (uint)Size.X && (uint)y < (uint)Size.Y && (uint)z < (uint)Size.Z;

    private bool IsSolid(Vector3 position)
    {
        var x = (int)MathF.Floor(position.X);
        var y = (int)MathF.Floor(position.Y);
        var z = (int)MathF.Floor(position.Z);
        return IsInside(x, y, z) && solid[Index(x, y, z)];
    }

    /// <summary>Only cells next to something solid need light of their own; all others are open.</summary>
    private void MarkNearSolid()
    {
        for (var row = 0; row < solidRows.Length; row++) solidRows[row] = solid.AsSpan(row * Size.X, Size.X).Contains(true);
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!TouchesSolidRow(y, z)) continue;
                rowsNearSolid[z * Size.Y + y] = true;
                for (var x = 0; x < Size.X; x++)
                    if (TouchesSolid(x, y, z)) nearSolid[Index(x, y, z)] = true;
            }
        });
    }

    private bool TouchesSolidRow(int y, int z)
    {
        for (var nextZ = Math.Max(z - 1, 0); nextZ <= Math.Min(z + 1, Size.Z - 1); nextZ++)
            for (var nextY = Math.Max(y - 1, 0); nextY <= Math.Min(y + 1, Size.Y - 1); nextY++)
                if (solidRows[nextZ * Size.Y + nextY]) return true;
        return false;
    }

    private bool TouchesSolid(int x, int y, int z)
    {
        var (x0, x1) = (Math.Max(x - 1, 0), Math.Min(x + 1, Size.X - 1));
        for (var nextZ = Math.Max(z - 1, 0); nextZ <= Math.Min(z + 1, Size.Z - 1); nextZ++)
            for (var nextY = Math.Max(y - 1, 0); nextY <= Math.Min(y + 1, Size.Y - 1); nextY++)
                if (solid.AsSpan(Index(x0, nextY, nextZ), x1 - x0 + 1).Contains(true)) return true;
        return false;
    }

    /// <summary>Finds the light of all cells. Where nothing has changed nearby, it is copied from the previous volume.</summary>
    private void FillWithLight(LightVolume? previous)
    {
        var isSameGrid = previous != null && previous.Origin == Origin && previous.CellSize == CellSize && previous.Size == Size;
        CellBox? changed = isSameGrid && previous!.towardsSun == towardsSun ? FindChangedBox(previous) : null;
        var sunRays = RayFans.Towards(towardsSun, SunRays);
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!rowsNearSolid[z * Size.Y + y])
                {
                    Data.AsSpan(Index(0, y, z) * 2, Size.X * 2).Fill(byte.MaxValue);
                    continue;
                }

                for (var x = 0; x < Size.X; x++)
                {
                    var cell = Index(x, y, z);
                    var (openness, sunlight) = (cell * 2, cell * 2 + 1);
                    if (!nearSolid[cell] || solid[cell])
                    {
                        Data[openness] = byte.MaxValue;
                        Data[sunlight] = byte.MaxValue;
                    }
                    else if (changed is { } box && !box.Affects(x, y, z, OpennessReach + 1, towardsSun))
                    {
                        Data[openness] = previous!.Data[openness];
                        Data[sunlight] = previous.Data[sunlight];
                    }
                    else
                    {
                        Data[openness] = OpennessAt(x, y, z);
                        Data[sunlight] = SunlightAt(x, y, z, sunRays);
                    }
                }
            }
        });
    }

    /// <summary>How far rays get from a cell in all directions, from 0 for a closed corner to 255 for open space.</summary>
    private byte OpennessAt(int x, int y, int z)
    {
        var middle = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f);
        var sum = 0f;
        foreach (var direction in aroundDirections)
        {
            var openness = 1f;
            for (var step = 1; step <= OpennessReach; step++)
            {
                if (!IsSolid(middle + direction * (step * OpennessStep))) continue;
                openness = (step - 1f) / OpennessReach * MaxWeightIfBlocked;
                break;
            }

            sum += openness;
        }

        return (byte)(255 * Math.Clamp(sum / aroundDirections.Length / FullyOpen, 0, 1));
    }

    /// <summary>How many of the rays from a cell towards the sun get through, from 0 for none to 255 for all.</summary>
    private byte SunlightAt(int x, int y, int z, Vector3[] rays)
    {
        var openRays = 0;
        for (var i = 0; i < rays.Length; i++)
        {
            // Rays start at scattered places of the cell, or its edge would show in the shadow. The multiples of these fractions lie
            // evenly between 0 and 1.
            var start = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f)
                + new Vector3(i * 0.618f % 1 - 0.5f, i * 0.317f % 1 * 0.5f, i * 0.7548f % 1 - 0.5f) * 0.9f;
            if (!IsBlocked(start, rays[i])) openRays++;
        }

        return (byte)(255 * openRays / rays.Length);
    }

    private bool IsBlocked(Vector3 start, Vector3 direction)
    {
        for (var step = 1; step < SunSteps; step++)
        {
            var position = start + direction * (step * SunStep);
            var isAboveVolume = position.Y > Size.Y;
            if (isAboveVolume) return false;
            if (IsSolid(position)) return true;
        }

        return false;
    }

    /// <summary>Solid cells take the mean of their open neighbours, so that looking up between cells never pulls in false light.</summary>
    private void FillSolidCells()
    {
        var source = (byte[])Data.Clone();
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!solidRows[z * Size.Y + y]) continue;
                for (var x = 0; x < Size.X; x++)
                    if (solid[Index(x, y, z)]) FillFromNeighbours(source, x, y, z);
            }
        });
    }

    /// <summary>Gives a solid cell the mean light of the open cells around it.</summary>
    private void FillFromNeighbours(byte[] source, int x, int y, int z)
    {
        var openness = 0;
        var sunlight = 0;
        var count = 0;
        for (var nextZ = Math.Max(z - 1, 0); nextZ <= Math.Min(z + 1, Size.Z - 1); nextZ++)
            for (var nextY = Math.Max(y - 1, 0); nextY <= Math.Min(y + 1, Size.Y - 1); nextY++)
                for (var nextX = Math.Max(x - 1, 0); nextX <= Math.Min(x + 1, Size.X - 1); nextX++)
                {
                    var neighbour = Index(nextX, nextY, nextZ);
                    if (solid[neighbour] || !nearSolid[neighbour]) continue;
                    openness += source[neighbour * 2];
                    sunlight += source[neighbour * 2 + 1];
                    count++;
                }

        if (count == 0) return;
        var cell = Index(x, y, z);
        Data[cell * 2] = (byte)(openness / count * OpennessIfSolid);
        Data[cell * 2 + 1] = (byte)(sunlight / count);
    }

    /// <summary>The box of cells in which something appeared or vanished.</summary>
    private CellBox FindChangedBox(LightVolume previous)
    {
        var box = CellBox.Empty;
        for (var z = 0; z < Size.Z; z++)
            for (var y = 0; y < Size.Y; y++)
            {
                var row = Index(0, y, z);
                var solidNow = solid.AsSpan(row, Size.X);
                var solidBefore = previous.solid.AsSpan(row, Size.X);
                var first = solidNow.CommonPrefixLength(solidBefore);
                if (first == Size.X) continue;
                var last = Size.X - 1;
                while (solidNow[last] == solidBefore[last]) last--;
                box = box.With(first, last, y, z);
            }

        return box;
    }
}
