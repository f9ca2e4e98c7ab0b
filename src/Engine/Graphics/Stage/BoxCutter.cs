using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds the edges of a box that get a bevel: those that no neighbour touches or continues. If a neighbour covers only a part of an edge,
/// the box is split there.
/// </summary>
internal sealed class BoxCutter(SolidField field)
{
    /// <summary>Blocks count as touching if the gap between them is smaller than this.</summary>
    private const float Gap = 0.04f;

    /// <summary>Solids within this distance of a box are its neighbours. Must be larger than <see cref="Gap"/>.</summary>
    private const float SearchMargin = 0.3f;

    /// <summary>The least thickness of a wedge at the distance <see cref="Gap"/> from its sharp edge.</summary>
    private const float WedgeThickness = 0.0005f;

    /// <summary>The largest error of the height at which a slope ends.</summary>
    private const float SlopePrecision = 0.005f;

    /// <summary>Narrower boxes, such as rims, aren't split all along their length for the sake of the short edges at their ends.</summary>
    private const float MinWidth = 1;
    private const int VerticalAxis = 1;
    private const int MaxPieces = 200;

    /// <summary>The costs of splitting a piece and of sorting one neighbour, in steps of <see cref="SolidField.Budget"/>.</summary>
    private const int SplitCost = 2000, SortingCost = 30;

    private readonly List<SolidField.Solid> neighbours = [];
    private readonly List<float> neighbourEnds = [];
    private readonly List<BoxPiece> pieces = [];
    private readonly Stack<BoxPiece> unfinished = [];

    /// <summary>
    /// Splits a box into pieces, so that each edge of a piece is either bevelled from end to end or not at all. The returned list is reused
    /// by the next call.
    /// </summary>
    /// <param name="part">The part that the box belongs to. Needed only if it has mitred ends.</param>
    public List<BoxPiece> Cut(Vector3 min, Vector3 max, StagePart? part = null)
    {
        pieces.Clear();
        field.FindNear(min - new Vector3(SearchMargin), max + new Vector3(SearchMargin), neighbours);
        foreach (var end in part?.MiteredEnds ?? []) ContinueBeyond(end, min, max);
        unfinished.Push(new BoxPiece(min, max));
        while (unfinished.TryPop(out var piece))
        {
            var maySplit = pieces.Count + unfinished.Count < MaxPieces;
            if (maySplit && Split(piece) is { } halves)
            {
                unfinished.Push(halves.Lower);
                unfinished.Push(halves.Upper);
                continue;
            }

            pieces.Add(piece with { Bevels = FindBevels(piece), SolidOctants = FindSolidOctants(piece) });
        }

        return pieces;
    }

    /// <summary>
    /// The neighbour at a mitred end covers only a part of the square end. Replaces it by a copy of the box that continues it in a straight
    /// line.
    /// </summary>
    private void ContinueBeyond(MiteredEnd end, Vector3 min, Vector3 max)
    {
        neighbours.RemoveAll(solid => solid.Part == end.Neighbour);
        var shift = end.Outwards * SearchMargin;
        neighbours.Add(new(min + shift, (max + shift) with { Y = MathF.Min(max.Y, end.NeighbourTop) }));
    }

    /// <summary>Splits a piece where the bevel of one of its edges begins or ends.</summary>
    /// <returns>Null if there is no such place, or if the budget is used up.</returns>
    private (BoxPiece Lower, BoxPiece Upper)? Split(in BoxPiece piece)
    {
        for (var axis = 0; axis < 3; axis++)
        {
            if (!field.Budget.Spend(neighbours.Count * SortingCost)) return null;
            if ((FindBevelChange(piece, axis) ?? FindEndOfSlope(piece, axis)) is not { } change) continue;
            field.Budget.Spend(SplitCost);
            var lowerMax = piece.Max;
            var upperMin = piece.Min;
            lowerMax[axis] = change.Position;
            upperMin[axis] = change.Position;

            // The halves touch at the upper face of the lower half and the lower face of the upper half. Such a face is hidden, unless the
            // other half has an additional bevel: it cuts off an edge, so that the face shows there.
            var upperFace = 1 << axis * 2 + 1;
            var lowerFace = 1 << axis * 2;
            var showsUpperFace = (change.BevelsAfter & ~change.BevelsBefore) != 0;
            var showsLowerFace = (change.BevelsBefore & ~change.BevelsAfter) != 0;
            var lower = piece with
            {
                Max = lowerMax,
                SplitFaces = piece.SplitFaces | upperFace,
                HiddenFaces = piece.HiddenFaces | (showsUpperFace ? 0 : upperFace),
            };
            var upper = piece with
            {
                Min = upperMin,
                SplitFaces = piece.SplitFaces | lowerFace,
                HiddenFaces = piece.HiddenFaces | (showsLowerFace ? 0 : lowerFace),
            };
            return (lower, upper);
        }

        return null;
    }

    /// <summary>
    /// Returns the first position along an axis at which a bevel begins or ends, and bit masks of the bevels before and after it. Only the
    /// four edges that run along the axis are checked.
    /// </summary>
    private (float Position, int BevelsBefore, int BevelsAfter)? FindBevelChange(in BoxPiece piece, int axis)
    {
        // Bevels can only change where a neighbour begins or ends.
        var (from, to) = (piece.Min[axis], piece.Max[axis]);
        neighbourEnds.Clear();
        foreach (var (min, max, _, _) in neighbours)
        {
            if (min[axis] > from + Gap && min[axis] < to - Gap) neighbourEnds.Add(min[axis]);
            if (max[axis] > from + Gap && max[axis] < to - Gap) neighbourEnds.Add(max[axis]);
        }

        if (neighbourEnds.Count == 0) return null;
        neighbourEnds.Sort();
        neighbourEnds.Add(to);
        var bevelsBefore = FindBevelsAt(piece, axis, (from + neighbourEnds[0]) / 2);
        for (var i = 0; i + 1 < neighbourEnds.Count; i++)
        {
            var (end, nextEnd) = (neighbourEnds[i], neighbourEnds[i + 1]);
            if (nextEnd - end < Gap) continue;
            var bevelsAfter = FindBevelsAt(piece, axis, (end + nextEnd) / 2);
            if (bevelsAfter != bevelsBefore) return (end, bevelsBefore, bevelsAfter);
        }

        return null;
    }

    /// <summary>
    /// Does the same as <see cref="FindBevelChange"/> for edges beside a slope or a disc, which ends there at another place than its
    /// bounds.
    /// </summary>
    private (float Position, int BevelsBefore, int BevelsAfter)? FindEndOfSlope(in BoxPiece piece, int axis)
    {
        if (!neighbours.Exists(static neighbour => neighbour.Mesh != null)) return null;
        if (axis != VerticalAxis && piece.Max[axis] - piece.Min[axis] < MinWidth) return null;
        var (below, above) = TestedRange(piece, axis);
        var bevelsBelow = FindBevelsAt(piece, axis, below);
        var bevelsAbove = FindBevelsAt(piece, axis, above);
        if (bevelsBelow == bevelsAbove) return null;
        while (above - below > SlopePrecision)
        {
            var middle = (below + above) / 2;
            var bevels = FindBevelsAt(piece, axis, middle);
            if (bevels == bevelsBelow) below = middle;
            else (above, bevelsAbove) = (middle, bevels);
        }

        return (above, bevelsBelow, bevelsAbove);
    }

    /// <summary>Returns two coordinates on an edge. One alone might lie in a gap between slanted neighbours.</summary>
    private static (float From, float To) TestedRange(in BoxPiece piece, int axis) =>
        (float.Lerp(piece.Min[axis], piece.Max[axis], 0.3f), float.Lerp(piece.Min[axis], piece.Max[axis], 0.7f));

    /// <summary>Returns the bit mask for <see cref="BoxPiece.Bevels"/>.</summary>
    private int FindBevels(in BoxPiece piece)
    {
        var bevels = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            var (from, to) = TestedRange(piece, axis);
            var both = FindBevelsAt(piece, axis, from) & FindBevelsAt(piece, axis, to);
            bevels |= both << axis * 4;
        }

        return bevels;
    }

    /// <summary>Checks the four edges along an axis at one coordinate. Returns a bit mask of those that get a bevel there.</summary>
    private int FindBevelsAt(in BoxPiece piece, int axis, float coordinate)
    {
        var (axisA, axisB) = ((axis + 1) % 3, (axis + 2) % 3);
        var bevels = 0;
        for (var edge = 0; edge < 4; edge++)
        {
            var (isUpperA, isUpperB) = ((edge & 1) == 1, edge >> 1 == 1);
            var point = new Vector3();
            point[axis] = coordinate;
            point[axisA] = isUpperA ? piece.Max[axisA] : piece.Min[axisA];
            point[axisB] = isUpperB ? piece.Max[axisB] : piece.Min[axisB];
            var (outA, outB) = (isUpperA ? 1 : -1, isUpperB ? 1 : -1);

            // The box fills one of the four quadrants around the edge. A solid in one of the two next to it continues a face of the box.
            var isFaceContinued = IsSolidBeside(point, axisA, outA, axisB, -outB) || IsSolidBeside(point, axisA, -outA, axisB, outB);
            if (isFaceContinued) continue;

            // A solid in the opposite quadrant touches the box only at this edge. With bevels on both, there would be a gap.
            var isTouchedDiagonally = IsSolidBeside(point, axisA, outA, axisB, outB);
            if (!isTouchedDiagonally && !IsWedgeBeside(piece, axis, point)) bevels |= 1 << edge;
        }

        return bevels;
    }

    /// <summary>Returns the bit mask for <see cref="BoxPiece.SolidOctants"/>.</summary>
    private ulong FindSolidOctants(in BoxPiece piece)
    {
        var solidOctants = 0ul;
        for (var corner = 0; corner < 8; corner++)
        {
            var position = piece.Corner(corner);
            for (var octant = 0; octant < 8; octant++)
            {
                var offset = new Vector3();
                for (var axis = 0; axis < 3; axis++)
                {
                    var isOutside = (octant >> axis & 1) == 1;
                    offset[axis] = BoxPiece.Outwards(corner, axis) * (isOutside ? Gap : -Gap);
                }

                if (IsSolid(position + offset)) solidOctants |= 1ul << corner * 8 + octant;
            }
        }

        return solidOctants;
    }

    /// <summary>Two axes form four quadrants around a point. Checks whether there is a solid in the given one.</summary>
    /// <param name="signA">1 for the upper side of axis <paramref name="axisA"/>, -1 for the lower.</param>
    private bool IsSolidBeside(Vector3 point, int axisA, int signA, int axisB, int signB)
    {
        point[axisA] += signA * Gap;
        point[axisB] += signB * Gap;
        return IsSolid(point);
    }

    /// <summary>
    /// Whether a wedge rises from a top edge, such as the foot of a round corner. Beside the edge, it is thinner than <see cref="Gap"/>,
    /// so it lies neither in the quadrant above nor in the one below.
    /// </summary>
    /// <param name="point">A point on the edge.</param>
    private bool IsWedgeBeside(in BoxPiece piece, int axis, Vector3 point)
    {
        if (axis == VerticalAxis || point.Y < piece.Max.Y) return false;
        var otherAxis = 2 - axis;
        point[otherAxis] += point[otherAxis] < piece.Max[otherAxis] ? -Gap : Gap;
        point.Y += WedgeThickness;
        return IsSolid(point);
    }

    private bool IsSolid(Vector3 point)
    {
        if (!field.Budget.Spend(neighbours.Count)) return false;
        foreach (var solid in neighbours)
            if (solid.Contains(point, field.Budget)) return true;
        return false;
    }
}
