using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Bevels the outer edges of meshes that aren't boxes, so that they catch a line of light as boxes do: the corners of both faces move away
/// from the edge, and a narrow strip closes the gap.
/// </summary>
internal sealed class EdgeCutter
{
    /// <summary>Two triangles belong to different faces if the cosine of the angle between their normals is below this.</summary>
    private const float SharpCosine = 0.85f;

    /// <summary>Below this cosine, two faces lie nearly back to back. Such a thin blade keeps its sharp edge.</summary>
    private const float BladeCosine = -0.6f;

    /// <summary>The largest fraction of a face's width that one bevel may take.</summary>
    private const float MaxFractionOfFace = 0.3f;

    /// <summary>
    /// Edges this close to another object stay sharp. The distance is larger than a bevel. Otherwise, a bevel could open a gap next to an
    /// object that is only slightly lower.
    /// </summary>
    private const float TouchDistance = 0.08f;

    private readonly Vector3[] positions;

    /// <summary>For each vertex, the first vertex at the same position. It serves as the key of the position.</summary>
    private readonly int[] firstAtPosition;

    /// <summary>The sides of all triangles, by the positions of their ends.</summary>
    private readonly Dictionary<(int From, int To), Side> sides = [];

    /// <summary>Union-find links between vertices that are the same corner of the same face; see <see cref="FindRoot"/>.</summary>
    private readonly int[] parents;

    /// <summary>The corners of all faces, by their root vertex.</summary>
    private readonly Dictionary<int, FaceCorner> corners = [];

    /// <summary>The ends of all strips, by position. Each end has two vertices, one on each face that the strip joins.</summary>
    private readonly Dictionary<int, List<(int, int)>> stripEnds = [];

    /// <summary>One side of a triangle. The opposite corner lies in the direction Inwards, at the distance Depth.</summary>
    private readonly record struct Side(int From, int To, int SubMesh, Vector3 Normal, Vector3 Inwards, float Depth);

    /// <summary>A quad between four vertices of the mesh, or a triangle if C and D are the same.</summary>
    /// <param name="SubMesh">The submesh whose material the strip gets.</param>
    public readonly record struct Strip(int SubMesh, int A, int B, int C, int D);

    /// <summary>Moves the vertices at all bevelled edges, and creates the <see cref="Strips"/> that close the gaps.</summary>
    /// <param name="positions">The mesh's vertices in world space. The array is modified.</param>
    /// <param name="isSolid">Whether another object fills a position.</param>
    public EdgeCutter(Mesh mesh, Vector3[] positions, bool isMirrored, Func<Vector3, bool> isSolid)
    {
        this.positions = positions;
        firstAtPosition = FindFirstAtPosition();

        // At first, each vertex is a corner of its own.
        parents = [.. Enumerable.Range(0, positions.Length)];
        for (var subMesh = 0; subMesh < mesh.SubMeshCount; subMesh++)
        {
            var triangles = mesh.GetTriangles(subMesh);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
                AddTriangle(triangles[i], triangles[i + 1], triangles[i + 2], subMesh, isMirrored);
        }

        var edges = JoinFacesAndFindEdges();
        foreach (var (side, other) in edges) BevelEdge(side, other, isSolid);
        foreach (var (side, other) in edges) AddStrip(side, other);
        foreach (var ends in stripEnds.Values) CloseCorner(ends);
        MovePositions();
    }

    public List<Strip> Strips { get; } = [];

    /// <summary>
    /// Returns the indices for <see cref="firstAtPosition"/>. Positions in the same cell of a fine grid count as equal, because coordinates
    /// may differ slightly.
    /// </summary>
    private int[] FindFirstAtPosition()
    {
        const float cellsPerUnit = 500;
        var firstInCell = new Dictionary<(int, int, int), int>();
        var result = new int[positions.Length];
        for (var i = 0; i < positions.Length; i++)
        {
            // Track vertices lie on multiples of 0.001, which become multiples of 0.5. Rounding errors would put x.5 into one cell or the
            // other, so the offset moves them to x.25 and x.75.
            var scaledPosition = positions[i] * cellsPerUnit + new Vector3(0.25f);
            var cell = ((int)MathF.Round(scaledPosition.X), (int)MathF.Round(scaledPosition.Y), (int)MathF.Round(scaledPosition.Z));
            if (!firstInCell.TryGetValue(cell, out var first)) firstInCell[cell] = first = i;
            result[i] = first;
        }

        return result;
    }

    private void AddTriangle(int a, int b, int c, int subMesh, bool isMirrored)
    {
        var normal = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
        var length = normal.Length();
        if (length < 1e-9f) return;
        normal /= isMirrored ? -length : length;
        AddSide(a, b, c, subMesh, normal);
        AddSide(b, c, a, subMesh, normal);
        AddSide(c, a, b, subMesh, normal);
    }

    /// <summary>Stores a side of a triangle. The triangle beyond it has the same side in the opposite direction.</summary>
    private void AddSide(int from, int to, int opposite, int subMesh, Vector3 normal)
    {
        var along = Vector3.Normalize(positions[to] - positions[from]);
        var across = positions[opposite] - positions[from];
        across -= along * Vector3.Dot(across, along);
        var depth = across.Length();
        sides[(firstAtPosition[from], firstAtPosition[to])] = new Side(from, to, subMesh, normal, across / depth, depth);
    }

    /// <summary>Joins triangles into faces where the surface is smooth, and returns the sharp edges between the faces.</summary>
    private List<(Side, Side)> JoinFacesAndFindEdges()
    {
        var edges = new List<(Side, Side)>();
        foreach (var ((fromPosition, toPosition), side) in sides)
        {
            // Both sides of an edge are in the table, one in each direction. Only one of them adds the edge.
            if (fromPosition > toPosition || !sides.TryGetValue((toPosition, fromPosition), out var other)) continue;

            // Triangles that share vertices are shaded smoothly, as on a cylinder, so there is no edge between them.
            var sharesVertices = side.From == other.To && side.To == other.From;
            if (sharesVertices) continue;

            var isSharp = Vector3.Dot(side.Normal, other.Normal) < SharpCosine;
            if (isSharp)
            {
                // The bevel gets the material of the first side: the one whose submesh has the lower index.
                edges.Add(side.SubMesh <= other.SubMesh ? (side, other) : (other, side));
            }
            else
            {
                // Both triangles belong to the same face. Their vertices at each end of the edge are the same corner of it.
                JoinCorners(side.From, other.To);
                JoinCorners(side.To, other.From);
            }
        }

        return edges;
    }

    /// <summary>Marks two vertices as the same corner of the same face, together with all vertices already joined to them.</summary>
    private void JoinCorners(int vertex, int other) => parents[FindRoot(vertex)] = FindRoot(other);

    /// <summary>Returns the vertex that stands for all vertices at the same corner of the same face.</summary>
    private int FindRoot(int vertex)
    {
        while (parents[vertex] != vertex)
        {
            // Path halving: shortens the way for the next call.
            parents[vertex] = parents[parents[vertex]];
            vertex = parents[vertex];
        }

        return vertex;
    }

    private FaceCorner CornerOf(int vertex)
    {
        var root = FindRoot(vertex);
        if (!corners.TryGetValue(root, out var corner)) corners[root] = corner = new FaceCorner();
        return corner;
    }

    /// <summary>
    /// Adds the bevel of an edge to the corners at both of its ends, on both of its faces. If another object touches only one end, the
    /// bevel narrows towards it.
    /// </summary>
    private void BevelEdge(in Side side, in Side other, Func<Vector3, bool> isSolid)
    {
        const float nearStart = 0.02f, middle = 0.5f, nearEnd = 0.98f;
        var width = FindBevelWidth(side, other);
        if (width > 0 && IsTouched(side, other, middle, isSolid)) width = 0;
        var startWidth = width > 0 && IsTouched(side, other, nearStart, isSolid) ? 0 : width;
        var endWidth = width > 0 && IsTouched(side, other, nearEnd, isSolid) ? 0 : width;
        AddBevel(side, startWidth, endWidth);

        // The other side has the opposite direction.
        AddBevel(other, endWidth, startWidth);
    }

    private void AddBevel(in Side side, float startWidth, float endWidth)
    {
        var along = Vector3.Normalize(positions[side.To] - positions[side.From]);
        CornerOf(side.From).AddEdge(side.Inwards, along, startWidth);
        CornerOf(side.To).AddEdge(side.Inwards, -along, endWidth);
    }

    /// <summary>Returns the width of an edge's bevel if nothing touches it. It is 0 for inner edges and thin blades.</summary>
    private static float FindBevelWidth(in Side side, in Side other)
    {
        var isOuter = Vector3.Dot(side.Normal, other.Inwards) < -0.01f && Vector3.Dot(side.Normal, other.Normal) > BladeCosine;
        return isOuter ? MathF.Min(BoxMesh.BevelWidth, MathF.Min(side.Depth, other.Depth) * MaxFractionOfFace) : 0;
    }

    /// <summary>Whether another object touches an edge at the given fraction of its length.</summary>
    private bool IsTouched(in Side side, in Side other, float fraction, Func<Vector3, bool> isSolid)
    {
        var point = Vector3.Lerp(positions[side.From], positions[side.To], fraction);
        var isContinued = IsFaceContinued(side, other.Depth) || IsFaceContinued(other, side.Depth);

        // An object outside both faces touches only the edge itself. A bevel would open a gap there.
        return isContinued || isSolid(point + (side.Normal + other.Normal) * TouchDistance);

        // An object just beyond the edge and below the level of a face continues that face. A thin wall is continued by one that is as
        // thin, so the tested point must not lie too deep.
        bool IsFaceContinued(in Side face, float thickness) =>
            isSolid(point - face.Inwards * TouchDistance - face.Normal * MathF.Min(TouchDistance, thickness / 2));
    }

    /// <summary>Adds a strip between two faces if a gap opens at their edge, because a corner at one of its ends moves.</summary>
    private void AddStrip(in Side side, in Side other)
    {
        var hasGap = CornerOf(side.From).Moves || CornerOf(side.To).Moves || CornerOf(other.From).Moves || CornerOf(other.To).Moves;
        if (!hasGap) return;
        Strips.Add(new Strip(side.SubMesh, side.From, side.To, other.From, other.To));
        AddStripEnd(side.From, other.To);
        AddStripEnd(side.To, other.From);
    }

    private void AddStripEnd(int vertex, int other)
    {
        var position = firstAtPosition[vertex];
        if (!stripEnds.TryGetValue(position, out var ends)) stripEnds[position] = ends = [];
        ends.Add((vertex, other));
    }

    /// <summary>Closes the hole between the strips where three or more faces meet.</summary>
    /// <param name="ends">The ends of the strips around the hole; see <see cref="stripEnds"/>.</param>
    private void CloseCorner(List<(int First, int Second)> ends)
    {
        if (ends.Count < 3) return;
        var outline = TakeOutline(ends);
        for (var i = 0; i < outline.Count; i++)
        {
            var previous = outline[(i + outline.Count - 1) % outline.Count];
            var next = outline[(i + 1) % outline.Count];
            CornerOf(outline[i]).MoveWithNeighbours(CornerOf(previous), CornerOf(next));
        }

        // Fills the hole with a triangle fan. A strip whose last two corners are the same is a triangle.
        var subMesh = SubMeshOf(outline[0]);
        for (var i = 1; i + 1 < outline.Count; i++) Strips.Add(new Strip(subMesh, outline[0], outline[i], outline[i + 1], outline[i + 1]));
    }

    /// <summary>
    /// Returns the vertices around the hole between strips. Each end of a strip joins two faces, so the ends are lined up like dominoes:
    /// faces that touch must match. Removes the used ends from the list.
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

        bool IsOnLastFace(int vertex) => FindRoot(vertex) == FindRoot(outline[^1]);
    }

    /// <summary>Returns the submesh of a strip that has the vertex as A or B. Returns 0 if there is none.</summary>
    private int SubMeshOf(int vertex)
    {
        foreach (var strip in Strips)
            if (strip.A == vertex || strip.B == vertex) return strip.SubMesh;
        return 0;
    }

    private void MovePositions()
    {
        for (var i = 0; i < positions.Length; i++)
            if (corners.TryGetValue(FindRoot(i), out var corner)) positions[i] += corner.Shift;
    }

    /// <summary>A corner of one face, with the edges that meet there.</summary>
    private sealed class FaceCorner
    {
        /// <summary>If the cosine of the angle between two edges is above this, they count as one straight edge.</summary>
        private const float StraightCosine = 0.97f;
        private const float MaxShift = 3 * BoxMesh.BevelWidth;

        private (Vector3 Inwards, float Width)? firstBevel, secondBevel;
        private Vector3 sharpEdge, neighboursShift;

        /// <summary>Whether at least one edge is bevelled.</summary>
        public bool Moves => firstBevel is not null;

        /// <param name="inwards">The direction from the edge into the face.</param>
        /// <param name="along">The direction of the edge, away from the corner.</param>
        /// <param name="bevelWidth">0 for a sharp edge.</param>
        public void AddEdge(Vector3 inwards, Vector3 along, float bevelWidth)
        {
            if (bevelWidth == 0) sharpEdge = along;
            else if (firstBevel is null) firstBevel = (inwards, bevelWidth);
            else secondBevel = (inwards, bevelWidth);
        }

        /// <summary>Moves a corner without bevels if both neighbours move. Otherwise, it would stick out between them.</summary>
        public void MoveWithNeighbours(FaceCorner previous, FaceCorner next)
        {
            if (!Moves && previous.Moves && next.Moves) neighboursShift = previous.Shift + next.Shift;
        }

        /// <summary>How far the corner moves to make room for the bevels.</summary>
        public Vector3 Shift
        {
            get
            {
                if (firstBevel is not { } bevel) return neighboursShift;
                if (secondBevel is { } other) return ShiftBetween(bevel.Inwards, bevel.Width, other.Inwards, other.Width);

                // Only one of the corner's edges is bevelled. If the sharp one leads away from it, the corner slides along the sharp edge.
                // Otherwise, it moves at right angles to the bevelled edge.
                var slope = Vector3.Dot(sharpEdge, bevel.Inwards);
                var leadsInwards = slope > 0.3f;
                return leadsInwards ? sharpEdge * (bevel.Width / slope) : bevel.Inwards * bevel.Width;
            }
        }

        /// <summary>Returns the shift that moves a corner away from two edges at once, by the width of each edge's bevel.</summary>
        private static Vector3 ShiftBetween(Vector3 inwardsA, float widthA, Vector3 inwardsB, float widthB)
        {
            var cosine = Vector3.Dot(inwardsA, inwardsB);
            if (cosine > StraightCosine) return (inwardsA * widthA + inwardsB * widthB) / 2;

            // Solves dot(shift, inwardsA) = widthA and dot(shift, inwardsB) = widthB. The minimum avoids huge shifts at very acute corners.
            var squaredSine = MathF.Max(1 - cosine * cosine, 0.05f);
            var shift = (inwardsA * (widthA - cosine * widthB) + inwardsB * (widthB - cosine * widthA)) / squaredSine;
            var length = shift.Length();
            return length > MaxShift ? shift * (MaxShift / length) : shift;
        }
    }
}
