using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A spatial grid that finds the solid objects near a point.</summary>
/// <param name="budget">See <see cref="Budget"/>.</param>
internal sealed class SolidField(long budget = 150_000_000)
{
    private const float CellSize = 4;
    private const float MaxCoordinate = 5_000;
    private const float MaxCellsPerSolid = 100_000;
    private const int MaxCellsOfAllSolids = 1_000_000;
    private const float MinThickness = 0.04f;

    /// <summary>The cost of looking up a cell or one of its solids, in steps of <see cref="Budget"/>.</summary>
    private const int LookupCost = 4;

    /// <summary>The indices of the solids in each cell.</summary>
    private readonly Dictionary<(int, int, int), List<int>> cells = [];
    private readonly List<Solid> solids = [];
    private long cellsOfAllSolids;

    /// <summary>
    /// Limits the work of all calls together. One step is the test of a point against a solid. Many solids in one place can use it up. The
    /// field then seems empty, so the remaining edges are bevelled as if nothing touched them.
    /// </summary>
    public Allowance Budget { get; } = new(budget);

    /// <param name="Mesh">Null for an axis-aligned box, which fills its bounds.</param>
    /// <param name="Part">Null if it doesn't matter to which part the solid belongs.</param>
    public readonly record struct Solid(Vector3 Min, Vector3 Max, SolidMesh? Mesh = null, StagePart? Part = null)
    {
        /// <summary>The maximum is exclusive, so that a point on the border between two neighbours lies in only one of them.</summary>
        public bool Contains(Vector3 point, Allowance budget) =>
            point.X >= Min.X && point.X < Max.X && point.Y >= Min.Y && point.Y < Max.Y && point.Z >= Min.Z && point.Z < Max.Z
            && (Mesh == null || Mesh.Contains(point, budget));
    }

    /// <summary>Returns false for huge or very distant objects, which would cost more than all others together.</summary>
    public static bool CanHold(Maths.Bounds bounds)
    {
        var cells = bounds.extents * (2 / CellSize) + Maths.Vector3.One;
        return bounds.center.Length + bounds.extents.Length < MaxCoordinate && cells.x * cells.y * cells.z < MaxCellsPerSolid;
    }

    /// <summary>Adds a solid to all cells that it touches.</summary>
    public void Add(Solid solid)
    {
        // Ignores thin plates that lie on the track. Otherwise, blocks would be split where a plate on them ends.
        var size = solid.Max - solid.Min;
        if (MathF.Min(size.X, MathF.Min(size.Y, size.Z)) < MinThickness) return;

        // If the grid is full, ignores the solid too. Edges that touch it are bevelled as if nothing were there.
        var (from, to) = (CellAt(solid.Min), CellAt(solid.Max));
        cellsOfAllSolids += CountCells(from, to);
        if (cellsOfAllSolids > MaxCellsOfAllSolids) return;

        var index = solids.Count;
        solids.Add(solid);
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var indices)) cells[(x, y, z)] = indices = [];
                    indices.Add(index);
                }
    }

    /// <summary>Whether a point lies inside a solid other than the given part and those that it is joined to.</summary>
    /// <param name="onlyLasting">Ignores solids that will leave a hole.</param>
    public bool IsSolid(Vector3 point, StagePart except, bool onlyLasting = false)
    {
        if (!cells.TryGetValue(CellAt(point), out var indices)) return false;
        if (!Budget.Spend(indices.Count)) return false;
        foreach (var index in indices)
        {
            var part = solids[index].Part;
            if (part == except || except.IsJoinedTo(part) || (onlyLasting && part is { LeavesHole: true })) continue;
            if (solids[index].Contains(point, Budget)) return true;
        }

        return false;
    }

    /// <summary>Fills the list with all solids whose bounds touch a box. Some are missing if the budget runs out.</summary>
    public void FindNear(Vector3 min, Vector3 max, List<Solid> found)
    {
        found.Clear();
        var (from, to) = (CellAt(min), CellAt(max));
        if (!Budget.Spend(CountCells(from, to) * LookupCost)) return;
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var indices)) continue;
                    if (!Budget.Spend(indices.Count * LookupCost)) continue;
                    foreach (var index in indices)
                    {
                        var solid = solids[index];
                        var overlapMin = Vector3.Max(solid.Min, min);
                        var overlapMax = Vector3.Min(solid.Max, max);
                        if (overlapMin.X > overlapMax.X || overlapMin.Y > overlapMax.Y || overlapMin.Z > overlapMax.Z) continue;

                        // A solid may lie in several cells. It is added only for the cell in which the overlap begins, so never twice.
                        if (CellAt(overlapMin) == (x, y, z)) found.Add(solid);
                    }
                }
    }

    private static long CountCells((int X, int Y, int Z) from, (int X, int Y, int Z) to) =>
        (to.X - from.X + 1L) * (to.Y - from.Y + 1) * (to.Z - from.Z + 1);

    private static (int X, int Y, int Z) CellAt(Vector3 point) =>
        ((int)MathF.Floor(point.X / CellSize), (int)MathF.Floor(point.Y / CellSize), (int)MathF.Floor(point.Z / CellSize));
}
