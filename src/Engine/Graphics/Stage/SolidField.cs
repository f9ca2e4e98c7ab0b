using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Answers quickly what solid things lie near a point.</summary>
/// <param name="steps">See <see cref="Work"/>.</param>
internal sealed class SolidField(long steps = 150_000_000)
{
    private const float CellSize = 4;
    private const float MaxCoordinate = 5_000;
    private const float MaxCells = 100_000;
    private const float MinThickness = 0.04f;
    private const int MaxEntries = 1_000_000;
    private const int CellCost = 4;
    private readonly Dictionary<(int, int, int), List<int>> cells = [];
    private readonly List<Solid> solids = [];

    /// <summary>How many cells all things fill together.</summary>
    private long entries;

    /// <summary>
    /// Limits how often a point is tested against a thing, over all calls. Many things in one place can use it up; the field then seems
    /// empty, and the remaining edges are drawn as if nothing touched them.
    /// </summary>
    public Allowance Work { get; } = new(steps);

    /// <param name="Mesh">Null for a box along the axes, which fills its bounds.</param>
    public readonly record struct Solid(Vector3 Min, Vector3 Max, SolidMesh? Mesh = null)
    {
        /// <summary>
        /// The lower borders belong to the thing, and the upper ones don't, so that a point between two neighbours lies in one of them.
        /// </summary>
        public bool Contains(Vector3 point, Allowance work) =>
            point.X >= Min.X && point.X < Max.X && point.Y >= Min.Y && point.Y < Max.Y && point.Z >= Min.Z && point.Z < Max.Z
            && (Mesh == null || Mesh.Contains(point, work));
    }

    /// <summary>False for huge things and those very far away, which would cost more than all others together.</summary>
    public static bool CanHold(Maths.Bounds bounds)
    {
        var cells = bounds.extents * (2 / CellSize) + Maths.Vector3.One;
        return bounds.center.Length + bounds.extents.Length < MaxCoordinate && cells.x * cells.y * cells.z < MaxCells;
    }

    /// <summary>Notes in which cells a thing lies, so that it is found there.</summary>
    public void Add(Solid solid)
    {
        // Thin plates that lie on the track are left out; otherwise the track's blocks would be divided where the plates end.
        var size = solid.Max - solid.Min;
        if (MathF.Min(size.X, MathF.Min(size.Y, size.Z)) < MinThickness) return;

        var (from, to) = (CellAt(solid.Min), CellAt(solid.Max));
        entries += CellsBetween(from, to);
        if (entries > MaxEntries) return;

        var index = solids.Count;
        solids.Add(solid);
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var list)) cells[(x, y, z)] = list = [];
                    list.Add(index);
                }
    }

    /// <summary>Whether a place lies inside something else than the given part.</summary>
    public bool IsSolid(Vector3 point, StagePart except)
    {
        if (!cells.TryGetValue(CellAt(point), out var list) || !Work.Spend(list.Count)) return false;
        foreach (var index in list)
            if (solids[index].Mesh?.Part != except && solids[index].Contains(point, Work)) return true;
        return false;
    }

    /// <summary>Fills the list with all things whose bounds touch a box; each once.</summary>
    public void FindNear(Vector3 min, Vector3 max, List<Solid> found)
    {
        found.Clear();
        var (from, to) = (CellAt(min), CellAt(max));
        if (!Work.Spend(CellsBetween(from, to) * CellCost)) return;
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var list) || !Work.Spend(list.Count * CellCost)) continue;
                    foreach (var index in list)
                    {
                        var solid = solids[index];
                        var low = Vector3.Max(solid.Min, min);
                        var high = Vector3.Min(solid.Max, max);
                        if (low.X > high.X || low.Y > high.Y || low.Z > high.Z) continue;

                        // A thing that lies in several cells is added only in the one with the lowest corner of the overlap, so just once.
                        if (CellAt(low) == (x, y, z)) found.Add(solid);
                    }
                }
    }

    private static long CellsBetween((int X, int Y, int Z) from, (int X, int Y, int Z) to) =>
        (to.X - from.X + 1L) * (to.Y - from.Y + 1) * (to.Z - from.Z + 1);

    private static (int X, int Y, int Z) CellAt(Vector3 point) =>
        ((int)MathF.Floor(point.X / CellSize), (int)MathF.Floor(point.Y / CellSize), (int)MathF.Floor(point.Z / CellSize));
}
