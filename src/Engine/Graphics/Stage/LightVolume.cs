using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A 3D texture with the baked light of a level. Each cell stores its openness (ambient occlusion) and how much sunlight reaches it. So
/// shaders get soft shadows and darker corners with a single texture read.
/// </summary>
internal sealed class LightVolume
{
    private const int MaxCells = 14_000_000;
    private const int BytesPerCell = 2;

    /// <summary>
    /// In cells. The volume begins and ends at multiples of this, so that it often keeps its grid when a level changes. Light can only be
    /// copied from a previous volume with the same grid.
    /// </summary>
    private const int BlockSize = 8;

    /// <summary>The length of the rays that measure a cell's openness: the number of steps, and the length of a step in cells.</summary>
    private const int OpennessSteps = 7;
    private const float OpennessStepLength = 0.9f;

    /// <summary>A free ray has the weight 1. The sooner a ray is blocked, the lower is its weight, which is always below this.</summary>
    private const float MaxWeightIfBlocked = 0.8f;

    /// <summary>A cell is fully open if the mean weight of its rays is at least this. Above a wide floor, it is a little more.</summary>
    private const float FullyOpen = 0.56f;

    /// <summary>The openness of a solid cell is the mean of its neighbours, multiplied by this.</summary>
    private const float SolidOpennessFactor = 0.8f;

    /// <summary>The length of the rays towards the sun: the number of steps, and the length of a step in cells.</summary>
    private const int SunSteps = 44;
    private const float SunStepLength = 0.7f;
    private const int SunRayCount = 12;

    /// <summary>In cells. Parts that aren't boxes mark cells this far below their surface. With less, slopes would show steps.</summary>
    private const float DepthBelowSurface = 1.44f;

    private static readonly Vector3[] opennessRays = RayFans.Around(40);

    /// <summary>
    /// Limits the work of marking solid cells. Each marked point, or row of cells in a box, is one step. Needed because overlapping objects
    /// mark the same cells again and again.
    /// </summary>
    private readonly Allowance markingBudget = new(30_000_000);
    private readonly bool[] solid;

    /// <summary>Which cells are solid or touch a solid one.</summary>
    private readonly bool[] nearSolid;

    /// <summary>Which rows along x contain solid cells, and which contain or touch some. Most rows do neither and are skipped.</summary>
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
        Data = new byte[solid.Length * BytesPerCell];
    }

    public Vector3 Origin { get; }
    public float CellSize { get; }
    public (int X, int Y, int Z) Size { get; }

    /// <summary>Two bytes for each cell: openness and sunlight. x changes fastest, then y, then z.</summary>
    public byte[] Data { get; }

    /// <param name="previous">The previous volume, if there is one. Cells far from any change are copied from it.</param>
    public static LightVolume Bake(List<StagePart> parts, Vector3 towardsSun, LightVolume? previous)
    {
        var volume = CreateAround(parts, towardsSun);

        // If the budget runs out, the remaining parts have no effect on the light.
        foreach (var part in parts)
            if (part.CastsShadows && !volume.markingBudget.IsUsedUp) volume.MarkSolid(part);
        volume.MarkNearSolid();
        volume.FillWithLight(previous);
        volume.FillSolidCells();
        return volume;
    }

    /// <summary>Creates a volume around all parts. Doubles the cell size until <see cref="MaxCells"/> are enough.</summary>
    private static LightVolume CreateAround(List<StagePart> parts, Vector3 towardsSun)
    {
        var (min, max) = StagePart.BoxAround(parts);

        // Everything outside the volume gets the light of its outermost cells, so these must lie in open space.
        min -= new Vector3(2);
        max += new Vector3(2, 4, 2);
        for (var cellSize = 0.5f; ; cellSize *= 2)
        {
            // Begins and ends at whole blocks; see BlockSize.
            var block = cellSize * BlockSize;
            var origin = new Vector3(MathF.Floor(min.X / block), MathF.Floor(min.Y / block), MathF.Floor(min.Z / block)) * block;
            var blocks = (max - origin) / block;
            var (x, y, z) = (CellsIn(blocks.X), CellsIn(blocks.Y), CellsIn(blocks.Z));
            if ((long)x * y * z <= MaxCells) return new LightVolume(origin, cellSize, (x, y, z), towardsSun);
        }

        static int CellsIn(float blocks) => (int)MathF.Ceiling(MathF.Max(blocks, 1)) * BlockSize;
    }

    /// <summary>Marks the cells that a box fills, or those below the surface of any other part.</summary>
    private void MarkSolid(StagePart part)
    {
        if (part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) is { } box)
        {
            MarkSolid(box);
            return;
        }

        var offset = new Vector3(0, DepthBelowSurface * CellSize, 0);
        SurfacePoints.Scatter(part, markingBudget, point =>
        {
            var cellPosition = (point - offset - Origin) / CellSize;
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

        // One step for each row along x, because a whole row is filled at once.
        markingBudget.Spend((long)(z1 - z0) * (y1 - y0));
        for (var z = z0; z < z1; z++)
            for (var y = y0; y < y1; y++) Array.Fill(solid, true, Index(x0, y, z), x1 - x0);
    }

    /// <summary>Returns the cells that a box fills on one axis, with an exclusive end. Thin boxes fill the cell below their top.</summary>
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

    /// <summary>Marks the cells that are solid or touch a solid cell. Only these need computed light; others count as fully lit.</summary>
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

    /// <summary>Computes the light of all cells, or copies it from the previous volume where nothing has changed nearby.</summary>
    private void FillWithLight(LightVolume? previous)
    {
        var isSameGrid = previous != null && previous.Origin == Origin && previous.CellSize == CellSize && previous.Size == Size;
        CellBox? changedBox = isSameGrid && previous!.towardsSun == towardsSun ? FindChangedBox(previous) : null;
        var sunRays = RayFans.Towards(towardsSun, SunRayCount);

        // In cells. No openness ray gets this far, because each step is shorter than a cell.
        const int maxOpennessReach = OpennessSteps + 1;
        Parallel.For(0, Size.Z, z =>
        {
            for (var y = 0; y < Size.Y; y++)
            {
                if (!rowsNearSolid[z * Size.Y + y])
                {
                    Data.AsSpan(Index(0, y, z) * BytesPerCell, Size.X * BytesPerCell).Fill(byte.MaxValue);
                    continue;
                }

                for (var x = 0; x < Size.X; x++)
                {
                    var cell = Index(x, y, z);
                    var opennessIndex = cell * BytesPerCell;
                    var sunlightIndex = opennessIndex + 1;
                    if (!nearSolid[cell] || solid[cell])
                    {
                        Data[opennessIndex] = byte.MaxValue;
                        Data[sunlightIndex] = byte.MaxValue;
                    }
                    else if (changedBox is { } box && !box.Affects(x, y, z, maxOpennessReach, towardsSun))
                    {
                        Data[opennessIndex] = previous!.Data[opennessIndex];
                        Data[sunlightIndex] = previous.Data[sunlightIndex];
                    }
                    else
                    {
                        Data[opennessIndex] = ComputeOpenness(x, y, z);
                        Data[sunlightIndex] = ComputeSunlight(x, y, z, sunRays);
                    }
                }
            }
        });
    }

    /// <summary>Casts short rays in all directions. Returns 0 for a closed corner and 255 for open space.</summary>
    private byte ComputeOpenness(int x, int y, int z)
    {
        var middle = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f);
        var totalWeight = 0f;
        foreach (var direction in opennessRays)
        {
            var weight = 1f;
            for (var step = 1; step <= OpennessSteps; step++)
            {
                if (!IsSolid(middle + direction * (step * OpennessStepLength))) continue;
                weight = (step - 1f) / OpennessSteps * MaxWeightIfBlocked;
                break;
            }

            totalWeight += weight;
        }

        return (byte)(255 * Math.Clamp(totalWeight / opennessRays.Length / FullyOpen, 0, 1));
    }

    /// <summary>Casts rays towards the sun. Returns 0 if all are blocked and 255 if all get through.</summary>
    private byte ComputeSunlight(int x, int y, int z, Vector3[] rays)
    {
        var freeRays = 0;
        for (var i = 0; i < rays.Length; i++)
        {
            // Each ray starts at another point in the upper half of the cell. Otherwise, the shape of the cells would show in the shadow.
            // i * fraction % 1 is a low-discrepancy sequence: its values are spread evenly between 0 and 1.
            var middle = new Vector3(x + 0.5f, y + 0.5f, z + 0.5f);
            var jitter = new Vector3(i * 0.618f % 1 - 0.5f, i * 0.317f % 1 * 0.5f, i * 0.7548f % 1 - 0.5f);
            if (!IsBlocked(middle + jitter * 0.9f, rays[i])) freeRays++;
        }

        return (byte)(255 * freeRays / rays.Length);
    }

    private bool IsBlocked(Vector3 start, Vector3 direction)
    {
        for (var step = 1; step < SunSteps; step++)
        {
            var position = start + direction * (step * SunStepLength);
            var isAboveVolume = position.Y > Size.Y;
            if (isAboveVolume) return false;
            if (IsSolid(position)) return true;
        }

        return false;
    }

    /// <summary>Gives solid cells the light of their neighbours, because shaders interpolate between the cells at a surface.</summary>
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

    /// <summary>Gives a solid cell the mean light of the cells around it that aren't solid.</summary>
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
                    if (solid[neighbour]) continue;
                    openness += source[neighbour * BytesPerCell];
                    sunlight += source[neighbour * BytesPerCell + 1];
                    count++;
                }

        if (count == 0) return;
        var cell = Index(x, y, z);
        Data[cell * BytesPerCell] = (byte)(openness / count * SolidOpennessFactor);
        Data[cell * BytesPerCell + 1] = (byte)(sunlight / count);
    }

    /// <summary>Returns the smallest box around all cells that became solid or empty.</summary>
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
