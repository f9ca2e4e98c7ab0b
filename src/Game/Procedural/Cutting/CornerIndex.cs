namespace Rollendra.Game.Procedural;

/// <summary>Finds the corners of a surface that lie near an edge.</summary>
internal sealed class CornerIndex
{
    private const int Leaf = 8;

    /// <summary>Sorted as a k-d tree: halved again and again, along each axis in turn.</summary>
    private readonly Vector3[] places;
    private readonly Allowance allowance;
    private readonly List<Vector3> found = [];

    public CornerIndex(List<CutPolygon> surface, Allowance allowance)
    {
        this.allowance = allowance;
        places = [.. surface.SelectMany(polygon => polygon.Corners).Select(corner => corner.Place).Distinct()];
        Sort(new float[places.Length], 0, places.Length, 0);
    }

    /// <summary>The corners in the box round two points. The next call uses the same list again.</summary>
    public List<Vector3> Around(Vector3 a, Vector3 b, float margin)
    {
        found.Clear();
        Search(Vector3.Min(a, b) - Vector3.One * margin, Vector3.Max(a, b) + Vector3.One * margin, 0, places.Length, 0);
        return found;
    }

    private void Sort(float[] keys, int from, int to, int axis)
    {
        if (to - from <= Leaf) return;
        for (var i = from; i < to; i++) keys[i] = places[i][axis];
        Array.Sort(keys, places, from, to - from);
        var middle = (from + to) / 2;
        Sort(keys, from, middle, (axis + 1) % 3);
        Sort(keys, middle + 1, to, (axis + 1) % 3);
    }

    private void Search(Vector3 min, Vector3 max, int from, int to, int axis)
    {
        if (!allowance.Spend(1)) return;
        if (to - from <= Leaf)
        {
            for (var i = from; i < to; i++) Take(places[i]);
            return;
        }

        var middle = (from + to) / 2;
        Take(places[middle]);
        if (min[axis] <= places[middle][axis]) Search(min, max, from, middle, (axis + 1) % 3);
        if (max[axis] >= places[middle][axis]) Search(min, max, middle + 1, to, (axis + 1) % 3);

        void Take(Vector3 at)
        {
            if (at.x >= min.x && at.x <= max.x && at.y >= min.y && at.y <= max.y && at.z >= min.z && at.z <= max.z) found.Add(at);
        }
    }
}
