using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds out which edges of a box are open, so that they can be cut. An edge isn't open where another block continues one of its faces.
/// If that changes along an edge, the box is divided there.
/// </summary>
internal sealed class BoxCutter(SolidField field)
{
    /// <summary>Smaller gaps than this between two blocks are not seen.</summary>
    private const float Gap = 0.04f;
    private const int MostPieces = 200;

    /// <summary>The cost of one more piece in steps of <see cref="SolidField.Work"/>, and below it that of sorting a neighbour.</summary>
    private const int PieceCost = 2000;
    private const int SortingCost = 30;

    private readonly List<SolidField.Solid> near = [];
    private readonly List<float> ends = [];
    private readonly List<BoxPiece> pieces = [];
    private readonly Stack<BoxPiece> open = [];

    /// <summary>The pieces are valid until the next call.</summary>
    public List<BoxPiece> Cut(Vector3 min, Vector3 max)
    {
        pieces.Clear();
        field.Near(min - new Vector3(0.3f), max + new Vector3(0.3f), near);
        open.Push(new BoxPiece(min, max));
        while (open.TryPop(out var piece))
        {
            if (pieces.Count + open.Count < MostPieces && Divide(piece)) continue;
            pieces.Add(piece with { OpenEdges = OpenEdges(piece), Surroundings = Surroundings(piece) });
        }

        return pieces;
    }

    private bool Divide(in BoxPiece piece)
    {
        for (var axis = 0; axis < 3 && field.Work.Spend(near.Count * SortingCost); axis++)
        {
            if (FindChange(piece, axis) is not var (at, before, after)) continue;
            field.Work.Spend(PieceCost);
            var (lowMax, highMin) = (piece.Max, piece.Min);
            lowMax[axis] = highMin[axis] = at;

            // If one half has cut edges where the other has none, the end face of the uncut half closes the gaps beside the cuts.
            var isLowFuller = (after & ~before) != 0;
            var isHighFuller = (before & ~after) != 0;
            var (low, high) = (1 << axis * 2 + 1, 1 << axis * 2);
            open.Push(piece with { Max = lowMax, Ends = piece.Ends | low, Undrawn = piece.Undrawn | (isLowFuller ? 0 : low) });
            open.Push(piece with { Min = highMin, Ends = piece.Ends | high, Undrawn = piece.Undrawn | (isHighFuller ? 0 : high) });
            return true;
        }

        return false;
    }

    /// <summary>
    /// The first place along an axis where one of the four edges starts or stops being open, and which edges are open before and after it.
    /// </summary>
    private (float At, int Before, int After)? FindChange(in BoxPiece piece, int axis)
    {
        var (from, to) = (piece.Min[axis], piece.Max[axis]);
        ends.Clear();
        foreach (var (min, max, _) in near)
        {
            if (min[axis] > from + Gap && min[axis] < to - Gap) ends.Add(min[axis]);
            if (max[axis] > from + Gap && max[axis] < to - Gap) ends.Add(max[axis]);
        }

        if (ends.Count == 0) return null;
        ends.Sort();
        ends.Add(to);
        var first = EdgesAlong(piece, axis, (from + ends[0]) / 2);
        for (var i = 0; i + 1 < ends.Count; i++)
        {
            if (ends[i + 1] - ends[i] < Gap) continue;
            if (EdgesAlong(piece, axis, (ends[i] + ends[i + 1]) / 2) is var next && next != first) return (ends[i], first, next);
        }

        return null;
    }

    /// <summary>One bit for each of the twelve edges, four for each axis.</summary>
    private int OpenEdges(in BoxPiece piece)
    {
        var edges = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            // Tested at two points, because one of them might just lie in a gap between slanting neighbours.
            var (from, to) = (piece.Min[axis], piece.Max[axis]);
            var open = EdgesAlong(piece, axis, float.Lerp(from, to, 0.3f)) & EdgesAlong(piece, axis, float.Lerp(from, to, 0.7f));
            edges |= open << axis * 4;
        }

        return edges;
    }

    private int EdgesAlong(in BoxPiece piece, int axis, float at)
    {
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        var edges = 0;
        for (var side = 0; side < 4; side++)
        {
            var corner = new Vector3();
            corner[axis] = at;
            corner[k] = (side & 1) == 1 ? piece.Max[k] : piece.Min[k];
            corner[j] = side >> 1 == 1 ? piece.Max[j] : piece.Min[j];
            var (outK, outJ) = ((side & 1) * 2 - 1, (side >> 1) * 2 - 1);

            // An edge isn't open either if another block touches it diagonally: with both edges cut, there would be a slit between them.
            if (!IsSolid(corner, k, outK, j, -outJ) && !IsSolid(corner, j, outJ, k, -outK) && !IsSolid(corner, k, outK, j, outJ))
                edges |= 1 << side;
        }

        return edges;
    }

    /// <summary>What is solid round each corner; see <see cref="BoxPiece.Surroundings"/>.</summary>
    private ulong Surroundings(in BoxPiece piece)
    {
        var found = 0ul;
        for (var corner = 0; corner < 8; corner++)
        {
            var place = piece.Corner(corner);
            for (var part = 0; part < 8; part++)
            {
                // Outwards for every set bit, inwards for the others.
                var way = new Vector3();
                for (var axis = 0; axis < 3; axis++) way[axis] = BoxPiece.Outwards(corner, axis) * BoxPiece.Outwards(part, axis) * Gap;
                if (IsSolid(place + way)) found |= 1ul << corner * 8 + part;
            }
        }

        return found;
    }

    /// <summary>Whether there is something solid a little away from a point, along two axes.</summary>
    private bool IsSolid(Vector3 point, int axis, int way, int other, int otherWay)
    {
        point[axis] += way * Gap;
        point[other] += otherWay * Gap;
        return IsSolid(point);
    }

    private bool IsSolid(Vector3 point)
    {
        if (!field.Work.Spend(near.Count)) return false;
        foreach (var solid in near)
            if (solid.Contains(point, field.Work)) return true;
        return false;
    }
}
