using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Answers quickly what solid things lie near a point: boxes exactly, curved surfaces to half a unit.</summary>
internal sealed class SolidField
{
    private const float Cell = 4;
    private const float SurfaceCell = 0.5f;
    private readonly Dictionary<(int, int, int), List<int>> cells = [];
    private readonly HashSet<(int, int, int)> surfaces = [];
    private readonly List<(Vector3 Min, Vector3 Max)> boxes = [];

    public void AddBox(Vector3 min, Vector3 max)
    {
        var index = boxes.Count;
        boxes.Add((min, max));
        var (from, to) = (Place(min, Cell), Place(max, Cell));
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var list)) cells[(x, y, z)] = list = [];
                    list.Add(index);
                }
    }

    /// <summary>Curved things count as one unit thick.</summary>
    public void AddSurface(Vector3 point)
    {
        var (x, y, z) = Place(point - new Vector3(0, 0.1f, 0), SurfaceCell);
        surfaces.Add((x, y, z));
        surfaces.Add((x, y - 1, z));
    }

    public bool HasSurface(Vector3 point) => surfaces.Contains(Place(point, SurfaceCell));

    /// <summary>All boxes that touch a box; each once.</summary>
    public void Near(Vector3 min, Vector3 max, List<(Vector3 Min, Vector3 Max)> found)
    {
        found.Clear();
        var (from, to) = (Place(min, Cell), Place(max, Cell));
        for (var x = from.X; x <= to.X; x++)
            for (var y = from.Y; y <= to.Y; y++)
                for (var z = from.Z; z <= to.Z; z++)
                {
                    if (!cells.TryGetValue((x, y, z), out var list)) continue;
                    foreach (var index in list)
                    {
                        var box = boxes[index];
                        var low = Vector3.Max(box.Min, min);
                        var high = Vector3.Min(box.Max, max);
                        if (low.X > high.X || low.Y > high.Y || low.Z > high.Z) continue;

                        // A box in several cells counts in the one that holds the lowest corner of what is shared.
                        if (Place(low, Cell) == (x, y, z)) found.Add(box);
                    }
                }
    }

    private static (int X, int Y, int Z) Place(Vector3 point, float size) =>
        ((int)MathF.Floor(point.X / size), (int)MathF.Floor(point.Y / size), (int)MathF.Floor(point.Z / size));
}
