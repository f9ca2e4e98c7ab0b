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

    /// <summary>How far around a box neighbours are looked for; more than the gap across which they can touch it.</summary>
    private const float SearchMargin = 0.3f;
    private const int MaxPieces = 200;

    /// <summary>The cost of one more piece in steps of <see cref="SolidField.Work"/>, and below it that of sorting a neighbour.</summary>
    private const int PieceCost = 2000;
    private const int SortingCost = 30;

    private readonly List<SolidField.Solid> neighbours = [];
    private readonly List<float> neighbourEnds = [];
    private readonly List<BoxPiece> pieces = [];
    private readonly Stack<BoxPiece> toDivide = [];

    /// <summary>
    /// Divides a box into pieces, so that each edge of a piece is either open or closed from end to end. The pieces are valid until the
    /// next call.
    /// </summary>
    public List<BoxPiece> Cut(Vector3 min, Vector3 max)
    {
        pieces.Clear();
        field.FindNear(min - new Vector3(SearchMargin), max + new Vector3(SearchMargin), neighbours);
        toDivide.Push(new BoxPiece(min, max));
        while (toDivide.TryPop(out var piece))
        {
            var mayDivide = pieces.Count + toDivide.Count < MaxPieces;
            if (mayDivide && TryDivide(piece)) continue;
            pieces.Add(piece with { OpenEdges = FindOpenEdges(piece), Surroundings = FindSurroundings(piece) });
        }

        return pieces;
    }

    /// <summary>Divides a piece where one of its edges starts or stops being open, and puts both halves on the stack.</summary>
    /// <returns>False if each edge is either open or closed from end to end, or if the work is used up.</returns>
    private bool TryDivide(in BoxPiece piece)
    {
        for (var axis = 0; axis < 3; axis++)
        {
            if (!field.Work.Spend(neighbours.Count * SortingCost)) return false;
            if (FindChange(piece, axis) is not { } change) continue;
            field.Work.Spend(PieceCost);
            var lowMax = piece.Max;
            var highMin = piece.Min;
            lowMax[axis] = change.At;
            highMin[axis] = change.At;

            // The bits of the two end faces at which the halves touch.
            var lowEnd = 1 << axis * 2 + 1;
            var highEnd = 1 << axis * 2;

            // If one half has cut edges where the other has none, the end face of the uncut half closes the gaps beside the cuts.
            var isLowEndDrawn = (change.OpenAfter & ~change.OpenBefore) != 0;
            var isHighEndDrawn = (change.OpenBefore & ~change.OpenAfter) != 0;
            toDivide.Push(piece with
            {
                Max = lowMax,
                Ends = piece.Ends | lowEnd,
                Undrawn = piece.Undrawn | (isLowEndDrawn ? 0 : lowEnd),
            });
            toDivide.Push(piece with
            {
                Min = highMin,
                Ends = piece.Ends | highEnd,
                Undrawn = piece.Undrawn | (isHighEndDrawn ? 0 : highEnd),
            });
            return true;
        }

        return false;
    }

    /// <summary>
    /// The first place along an axis where one of the four edges starts or stops being open, and which edges are open before and after it.
    /// </summary>
    private (float At, int OpenBefore, int OpenAfter)? FindChange(in BoxPiece piece, int axis)
    {
        // Something can only change where a neighbour begins or ends.
        var (from, to) = (piece.Min[axis], piece.Max[axis]);
        neighbourEnds.Clear();
        foreach (var (min, max, _) in neighbours)
        {
            if (min[axis] > from + Gap && min[axis] < to - Gap) neighbourEnds.Add(min[axis]);
            if (max[axis] > from + Gap && max[axis] < to - Gap) neighbourEnds.Add(max[axis]);
        }

        if (neighbourEnds.Count == 0) return null;
        neighbourEnds.Sort();
        neighbourEnds.Add(to);
        var openBefore = OpenEdgesAt(piece, axis, (from + neighbourEnds[0]) / 2);
        for (var i = 0; i + 1 < neighbourEnds.Count; i++)
        {
            var (end, nextEnd) = (neighbourEnds[i], neighbourEnds[i + 1]);
            if (nextEnd - end < Gap) continue;
            var openAfter = OpenEdgesAt(piece, axis, (end + nextEnd) / 2);
            if (openAfter != openBefore) return (end, openBefore, openAfter);
        }

        return null;
    }

    /// <summary>One bit for each of the twelve edges, four for each axis.</summary>
    private int FindOpenEdges(in BoxPiece piece)
    {
        var edges = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            // Tested at two points, because one of them might just lie in a gap between slanting neighbours.
            var (from, to) = (piece.Min[axis], piece.Max[axis]);
            var open = OpenEdgesAt(piece, axis, float.Lerp(from, to, 0.3f)) & OpenEdgesAt(piece, axis, float.Lerp(from, to, 0.7f));
            edges |= open << axis * 4;
        }

        return edges;
    }

    /// <summary>Which of the four edges along an axis are open at one place of it. One bit for each edge.</summary>
    private int OpenEdgesAt(in BoxPiece piece, int axis, float coordinate)
    {
        var (axisA, axisB) = ((axis + 1) % 3, (axis + 2) % 3);
        var openEdges = 0;
        for (var edge = 0; edge < 4; edge++)
        {
            var (isUpperA, isUpperB) = ((edge & 1) == 1, edge >> 1 == 1);
            var point = new Vector3();
            point[axis] = coordinate;
            point[axisA] = isUpperA ? piece.Max[axisA] : piece.Min[axisA];
            point[axisB] = isUpperB ? piece.Max[axisB] : piece.Min[axisB];
            var (outA, outB) = (isUpperA ? 1 : -1, isUpperB ? 1 : -1);

            var isFaceContinued = IsSolidBeside(point, axisA, outA, axisB, -outB) || IsSolidBeside(point, axisA, -outA, axisB, outB);
            if (isFaceContinued) continue;

            // An edge isn't open either if another block touches it diagonally: with both edges cut, there would be a slit between them.
            if (!IsSolidBeside(point, axisA, outA, axisB, outB)) openEdges |= 1 << edge;
        }

        return openEdges;
    }

    /// <summary>What is solid round each corner; see <see cref="BoxPiece.Surroundings"/>.</summary>
    private ulong FindSurroundings(in BoxPiece piece)
    {
        var surroundings = 0ul;
        for (var corner = 0; corner < 8; corner++)
        {
            var position = piece.Corner(corner);
            for (var direction = 0; direction < 8; direction++)
            {
                var offset = new Vector3();
                for (var axis = 0; axis < 3; axis++)
                {
                    var leadsOut = (direction >> axis & 1) == 1;
                    offset[axis] = BoxPiece.Outwards(corner, axis) * (leadsOut ? Gap : -Gap);
                }

                if (IsSolid(position + offset)) surroundings |= 1ul << corner * 8 + direction;
            }
        }

        return surroundings;
    }

    /// <summary>Whether there is something solid a little away from a point, along two axes.</summary>
    /// <param name="signA">1 if upwards along axis <paramref name="axisA"/>, -1 if downwards.</param>
    private bool IsSolidBeside(Vector3 point, int axisA, int signA, int axisB, int signB)
    {
        point[axisA] += signA * Gap;
        point[axisB] += signB * Gap;
        return IsSolid(point);
    }

    private bool IsSolid(Vector3 point)
    {
        if (!field.Work.Spend(neighbours.Count)) return false;
        foreach (var solid in neighbours)
            if (solid.Contains(point, field.Work)) return true;
        return false;
    }
}
