using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A part of a box. From end to end, each of its edges is either open (it can be seen, and is cut) or closed. Faces are numbered -x, +x,
/// -y, +y, -z, +z. The number of a corner has one bit for each axis, set at the upper end.
/// </summary>
/// <param name="Ends">One bit for each face at which another piece of the same box continues.</param>
/// <param name="Undrawn">One bit for each of these faces that isn't drawn.</param>
/// <param name="OpenEdges">One bit for each edge, four for each axis.</param>
/// <param name="Surroundings">
/// Eight bits for each corner, one for each direction in which something solid may touch it. The number of a direction has one bit for
/// each axis, set if it leads out of the piece.
/// </param>
internal readonly record struct BoxPiece(
    Vector3 Min, Vector3 Max, int Ends = 0, int Undrawn = 0, int OpenEdges = 0, ulong Surroundings = 0)
{
    /// <summary>How far flush faces overlap. Without this, single pixels between them would stay empty.</summary>
    private const float Lap = 0.003f;

    /// <summary>The largest fraction of a piece's size that the cut of one edge may take.</summary>
    private const float MaxFractionOfSize = 0.3f;

    /// <summary>
    /// How the corner of a face moves: not at all, inwards from a cut edge, outwards over a flush neighbour, or a little inwards, below the
    /// face that covers it.
    /// </summary>
    private enum Move { Stay, In, Lap, Tuck }

    /// <summary>What lies beside a face: nothing, something flush with it, or something higher.</summary>
    private enum Neighbour { None, Flush, Higher }

    /// <summary>Whether the edge between two faces is open.</summary>
    public bool IsOpen(int face, int other)
    {
        // The numbers of the three axes add up to 3.
        var edgeAxis = 3 - face / 2 - other / 2;
        var (side, otherSide) = (face & 1, other & 1);
        var isInOrder = face / 2 == (edgeAxis + 1) % 3;
        var edge = isInOrder ? side | otherSide << 1 : otherSide | side << 1;
        return (OpenEdges >> edgeAxis * 4 + edge & 1) == 1;
    }

    /// <summary>How far edges are cut back along an axis.</summary>
    private float CutAlong(int axis) => MathF.Min(BoxMesh.Cut, (Max[axis] - Min[axis]) * MaxFractionOfSize);

    public Vector3 Corner(int corner) => CornerOf(Min, Max, corner);

    /// <param name="corner">One bit for each axis, set at the upper end.</param>
    public static Vector3 CornerOf(Vector3 min, Vector3 max, int corner) =>
        new((corner & 1) == 0 ? min.X : max.X, (corner & 2) == 0 ? min.Y : max.Y, (corner & 4) == 0 ? min.Z : max.Z);

    /// <summary>A corner, moved inwards along one axis by the depth of a cut.</summary>
    public Vector3 CornerMovedIn(int corner, int axis)
    {
        var position = Corner(corner);
        position[axis] -= Outwards(corner, axis) * CutAlong(axis);
        return position;
    }

    /// <summary>The face at a corner that is perpendicular to an axis.</summary>
    public static int FaceAt(int corner, int axis) => axis * 2 + (corner >> axis & 1);

    /// <summary>The direction out of the box at a corner: 1 at the upper end of the axis, -1 at the lower.</summary>
    public static int Outwards(int corner, int axis) => (corner >> axis & 1) * 2 - 1;

    /// <summary>Where a corner of a face is drawn: moved in from open edges, so that a strip fits between the faces.</summary>
    /// <param name="axis">The axis that is perpendicular to the face.</param>
    public Vector3 DrawnCorner(int corner, int axis)
    {
        // The two axes of the face.
        var (axisA, axisB) = ((axis + 1) % 3, (axis + 2) % 3);
        var (moveA, moveB) = MovesOf(corner, axis);
        var position = Corner(corner);
        position[axisA] += Outwards(corner, axisA) * Distance(moveA, axisA);
        position[axisB] += Outwards(corner, axisB) * Distance(moveB, axisB);
        return position;
    }

    /// <summary>How far a move leads outwards.</summary>
    private float Distance(Move move, int axis) => move switch
    {
        Move.In => -CutAlong(axis),
        Move.Lap => Lap,
        Move.Tuck => -Lap / 4,
        _ => 0,
    };

    /// <summary>How the corner of a face moves along the two axes of the face.</summary>
    private (Move A, Move B) MovesOf(int corner, int axis)
    {
        var (axisA, axisB) = ((axis + 1) % 3, (axis + 2) % 3);
        var (face, faceA, faceB) = (FaceAt(corner, axis), FaceAt(corner, axisA), FaceAt(corner, axisB));
        var isOpenA = IsOpen(face, faceA);
        var isOpenB = IsOpen(face, faceB);
        var neighbourA = NeighbourAt(corner, axis, beyondA: 1, beyondB: 0);
        var neighbourB = NeighbourAt(corner, axis, beyondA: 0, beyondB: 1);

        // The hidden end of a block would stick out where the edge that leads to it is cut, so its corner moves inwards. But where the face
        // continues flush, the corner stays: only the corner is hidden there, and moving it would open a slit.
        var isEdgeToCornerCut = IsOpen(faceA, faceB) || IsInner(corner, axisA) || IsInner(corner, axisB);
        if (!isOpenA && !isOpenB && isEdgeToCornerCut)
        {
            // A face between two pieces of the same box must not stick out of the box.
            var flush = IsEnd(corner, axis) ? Move.Tuck : Move.Lap;
            return (neighbourA == Neighbour.Flush ? flush : Move.In, neighbourB == Neighbour.Flush ? flush : Move.In);
        }

        var isHidden = NeighbourAt(corner, axis, beyondA: 0, beyondB: 0) == Neighbour.Higher;
        return (isOpenA ? Move.In : MoveTowards(neighbourA), isOpenB ? Move.In : MoveTowards(neighbourB));

        Move MoveTowards(Neighbour neighbour)
        {
            if (isHidden) return Move.Tuck;
            return neighbour == Neighbour.None ? Move.Stay : Move.Lap;
        }
    }

    /// <summary>Whether another piece of the same box goes on at the face of a corner.</summary>
    public bool IsEnd(int corner, int axis) => (Ends >> FaceAt(corner, axis) & 1) == 1;

    /// <summary>Whether two open edges meet at the corner of a face, so that the face ends in a notch where their cuts cross.</summary>
    public bool IsInner(int corner, int axis) =>
        NeighbourAt(corner, axis, beyondA: 1, beyondB: 0) == Neighbour.Flush
            && NeighbourAt(corner, axis, beyondA: 0, beyondB: 1) == Neighbour.Flush
            && NeighbourAt(corner, axis, beyondA: 1, beyondB: 1) == Neighbour.None;

    /// <summary>
    /// What lies at a corner of a face. A and B are the two axes of the face. If <paramref name="beyondA"/> or <paramref name="beyondB"/>
    /// is 1, the position just beyond the corner on that axis is looked at.
    /// </summary>
    private Neighbour NeighbourAt(int corner, int axis, int beyondA, int beyondB)
    {
        var below = beyondA << (axis + 1) % 3 | beyondB << (axis + 2) % 3;
        var above = below | 1 << axis;
        if (IsSolid(corner, above)) return Neighbour.Higher;
        return IsSolid(corner, below) ? Neighbour.Flush : Neighbour.None;
    }

    /// <summary>Whether something solid touches a corner in a direction; see <see cref="Surroundings"/>.</summary>
    private bool IsSolid(int corner, int direction) => (Surroundings >> corner * 8 + direction & 1) == 1;
}
