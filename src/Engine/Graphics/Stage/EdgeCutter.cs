using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Cuts the outer edges of meshes that aren't boxes, so that they catch a line of light as boxes do: the corners of both faces move back
/// from the edge, and a narrow strip joins them.
/// </summary>
internal sealed class EdgeCutter
{
    /// <summary>Two faces only meet in an edge if the cosine of the angle between their normals is below this.</summary>
    private const float Sharp = 0.85f;

    /// <summary>If the cosine is below this, the faces lie nearly back to back and nothing is left to cut.</summary>
    private const float Blade = -0.6f;

    /// <summary>The largest fraction of a face's width that a cut may take.</summary>
    private const float MaxFractionOfFace = 0.3f;

    /// <summary>
    /// How far from an edge other things count as touching it. This is more than a cut: above a neighbour that is only a little lower, the
    /// cut would open a slit.
    /// </summary>
    private const float Gap = 0.08f;

    private readonly Vector3[] positions;
    private readonly Dictionary<(int From, int To), Side> sides = [];

    /// <summary>The number of the first vertex that lies at the same place, for each vertex.</summary>
    private readonly int[] welded;

    /// <summary>Links vertices that are the same corner of one face; <see cref="FaceOf"/> returns the number that they share.</summary>
    private readonly int[] faces;
    private readonly Dictionary<int, FaceCorner> corners = [];

    /// <summary>
    /// For each welded corner, the ends of the strips that meet there. An end is two vertices, one on each face that the strip joins.
    /// </summary>
    private readonly Dictionary<int, List<(int, int)>> stripEnds = [];

    /// <summary>A side of a triangle: its two corners in the triangle's order, and the direction from the side into the triangle.</summary>
    private readonly record struct Side(int From, int To, int Part, Vector3 Normal, Vector3 Inwards, float Depth);

    /// <summary>A quad, or a triangle if C and D are the same. A and B belong to the mesh part that the strip is drawn with.</summary>
    public readonly record struct Strip(int Part, int A, int B, int C, int D);

    /// <param name="positions">Where the mesh's corners lie in the world; those at cut edges are moved.</param>
    /// <param name="isSolid">Whether something else is at a place.</param>
    public EdgeCutter(Mesh mesh, Vector3[] positions, bool isMirrored, Func<Vector3, bool> isSolid)
    {
        this.positions = positions;
        welded = FindFirstAtSamePosition();
        faces = [.. Enumerable.Range(0, positions.Length)];
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
                AddTriangle(triangles[i], triangles[i + 1], triangles[i + 2], part, isMirrored);
        }

        var edges = FindEdges();
        foreach (var (side, other) in edges) CutEdge(side, other, isSolid);
        foreach (var (side, other) in edges) AddStrip(side, other);
        foreach (var ends in stripEnds.Values) CloseCorner(ends);
        MovePositions();
    }

    public List<Strip> Strips { get; } = [];

    /// <summary>Fills <see cref="welded"/>. Rounding finds the vertices that lie at the same place.</summary>
    private int[] FindFirstAtSamePosition()
    {
        const float cellsPerUnit = 500;
        var firstInCell = new Dictionary<(int, int, int), int>();
        var firstAtPosition = new int[positions.Length];
        for (var i = 0; i < positions.Length; i++)
        {
            // Track lies on thousandths of a unit, so the borders at which rounding changes are shifted away from them.
            var scaledPosition = positions[i] * cellsPerUnit + new Vector3(0.25f);
            var cell = ((int)MathF.Round(scaledPosition.X), (int)MathF.Round(scaledPosition.Y), (int)MathF.Round(scaledPosition.Z));
            if (!firstInCell.TryGetValue(cell, out var first)) firstInCell[cell] = first = i;
            firstAtPosition[i] = first;
        }

        return firstAtPosition;
    }

    private void AddTriangle(int a, int b, int c, int part, bool isMirrored)
    {
        var normal = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
        var length = normal.Length();
        if (length < 1e-9f) return;
        normal /= isMirrored ? -length : length;
        AddSide(a, b, c, part, normal);
        AddSide(b, c, a, part, normal);
        AddSide(c, a, b, part, normal);
    }

    /// <summary>Stores a side of a triangle. The triangle beyond it has the same side in the opposite direction.</summary>
    private void AddSide(int from, int to, int opposite, int part, Vector3 normal)
    {
        var along = Vector3.Normalize(positions[to] - positions[from]);
        var across = positions[opposite] - positions[from];
        across -= along * Vector3.Dot(across, along);
        var depth = across.Length();
        sides[(welded[from], welded[to])] = new Side(from, to, part, normal, across / depth, depth);
    }

    /// <summary>Finds all edges where two faces meet at an angle. Faces that continue each other smoothly become one.</summary>
    private List<(Side, Side)> FindEdges()
    {
        var edges = new List<(Side, Side)>();
        foreach (var ((from, to), side) in sides)
        {
            // Both sides of an edge are in the table, one in each direction. Only one of them adds the edge.
            if (from > to || !sides.TryGetValue((to, from), out var other)) continue;

            // Triangles that share their corners are meant to look round.
            if (side.From == other.To && side.To == other.From) continue;
            var isSharp = Vector3.Dot(side.Normal, other.Normal) < Sharp;
            if (isSharp)
            {
                // The strip at the edge is drawn with the mesh part of the first side.
                edges.Add(side.Part <= other.Part ? (side, other) : (other, side));
            }
            else
            {
                // Both triangles belong to the same face, so their corners are linked.
                faces[FaceOf(side.From)] = FaceOf(other.To);
                faces[FaceOf(side.To)] = FaceOf(other.From);
            }
        }

        return edges;
    }

    /// <summary>The number that all vertices at the same corner of a face share: the vertex at the end of their links.</summary>
    private int FaceOf(int corner)
    {
        while (faces[corner] != corner)
        {
            // Skips a link, so that the way is shorter the next time.
            faces[corner] = faces[faces[corner]];
            corner = faces[corner];
        }

        return corner;
    }

    private FaceCorner CornerOf(int corner)
    {
        var face = FaceOf(corner);
        if (!corners.TryGetValue(face, out var faceCorner)) corners[face] = faceCorner = new FaceCorner();
        return faceCorner;
    }

    /// <summary>Tells the corners at both ends of an edge, on both of its faces, how far they have to move back.</summary>
    private void CutEdge(in Side side, in Side other, Func<Vector3, bool> isSolid)
    {
        var cut = CutDepth(side, other, isSolid);
        foreach (var half in new[] { side, other })
        {
            var along = Vector3.Normalize(positions[half.To] - positions[half.From]);
            CornerOf(half.From).AddEdge(half.Inwards, along, cut);
            CornerOf(half.To).AddEdge(half.Inwards, -along, cut);
        }
    }

    /// <summary>
    /// How far an edge is cut. 0 if it is an inner edge, or if something solid touches it: it may continue one of the edge's faces, so that
    /// there should be no edge to see, or it may touch the edge from across, so that a cut would open a slit.
    /// </summary>
    private float CutDepth(in Side side, in Side other, Func<Vector3, bool> isSolid)
    {
        var isOuter = Vector3.Dot(side.Normal, other.Inwards) < -0.01f && Vector3.Dot(side.Normal, other.Normal) > Blade;
        if (!isOuter) return 0;

        // A face is continued by whatever lies beyond the edge, just below the face.
        var isContinued = IsTouched(side, -side.Inwards - side.Normal, isSolid) || IsTouched(other, -other.Inwards - other.Normal, isSolid);
        if (isContinued || IsTouched(side, side.Normal + other.Normal, isSolid)) return 0;
        return MathF.Min(BoxMesh.Cut, MathF.Min(side.Depth, other.Depth) * MaxFractionOfFace);
    }

    /// <summary>Whether something solid lies beside an edge in a direction, near one of its ends or in its middle.</summary>
    private bool IsTouched(in Side side, Vector3 direction, Func<Vector3, bool> isSolid)
    {
        foreach (var fraction in (ReadOnlySpan<float>)[0.02f, 0.5f, 0.98f])
            if (isSolid(Vector3.Lerp(positions[side.From], positions[side.To], fraction) + direction * Gap)) return true;
        return false;
    }

    /// <summary>Joins the two faces at an edge, if the edge was cut.</summary>
    private void AddStrip(in Side side, in Side other)
    {
        var isCut = CornerOf(side.From).Moves || CornerOf(side.To).Moves || CornerOf(other.From).Moves || CornerOf(other.To).Moves;
        if (!isCut) return;
        Strips.Add(new Strip(side.Part, side.From, side.To, other.From, other.To));
        AddStripEnd(side.From, other.To);
        AddStripEnd(side.To, other.From);
    }

    private void AddStripEnd(int corner, int other)
    {
        if (!stripEnds.TryGetValue(welded[corner], out var ends)) stripEnds[welded[corner]] = ends = [];
        ends.Add((corner, other));
    }

    /// <summary>Closes the hole that the strips leave where three or more faces meet.</summary>
    private void CloseCorner(List<(int First, int Second)> ends)
    {
        if (ends.Count < 3) return;
        var outline = TakeOutline(ends);
        for (var i = 0; i < outline.Count; i++)
        {
            var previous = outline[(i + outline.Count - 1) % outline.Count];
            var next = outline[(i + 1) % outline.Count];
            CornerOf(outline[i]).Follow(CornerOf(previous), CornerOf(next));
        }

        // Fills the hole with triangles. A strip is a triangle if its last corner is given twice.
        var part = PartOf(outline[0]);
        for (var i = 1; i + 1 < outline.Count; i++) Strips.Add(new Strip(part, outline[0], outline[i], outline[i + 1], outline[i + 1]));
    }

    /// <summary>
    /// The outline of the hole between strips. Takes their ends out of the list, each time one that begins on the face where the last one
    /// ended.
    /// </summary>
    private List<int> TakeOutline(List<(int First, int Second)> ends)
    {
        var outline = new List<int> { ends[0].First, ends[0].Second };
        ends.RemoveAt(0);
        while (true)
        {
            var next = ends.FindIndex(end => IsOnLastFace(end.First) || IsOnLastFace(end.Second));
            if (next < 0) return outline;
            var (first, second) = ends[next];
            ends.RemoveAt(next);
            outline.Add(IsOnLastFace(first) ? second : first);
        }

        bool IsOnLastFace(int corner) => FaceOf(corner) == FaceOf(outline[^1]);
    }

    /// <summary>The mesh part of a corner, known from a strip that has it as A or B; otherwise 0.</summary>
    private int PartOf(int corner)
    {
        foreach (var strip in Strips)
            if (strip.A == corner || strip.B == corner) return strip.Part;
        return 0;
    }

    private void MovePositions()
    {
        for (var i = 0; i < positions.Length; i++)
            if (corners.TryGetValue(FaceOf(i), out var corner)) positions[i] += corner.Shift;
    }

    /// <summary>A corner of one face, with the edges that leave it.</summary>
    private sealed class FaceCorner
    {
        /// <summary>If the cosine of the angle between two edges is above this, they count as one that goes straight on.</summary>
        private const float StraightOn = 0.97f;
        private const float MaxShift = 3 * BoxMesh.Cut;

        private (Vector3 Inwards, float Depth)? firstCut, secondCut;
        private Vector3 uncutEdge, neighboursShift;

        public bool Moves => firstCut is not null;

        /// <param name="along">The direction of the edge, away from the corner.</param>
        /// <param name="depth">How far the edge is cut; 0 if it isn't.</param>
        public void AddEdge(Vector3 inwards, Vector3 along, float depth)
        {
            if (depth == 0) uncutEdge = along;
            else if (firstCut is null) firstCut = (inwards, depth);
            else secondCut = (inwards, depth);
        }

        /// <summary>Moves a corner without cut edges along with its neighbours; otherwise it would stick out between them.</summary>
        public void Follow(FaceCorner previous, FaceCorner next)
        {
            if (!Moves && previous.Moves && next.Moves) neighboursShift = previous.Shift + next.Shift;
        }

        /// <summary>How far the corner moves: away from cut edges, and along uncut ones.</summary>
        public Vector3 Shift
        {
            get
            {
                if (firstCut is not { } cut) return neighboursShift;
                if (secondCut is { } other) return ShiftFrom(cut.Inwards, cut.Depth, other.Inwards, other.Depth);

                var slant = Vector3.Dot(uncutEdge, cut.Inwards);
                var leadsInwards = slant > 0.3f;
                return leadsInwards ? uncutEdge * (cut.Depth / slant) : cut.Inwards * cut.Depth;
            }
        }

        /// <summary>Moves a corner away from two cut edges at once, so that it has the right distance from both.</summary>
        private static Vector3 ShiftFrom(Vector3 a, float cutA, Vector3 b, float cutB)
        {
            var cosine = Vector3.Dot(a, b);
            if (cosine > StraightOn) return (a * cutA + b * cutB) / 2;
            var squaredSine = MathF.Max(1 - cosine * cosine, 0.05f);
            var shift = (a * (cutA - cosine * cutB) + b * (cutB - cosine * cutA)) / squaredSine;
            var length = shift.Length();
            return length > MaxShift ? shift * (MaxShift / length) : shift;
        }
    }
}
