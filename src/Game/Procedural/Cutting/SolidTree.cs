namespace Rollendra.Game.Procedural;

/// <summary>Sorts space into the inside and the outside of a closed body, plane by plane, and divides other surfaces there.</summary>
internal sealed class SolidTree
{
    private const float Thickness = 1e-4f;

    private readonly Plane plane;
    private readonly SolidTree? front, back;

    public SolidTree(List<CutPolygon> surface)
    {
        plane = surface[0].Plane;
        var (before, behind) = (new List<CutPolygon>(), new List<CutPolygon>());
        foreach (var polygon in surface)
        {
            var (distances, isBefore, isBehind) = Measure(polygon);
            if (isBefore && isBehind)
            {
                var (near, far) = polygon.Split(distances);
                before.Add(near);
                behind.Add(far);
            }
            else if (isBefore) before.Add(polygon);
            else if (isBehind) behind.Add(polygon);
        }

        if (before.Count > 0) front = new SolidTree(before);
        if (behind.Count > 0) back = new SolidTree(behind);
    }

    private (float[] Distances, bool IsBefore, bool IsBehind) Measure(CutPolygon polygon)
    {
        var (isBefore, isBehind) = (false, false);
        var distances = new float[polygon.Corners.Length];
        for (var i = 0; i < distances.Length; i++)
        {
            var distance = plane.DistanceTo(polygon.Corners[i].Place);
            distances[i] = MathF.Abs(distance) < Thickness ? 0 : distance;
            isBefore |= distances[i] > 0;
            isBehind |= distances[i] < 0;
        }

        return (distances, isBefore, isBehind);
    }

    /// <param name="flushIsInside">Where surfaces lie in each other, the one that encloses the same space counts as inside.</param>
    public (List<CutPolygon> Inside, List<CutPolygon> Outside) Divide(IEnumerable<CutPolygon> surface, bool flushIsInside)
    {
        var (inside, outside) = (new List<CutPolygon>(), new List<CutPolygon>());
        foreach (var polygon in surface)
        {
            var (within, beyond) = (inside.Count, outside.Count);
            Divide(polygon, flushIsInside, inside, outside);

            // What lies wholly on one side needn't stay in pieces.
            if (outside.Count == beyond) Replace(inside, within, polygon);
            if (inside.Count == within) Replace(outside, beyond, polygon);
        }

        return (inside, outside);
    }

    private static void Replace(List<CutPolygon> list, int from, CutPolygon whole)
    {
        list.RemoveRange(from, list.Count - from);
        list.Add(whole);
    }

    private void Divide(CutPolygon polygon, bool flushIsInside, List<CutPolygon> inside, List<CutPolygon> outside)
    {
        var (distances, isBefore, isBehind) = Measure(polygon);
        if (isBefore && isBehind)
        {
            var (near, far) = polygon.Split(distances);
            Pass(front, near, outside);
            Pass(back, far, inside);
            return;
        }

        var isFlush = !isBefore && !isBehind;
        var goesBack = isFlush ? flushIsInside && Vector3.Dot(polygon.Plane.normal, plane.normal) > 0 : isBehind;
        if (goesBack) Pass(back, polygon, inside);
        else Pass(front, polygon, outside);

        void Pass(SolidTree? next, CutPolygon piece, List<CutPolygon> end)
        {
            if (next is null) end.Add(piece);
            else next.Divide(piece, flushIsInside, inside, outside);
        }
    }
}
