using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds which edges of a box lie open. Where something flush goes on behind an edge, no cut may show; so a box is divided wherever
/// the answer changes along an edge.
/// </summary>
internal sealed class BoxCutter(SolidField field)
{
    /// <summary>Smaller gaps than this between two blocks are not seen.</summary>
    private const float Gap = 0.04f;
    private const int MostPieces = 200;

    private readonly List<SolidField.Solid> near = [];
    private readonly List<float> ends = [];
    private readonly List<BoxPiece> pieces = [];
    private readonly Stack<BoxPiece> open = [];

    /// <summary>The pieces are valid until the next call.</summary>
    public List<BoxPiece> Cut(Vector3 min, Vector3 max)
    {
        pieces.Clear();
        field.Near(min - new Vector3(0.3f), max + new Vector3(0.3f), near);
        open.Push(new BoxPiece(min, max, 0, 0));
        while (open.TryPop(out var piece))
            if (pieces.Count + open.Count >= MostPieces || !Divide(piece)) pieces.Add(piece with { OpenEdges = OpenEdges(piece) });
        return pieces;
    }

    private bool Divide(in BoxPiece piece)
    {
        for (var axis = 0; axis < 3; axis++)
        {
            if (FindChange(piece, axis) is not { } at) continue;
            var (lowMax, highMin) = (piece.Max, piece.Min);
            lowMax[axis] = highMin[axis] = at;
            open.Push(piece with { Max = lowMax, Inner = piece.Inner | 1 << axis * 2 + 1 });
            open.Push(piece with { Min = highMin, Inner = piece.Inner | 1 << axis * 2 });
            return true;
        }

        return false;
    }

    /// <summary>The first place along an axis where one of the four edges begins or ends to be open.</summary>
    private float? FindChange(in BoxPiece piece, int axis)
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
            if (EdgesAlong(piece, axis, (ends[i] + ends[i + 1]) / 2) != first) return ends[i];
        }

        return null;
    }

    /// <summary>One bit for each of the twelve edges, four for each axis.</summary>
    private int OpenEdges(in BoxPiece piece)
    {
        var edges = 0;
        for (var axis = 0; axis < 3; axis++)
            edges |= EdgesAlong(piece, axis, (piece.Min[axis] + piece.Max[axis]) / 2) << axis * 4;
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
            if (!GoesOn(corner, k, outK, j, outJ) && !GoesOn(corner, j, outJ, k, outK)) edges |= 1 << side;
        }

        return edges;
    }

    /// <summary>Whether something lies beyond the face on one axis, flush with the face on the other.</summary>
    private bool GoesOn(Vector3 corner, int beyond, int outward, int within, int withinOut)
    {
        var point = corner;
        point[beyond] += outward * Gap;
        point[within] -= withinOut * Gap;
        foreach (var solid in near)
            if (solid.Contains(point)) return true;
        return false;
    }
}

/// <param name="Inner">One bit for each face that touches another piece of the same box.</param>
/// <param name="OpenEdges">Four bits for each axis.</param>
internal readonly record struct BoxPiece(Vector3 Min, Vector3 Max, int Inner, int OpenEdges)
{
    /// <summary>Whether the edge between two faces is open; faces count -x, +x, -y, +y, -z, +z.</summary>
    public bool IsOpen(int face, int other)
    {
        var along = 3 - face / 2 - other / 2;
        var first = face / 2 == (along + 1) % 3;
        var (k, j) = first ? (face & 1, other & 1) : (other & 1, face & 1);
        return (OpenEdges >> along * 4 + (k | j << 1) & 1) == 1;
    }
}
