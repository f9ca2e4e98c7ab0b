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

    /// <summary>Flush faces overlap by so much, or single pixels between them would stay open.</summary>
    private const float Lap = 0.003f;

    /// <summary>Open edges move in; hidden faces stay a little below the one that covers them.</summary>
    private enum Way { Stay, In, Lap, Tuck }

    private enum Ground { None, Flush, Higher }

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
            if (FindChange(piece, axis) is not var (at, before, after)) continue;
            var (lowMax, highMin) = (piece.Max, piece.Min);
            lowMax[axis] = highMin[axis] = at;

            // The end of the fuller half closes the gaps beside the cuts of the other one.
            var (isLowFuller, isHighFuller) = ((after & ~before) != 0, (before & ~after) != 0);
            open.Push(piece with { Max = lowMax, Inner = isLowFuller ? piece.Inner : piece.Inner | 1 << axis * 2 + 1 });
            open.Push(piece with { Min = highMin, Inner = isHighFuller ? piece.Inner : piece.Inner | 1 << axis * 2 });
            return true;
        }

        return false;
    }

    /// <summary>The first place along an axis where one of the four edges begins or ends to be open, and the open ones on both sides.</summary>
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

            // What touches the edge from across it would show a slit where both are cut.
            if (!IsSolid(corner, k, outK, j, -outJ) && !IsSolid(corner, j, outJ, k, -outK) && !IsSolid(corner, k, outK, j, outJ)) edges |= 1 << side;
        }

        return edges;
    }

    /// <summary>Where a corner of a face is drawn: moved in from open edges, so that a strip fits between the faces.</summary>
    public Vector3 Place(in BoxPiece piece, int corner, int axis)
    {
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        var (wayK, wayJ) = Ways(piece, corner, axis);
        var place = piece.Corner(corner);
        place[k] += BoxPiece.Outwards(corner, k) * Shift(wayK, piece, k);
        place[j] += BoxPiece.Outwards(corner, j) * Shift(wayJ, piece, j);
        return place;

        static float Shift(Way way, in BoxPiece piece, int axis) => way switch
        {
            Way.In => -piece.CutAlong(axis),
            Way.Lap => Lap,
            Way.Tuck => -Lap / 4,
            _ => 0,
        };
    }

    private (Way K, Way J) Ways(in BoxPiece piece, int corner, int axis)
    {
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        int Face(int of) => of * 2 + (corner >> of & 1);
        var (openK, openJ) = (piece.IsOpen(Face(axis), Face(k)), piece.IsOpen(Face(axis), Face(j)));
        var around = Around(piece, corner, axis);
        var (wayK, wayJ) = (Beyond(around.K), Beyond(around.J));
        if (openK || openJ) return (openK ? Way.In : wayK, openJ ? Way.In : wayJ);

        // Hidden ends of a block must not stick out where the edges before them are cut.
        var follows = piece.IsOpen(Face(k), Face(j)) || IsInner(piece, corner, k) || IsInner(piece, corner, j);
        return follows ? (Way.In, Way.In) : (wayK, wayJ);

        Way Beyond(Ground next) => around.Here == Ground.Higher ? Way.Tuck : next == Ground.None ? Way.Stay : Way.Lap;
    }

    /// <summary>Whether two open edges meet at the corner of a face, so that the face ends in a notch where their cuts cross.</summary>
    public bool IsInner(in BoxPiece piece, int corner, int axis) => Around(piece, corner, axis) is (_, Ground.Flush, Ground.Flush, Ground.None);

    /// <summary>What a face is like at its corner, and how it goes on beyond it: on one axis, on the other, and on both.</summary>
    private (Ground Here, Ground K, Ground J, Ground Across) Around(in BoxPiece piece, int corner, int axis)
    {
        var place = piece.Corner(corner);
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        var (outK, outJ, up) = (BoxPiece.Outwards(corner, k), BoxPiece.Outwards(corner, j), BoxPiece.Outwards(corner, axis));
        return (At(-outK, -outJ), At(outK, -outJ), At(-outK, outJ), At(outK, outJ));

        Ground At(int wayK, int wayJ)
        {
            var point = place;
            point[k] += wayK * Gap;
            point[j] += wayJ * Gap;
            if (IsSolid(point, axis, up, axis, 0)) return Ground.Higher;
            return IsSolid(point, axis, -up, axis, 0) ? Ground.Flush : Ground.None;
        }
    }

    /// <summary>Whether something lies a little off a point on two axes.</summary>
    private bool IsSolid(Vector3 point, int axis, int way, int other, int otherWay)
    {
        point[axis] += way * Gap;
        point[other] += otherWay * Gap;
        foreach (var solid in near)
            if (solid.Contains(point)) return true;
        return false;
    }
}

/// <param name="Inner">One bit for each face that is not drawn, since another piece of the same box goes on there.</param>
/// <param name="OpenEdges">Four bits for each axis.</param>
internal readonly record struct BoxPiece(Vector3 Min, Vector3 Max, int Inner, int OpenEdges)
{
    public float CutAlong(int axis) => MathF.Min(BoxMesh.Cut, (Max[axis] - Min[axis]) * 0.3f);

    /// <summary>Corners count with one bit for each axis, set at the upper end.</summary>
    public Vector3 Corner(int corner) =>
        new((corner & 1) == 0 ? Min.X : Max.X, (corner & 2) == 0 ? Min.Y : Max.Y, (corner & 4) == 0 ? Min.Z : Max.Z);

    public static int Outwards(int corner, int axis) => (corner >> axis & 1) * 2 - 1;

    /// <summary>Whether the edge between two faces is open; faces count -x, +x, -y, +y, -z, +z.</summary>
    public bool IsOpen(int face, int other)
    {
        var along = 3 - face / 2 - other / 2;
        var first = face / 2 == (along + 1) % 3;
        var (k, j) = first ? (face & 1, other & 1) : (other & 1, face & 1);
        return (OpenEdges >> along * 4 + (k | j << 1) & 1) == 1;
    }
}
