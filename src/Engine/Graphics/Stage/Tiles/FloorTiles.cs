using System.Runtime.InteropServices;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Places the seams between the tiles of floors. They run through from block to block, and lie on as many edges of the blocks as possible,
/// so that few tiles are cut.
/// </summary>
internal static class FloorTiles
{
    public const float TileSize = 2;

    /// <summary>A block whose sides are all shorter than this shows a single tile.</summary>
    private const float MaxSingleTileSize = 3;

    /// <summary>Positions that differ by less than this are the same.</summary>
    private const float Tolerance = 0.02f;

    /// <summary>Limits the work for floors of thousands of different blocks.</summary>
    private const int MaxCandidates = 16;
    private const int XAxis = 0, ZAxis = 2, TopFace = 3;

    /// <summary>Seams at equal distances along an axis.</summary>
    public readonly record struct Seams(float Start, float Distance)
    {
        /// <summary>Fits a whole number of tiles between two positions.</summary>
        public static Seams Between(float from, float to)
        {
            return new Seams(from, (to - from) / CountTiles(to - from));
        }

        /// <summary>Returns the texture coordinate at a position. It is a whole number on each seam.</summary>
        public float CoordinateAt(float position)
        {
            // The rounded part doesn't move the seams, but the shader chooses the tile's brightness by it.
            return (position - Start) / Distance + MathF.Round(Start / Distance);
        }

        public bool Contains(float position)
        {
            var tiles = (position - Start) / Distance;
            return MathF.Abs(tiles - MathF.Round(tiles)) * Distance < Tolerance;
        }
    }

    /// <summary>Returns how many tiles fit on a length.</summary>
    public static float CountTiles(float length)
    {
        // Clearly rounds up a half. Otherwise, a straight piece 5 units wide might get two tiles, and the bend after it three.
        return MathF.Max(1, MathF.Floor(length / TileSize + 0.6f));
    }

    /// <summary>Sets the <see cref="AlignedBox.Seams"/> of all blocks with tiles.</summary>
    public static void Fit(IEnumerable<AlignedBox> blocks)
    {
        var tiledBlocks = blocks.Where(block => block.Looks[TopFace] is { HasTiles: true });
        foreach (var floor in tiledBlocks.GroupBy(block => MathF.Round(block.Max.Y / Tolerance)))
        {
            FitAlong(XAxis, [.. floor], otherAxis: ZAxis);
            FitAlong(ZAxis, [.. floor], otherAxis: XAxis);
        }
    }

    /// <summary>Divides the blocks of a floor into tiles along one axis.</summary>
    private static void FitAlong(int axis, List<AlignedBox> floor, int otherAxis)
    {
        foreach (var row in FindRows(floor, axis, otherAxis))
        {
            var rowWidth = row.Max(block => block.Max[otherAxis]) - row.Min(block => block.Min[otherAxis]);
            Seams? seams = rowWidth < TileSize - Tolerance ? null : ChooseSeams(row, axis, otherAxis);
            foreach (var block in row)
            {
                // Seams of the row might cut through the squares of a chequered floor.
                var size = block.Max - block.Min;
                var isSingleTile = MathF.Max(size.X, size.Z) < MaxSingleTileSize;
                if (size[axis] < TileSize - Tolerance) block.Seams[axis] = null;
                else block.Seams[axis] = isSingleTile ? Seams.Between(block.Min[axis], block.Max[axis]) : seams;
            }
        }
    }

    /// <summary>
    /// Groups the blocks of a floor into rows along <paramref name="otherAxis"/>. The seams along a row run through from block to block, so
    /// their positions on <paramref name="axis"/> are the same in the whole row.
    /// </summary>
    private static IEnumerable<List<AlignedBox>> FindRows(List<AlignedBox> floor, int axis, int otherAxis)
    {
        floor.Sort((a, b) => a.Min[otherAxis].CompareTo(b.Min[otherAxis]));

        // Union-find: each block links to another one of its row. The last one links to itself.
        var links = Enumerable.Range(0, floor.Count).ToArray();
        for (var i = 0; i < floor.Count; i++)
        {
            var block = floor[i];
            for (var k = i + 1; k < floor.Count && floor[k].Min[otherAxis] < block.Max[otherAxis] + Tolerance; k++)
            {
                var sharedLength = MathF.Min(block.Max[axis], floor[k].Max[axis]) - MathF.Max(block.Min[axis], floor[k].Min[axis]);
                if (sharedLength > Tolerance) links[FindLast(k)] = FindLast(i);
            }
        }

        return floor.Index().GroupBy(block => FindLast(block.Index), block => block.Item).Select(row => row.ToList());

        int FindLast(int index)
        {
            while (links[index] != index) index = links[index] = links[links[index]];
            return index;
        }
    }

    /// <summary>Fits tiles to each block, and returns the seams that match the whole row best. Null if all blocks are too short.</summary>
    private static Seams? ChooseSeams(List<AlignedBox> row, int axis, int otherAxis)
    {
        // The total width of the blocks between two positions on the axis.
        var widths = new Dictionary<(float From, float To), float>();
        foreach (var block in row)
        {
            ref var width = ref CollectionsMarshal.GetValueRefOrAddDefault(widths, (block.Min[axis], block.Max[axis]), out _);
            width += block.Max[otherAxis] - block.Min[otherAxis];
        }

        return widths
            .Where(entry => entry.Key.To - entry.Key.From > TileSize - Tolerance)
            .OrderByDescending(entry => entry.Value).ThenBy(entry => entry.Key.From)
            .Take(MaxCandidates)
            .Select(entry => (Seams?)Seams.Between(entry.Key.From, entry.Key.To))
            .MaxBy(seams => Rate(seams!.Value, widths));
    }

    /// <summary>Returns the total length of the edges that lie on a seam, reduced if the tiles aren't of the usual size.</summary>
    private static float Rate(Seams seams, Dictionary<(float From, float To), float> widths)
    {
        var lengthOnSeams = 0f;
        foreach (var ((from, to), width) in widths)
        {
            if (seams.Contains(from)) lengthOnSeams += width;
            if (seams.Contains(to)) lengthOnSeams += width;
        }

        return lengthOnSeams * (1 - MathF.Abs(seams.Distance / TileSize - 1) / 2);
    }
}
