using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A piece of a box. Each of its edges is either bevelled from end to end or not at all. Faces are numbered -x, +x, -y, +y, -z, +z. The
/// number of a corner has one bit for each axis, set at the upper end.
/// </summary>
/// <param name="SplitFaces">Bit mask of the faces behind which another piece of the same box follows.</param>
/// <param name="HiddenFaces">Bit mask of the split faces that aren't drawn.</param>
/// <param name="Bevels">Bit mask of the bevelled edges. Each axis has four bits, for the edges that run along it.</param>
/// <param name="SolidOctants">
/// Bit mask of the solid octants around the corners, eight bits for each corner. The number of an octant has one bit for each axis, set if
/// the octant lies outside the piece on that axis.
/// </param>
internal readonly record struct BoxPiece(
    Vector3 Min, Vector3 Max, int SplitFaces = 0, int HiddenFaces = 0, int Bevels = 0, ulong SolidOctants = 0)
{
    /// <summary>How far flush faces overlap. Otherwise, single pixels of the background would show between them.</summary>
    private const float Overlap = 0.003f;

    /// <summary>The largest fraction of a piece's size that one bevel may take.</summary>
    private const float MaxFractionOfSize = 0.3f;
    private const int VerticalAxis = 1;

    /// <summary>How a corner of a face is shifted along an axis.</summary>
    private enum Shift
    {
        None,

        /// <summary>Inwards by the width of a bevel.</summary>
        Bevel,

        /// <summary>Slightly outwards, so that no gap shows between the face and its neighbour.</summary>
        Overlap,

        /// <summary>Slightly inwards, so that the face doesn't stick out from under a block that covers it.</summary>
        TuckUnder,
    }

    /// <summary>What follows beyond the edge of a face: nothing, another face flush with it, or something higher.</summary>
    private enum Neighbour { None, Flush, Higher }

    /// <summary>Whether the edge between two faces is bevelled.</summary>
    public bool HasBevel(int face, int other)
    {
        // The edge runs along the third axis. The numbers of all three axes add up to 3.
        var edgeAxis = 3 - face / 2 - other / 2;

        // Four edges run along this axis. Bit 0 of an edge's number is set at the upper end of the next axis, bit 1 at the upper end of the
        // axis after that.
        var isInOrder = face / 2 == (edgeAxis + 1) % 3;
        var (first, second) = isInOrder ? (face, other) : (other, face);
        var edge = (first & 1) | (second & 1) << 1;
        var mask = 1 << (edgeAxis * 4 + edge);
        return (Bevels & mask) != 0;
    }

    private float BevelWidth(int axis) => MathF.Min(BoxMesh.BevelWidth, (Max[axis] - Min[axis]) * MaxFractionOfSize);

    public Vector3 Corner(int corner) => CornerOf(Min, Max, corner);

    /// <param name="corner">One bit for each axis, set at the upper end.</param>
    public static Vector3 CornerOf(Vector3 min, Vector3 max, int corner) =>
        new((corner & 1) == 0 ? min.X : max.X, (corner & 2) == 0 ? min.Y : max.Y, (corner & 4) == 0 ? min.Z : max.Z);

    /// <summary>Returns a corner, moved inwards along one axis by the width of a bevel.</summary>
    public Vector3 CornerMovedIn(int corner, int axis)
    {
        var position = Corner(corner);
        position[axis] -= Outwards(corner, axis) * BevelWidth(axis);
        return position;
    }

    /// <summary>Returns the face at a corner that is perpendicular to an axis.</summary>
    public static int FaceAt(int corner, int normalAxis) => normalAxis * 2 + (corner >> normalAxis & 1);

    /// <summary>The direction out of the box at a corner: 1 at the upper end of the axis, -1 at the lower.</summary>
    public static int Outwards(int corner, int axis) => (corner >> axis & 1) * 2 - 1;

    /// <summary>Returns where a corner of a face is drawn. Bevels move it inwards, to make room for the strip along the edge.</summary>
    public Vector3 DrawnCorner(int corner, int normalAxis)
    {
        var (axisA, axisB) = ((normalAxis + 1) % 3, (normalAxis + 2) % 3);
        var (shiftA, shiftB) = ChooseShifts(corner, normalAxis);
        var position = Corner(corner);
        position[axisA] += Outwards(corner, axisA) * OutwardDistance(shiftA, axisA);
        position[axisB] += Outwards(corner, axisB) * OutwardDistance(shiftB, axisB);
        return position;
    }

    /// <summary>Returns how far a shift moves a corner out of the box. Negative if it moves the corner inwards.</summary>
    private float OutwardDistance(Shift shift, int axis) => shift switch
    {
        Shift.Bevel => -BevelWidth(axis),
        Shift.Overlap => Overlap,

        // More downwards: the depth of a vertical face is imprecise when it is seen edge-on, so single pixels would show through the floor.
        Shift.TuckUnder => axis == VerticalAxis ? -Overlap : -Overlap / 4,
        _ => 0,
    };

    /// <summary>
    /// Chooses how a corner of a face is shifted along the two axes that the face spans. The comments describe a top face. Other faces work
    /// in the same way.
    /// </summary>
    private (Shift A, Shift B) ChooseShifts(int corner, int normalAxis)
    {
        var (axisA, axisB) = ((normalAxis + 1) % 3, (normalAxis + 2) % 3);
        var (face, sideA, sideB) = (FaceAt(corner, normalAxis), FaceAt(corner, axisA), FaceAt(corner, axisB));
        var hasBevelA = HasBevel(face, sideA);
        var hasBevelB = HasBevel(face, sideB);

        // If another block stands on this one, the top face has no bevels. But the vertical edge at the corner may still have one, and the
        // corner would stick out of it.
        var wouldStickOut = !hasBevelA && !hasBevelB && IsCutOff(corner, normalAxis);
        var isCovered = NeighbourAt(corner, normalAxis, beyondA: 0, beyondB: 0) == Neighbour.Higher;
        var isSplitFace = IsSplitFace(corner, normalAxis);

        // Below a block, two faces must overlap if they are horizontal or belong to the same box. Otherwise, the gap between them would
        // reach out from under the block. Vertical faces of different boxes mustn't: they would rise above the floor beside them.
        var isHorizontal = normalAxis == VerticalAxis;
        var otherCorner = corner ^ 1 << (axisA == VerticalAxis ? axisB : axisA);
        var isSideCovered = isCovered && NeighbourAt(otherCorner, normalAxis, beyondA: 0, beyondB: 0) == Neighbour.Higher;
        return (
            ShiftTowards(NeighbourAt(corner, normalAxis, beyondA: 1, beyondB: 0), hasBevelA, IsSplitFace(corner, axisA)),
            ShiftTowards(NeighbourAt(corner, normalAxis, beyondA: 0, beyondB: 1), hasBevelB, IsSplitFace(corner, axisB)));

        Shift ShiftTowards(Neighbour neighbour, bool hasBevel, bool endsAtSplit)
        {
            if (hasBevel) return Shift.Bevel;
            if (wouldStickOut)
            {
                // Moving away from a flush neighbour would open a gap. But a face between two pieces of the same box mustn't overlap the
                // neighbour: single pixels of it would show in the colour of the box's sides.
                if (neighbour == Neighbour.Flush) return isSplitFace ? Shift.TuckUnder : Shift.Overlap;

                // A sloping rim may cover a vertical face only partly. A narrower face would then leave a hole.
                if (isHorizontal || isSplitFace || isSideCovered) return Shift.Bevel;
            }

            if (isCovered && !(neighbour == Neighbour.Higher && (isHorizontal || endsAtSplit))) return Shift.TuckUnder;
            return neighbour == Neighbour.None ? Shift.None : Shift.Overlap;
        }
    }

    /// <summary>Whether a bevel or a notch at the edge that is perpendicular to a face takes away its corner.</summary>
    private bool IsCutOff(int corner, int normalAxis)
    {
        var (axisA, axisB) = ((normalAxis + 1) % 3, (normalAxis + 2) % 3);
        return HasBevel(FaceAt(corner, axisA), FaceAt(corner, axisB)) || IsInnerCorner(corner, axisA) || IsInnerCorner(corner, axisB);
    }

    /// <summary>
    /// Whether a neighbour covers a corner of a face, but has a bevel there that ends at the face. A small triangle of the face then shows.
    /// </summary>
    public bool IsBevelEnd(int corner, int normalAxis) =>
        NeighbourAt(corner, normalAxis, beyondA: 0, beyondB: 0) == Neighbour.Higher
            && NeighbourAt(corner, normalAxis, beyondA: 1, beyondB: 0) != Neighbour.Higher
            && NeighbourAt(corner, normalAxis, beyondA: 0, beyondB: 1) != Neighbour.Higher
            && NeighbourAt(corner, normalAxis, beyondA: 1, beyondB: 1) != Neighbour.Higher
            && !IsCutOff(corner, normalAxis);

    /// <summary>Whether the box was split at this face, so that another piece follows behind it.</summary>
    public bool IsSplitFace(int corner, int normalAxis) => (SplitFaces >> FaceAt(corner, normalAxis) & 1) == 1;

    /// <summary>
    /// Whether this is the inner corner of an L-shaped surface: neighbours continue the face on both sides, but not diagonally. The bevels
    /// of the two neighbours meet there and cut a notch into the face.
    /// </summary>
    public bool IsInnerCorner(int corner, int normalAxis) =>
        NeighbourAt(corner, normalAxis, beyondA: 1, beyondB: 0) == Neighbour.Flush
            && NeighbourAt(corner, normalAxis, beyondA: 0, beyondB: 1) == Neighbour.Flush
            && NeighbourAt(corner, normalAxis, beyondA: 1, beyondB: 1) == Neighbour.None;

    /// <summary>Returns what lies in one of the four quadrants around a corner of a face.</summary>
    /// <param name="beyondA">1 if the quadrant lies beyond the face on the first axis that the face spans, otherwise 0.</param>
    /// <param name="beyondB">The same for the second axis.</param>
    private Neighbour NeighbourAt(int corner, int normalAxis, int beyondA, int beyondB)
    {
        var octantBelow = beyondA << (normalAxis + 1) % 3 | beyondB << (normalAxis + 2) % 3;
        var octantAbove = octantBelow | 1 << normalAxis;
        if (IsSolid(corner, octantAbove)) return Neighbour.Higher;
        return IsSolid(corner, octantBelow) ? Neighbour.Flush : Neighbour.None;
    }

    private bool IsSolid(int corner, int octant) => (SolidOctants >> corner * 8 + octant & 1) == 1;
}
