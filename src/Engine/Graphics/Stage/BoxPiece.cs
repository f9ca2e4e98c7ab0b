using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A part of a box whose edges are open or closed from end to end. Faces count -x, +x, -y, +y, -z, +z; corners with one bit for each
/// axis, set at the upper end.
/// </summary>
/// <param name="Ends">One bit for each face where another piece of the same box goes on.</param>
/// <param name="Undrawn">One bit for each of these faces that is not drawn.</param>
/// <param name="OpenEdges">Four bits for each axis.</param>
/// <param name="Surroundings">
/// What is solid round each corner: eight bits, counted with one bit for each axis, set outside the piece.
/// </param>
internal readonly record struct BoxPiece(
    Vector3 Min, Vector3 Max, int Ends = 0, int Undrawn = 0, int OpenEdges = 0, ulong Surroundings = 0)
{
    /// <summary>Flush faces overlap by so much, or single pixels between them would stay open.</summary>
    private const float Lap = 0.003f;

    /// <summary>Open edges move in; hidden faces stay a little below the one that covers them.</summary>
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

        // An end within the box must not look out of it.
        var flush = IsEnd(corner, axis) ? Way.Tuck : Way.Lap;

        // Hidden ends of a block must not stick out where the edges before them are cut. Where a face goes on flush it stays:
        // only its corner is hidden, and a slit would open across it.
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

    /// <summary>What a face is like at its corner, or beyond it on one axis, the other, or both.</summary>
    private Ground Around(int corner, int axis, int beyondK, int beyondJ)
    {
        var at = corner * 8 + (beyondK << (axis + 1) % 3 | beyondJ << (axis + 2) % 3);
        if ((Surroundings >> (at | 1 << axis) & 1) == 1) return Ground.Higher;
        return (Surroundings >> at & 1) == 1 ? Ground.Flush : Ground.None;
    }
}
