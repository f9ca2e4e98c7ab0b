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

    /// <summary>
    /// How the corner of a face moves: not at all, inwards from a cut edge, outwards over a flush neighbour, or a little inwards, below the
    /// face that covers it.
    /// </summary>
    private enum Way { Stay, In, Lap, Tuck }

    private enum Ground { None, Flush, Higher }

    /// <summary>Whether the edge between two faces is open.</summary>
    public bool IsOpen(int face, int other)
    {
        var along = 3 - face / 2 - other / 2;
        var first = face / 2 == (along + 1) % 3;
        var (k, j) = first ? (face & 1, other & 1) : (other & 1, face & 1);
        return (OpenEdges >> along * 4 + (k | j << 1) & 1) == 1;
    }

    public float CutAlong(int axis) => MathF.Min(BoxMesh.Cut, (Max[axis] - Min[axis]) * 0.3f);

    public Vector3 Corner(int corner) =>
        new((corner & 1) == 0 ? Min.X : Max.X, (corner & 2) == 0 ? Min.Y : Max.Y, (corner & 4) == 0 ? Min.Z : Max.Z);

    public static int Outwards(int corner, int axis) => (corner >> axis & 1) * 2 - 1;

    /// <summary>Where a corner of a face is drawn: moved in from open edges, so that a strip fits between the faces.</summary>
    public Vector3 Place(int corner, int axis)
    {
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        var (wayK, wayJ) = Ways(corner, axis);
        var place = Corner(corner);
        place[k] += Outwards(corner, k) * Shift(wayK, k);
        place[j] += Outwards(corner, j) * Shift(wayJ, j);
        return place;
    }

    private float Shift(Way way, int axis) => way switch
    {
        Way.In => -CutAlong(axis),
        Way.Lap => Lap,
        Way.Tuck => -Lap / 4,
        _ => 0,
    };

    private (Way K, Way J) Ways(int corner, int axis)
    {
        var (k, j) = ((axis + 1) % 3, (axis + 2) % 3);
        int Face(int of) => of * 2 + (corner >> of & 1);
        var openK = IsOpen(Face(axis), Face(k));
        var openJ = IsOpen(Face(axis), Face(j));

        // A face between two pieces of the same box must not stick out of the box.
        var flush = IsEnd(corner, axis) ? Way.Tuck : Way.Lap;

        // The hidden end of a block would stick out where the edge that leads to it is cut, so its corner moves inwards. But where the face
        // continues flush, the corner stays: only the corner is hidden there, and moving it would open a slit.
        if (!openK && !openJ && (IsOpen(Face(k), Face(j)) || IsInner(corner, k) || IsInner(corner, j)))
            return (Retreat(Around(corner, axis, 1, 0)), Retreat(Around(corner, axis, 0, 1)));

        var isHidden = Around(corner, axis, 0, 0) == Ground.Higher;
        return (openK ? Way.In : Beyond(Around(corner, axis, 1, 0)), openJ ? Way.In : Beyond(Around(corner, axis, 0, 1)));

        Way Retreat(Ground next) => next == Ground.Flush ? flush : Way.In;
        Way Beyond(Ground next) => isHidden ? Way.Tuck : next == Ground.None ? Way.Stay : Way.Lap;
    }

    /// <summary>Whether another piece of the same box goes on at the face of a corner.</summary>
    public bool IsEnd(int corner, int axis) => (Ends >> axis * 2 + (corner >> axis & 1) & 1) == 1;

    /// <summary>Whether two open edges meet at the corner of a face, so that the face ends in a notch where their cuts cross.</summary>
    public bool IsInner(int corner, int axis) =>
        Around(corner, axis, 1, 0) == Ground.Flush && Around(corner, axis, 0, 1) == Ground.Flush
            && Around(corner, axis, 1, 1) == Ground.None;

    /// <summary>
    /// What lies at a corner of a face: nothing, something flush with the face, or something higher. If <paramref name="beyondK"/> or
    /// <paramref name="beyondJ"/> is 1, the place just beyond the corner on that axis counts.
    /// </summary>
    private Ground Around(int corner, int axis, int beyondK, int beyondJ)
    {
        var at = corner * 8 + (beyondK << (axis + 1) % 3 | beyondJ << (axis + 2) % 3);
        if ((Surroundings >> (at | 1 << axis) & 1) == 1) return Ground.Higher;
        return (Surroundings >> at & 1) == 1 ? Ground.Flush : Ground.None;
    }
}
