namespace Rollendra.Game.Procedural;

/// <summary>Finds the corners of a surface that lie near an edge.</summary>
internal sealed class CornerIndex
{
    /// <summary>Ranges with at most this many positions aren't split further.</summary>
    private const int LeafSize = 8;

    /// <summary>Sorted as a k-d tree; see <see cref="SortAsTree"/>.</summary>
    private readonly Vector3[] positions;
    private readonly Allowance allowance;
    private readonly List<Vector3> found = [];

    public CornerIndex(List<CutPolygon> surface, Allowance allowance)
    {
        this.allowance = allowance;
        positions = [.. surface.SelectMany(polygon => polygon.Corners).Select(corner => corner.Position).Distinct()];
        SortAsTree(new float[positions.Length], 0, positions.Length, axis: 0);
    }

    /// <summary>The corners in the box round two points, enlarged by the margin. The next call reuses the returned list.</summary>
    public List<Vector3> FindAround(Vector3 a, Vector3 b, float margin)
    {
        found.Clear();
        var min = Vector3.Min(a, b) - Vector3.One * margin;
        var max = Vector3.Max(a, b) + Vector3.One * margin;
        Search(min, max, 0, positions.Length, axis: 0);
        return found;
    }

    /// <summary>
    /// Sorts a range of positions as a k-d tree. Positions with a smaller x than the middle one come before it, those with a larger x after
    /// it. Both halves are sorted in the same way by y, their halves by z, and so on.
    /// </summary>
    /// <param name="keys">A buffer for the coordinates by which the positions are sorted.</param>
    private void SortAsTree(float[] keys, int from, int to, int axis)
    {
        if (to - from <= LeafSize) return;
        for (var i = from; i < to; i++) keys[i] = positions[i][axis];
        Array.Sort(keys, positions, from, to - from);
        var middle = (from + to) / 2;
        var nextAxis = (axis + 1) % 3;
        SortAsTree(keys, from, middle, nextAxis);
        SortAsTree(keys, middle + 1, to, nextAxis);
    }

    /// <summary>Adds the corners in the box to the result. Skips halves of the range that lie outside the box.</summary>
    private void Search(Vector3 min, Vector3 max, int from, int to, int axis)
    {
        if (!allowance.Spend(1)) return;
        if (to - from <= LeafSize)
        {
            for (var i = from; i < to; i++) AddIfInBox(positions[i]);
            return;
        }

        var middle = (from + to) / 2;
        var nextAxis = (axis + 1) % 3;
        AddIfInBox(positions[middle]);
        if (min[axis] <= positions[middle][axis]) Search(min, max, from, middle, nextAxis);
        if (max[axis] >= positions[middle][axis]) Search(min, max, middle + 1, to, nextAxis);

        void AddIfInBox(Vector3 point)
        {
            if (point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y && point.z >= min.z && point.z <= max.z)
                found.Add(point);
        }
    }
}
