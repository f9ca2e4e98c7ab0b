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
    private const float MostOfFace = 0.3f;

    /// <summary>
    /// How far from an edge other things count as touching it. This is more than a cut: above a neighbour that is only a little lower, the
    /// cut would open a slit.
    /// </summary>
    private const float Gap = 0.08f;

    private readonly Vector3[] places;
    private readonly Dictionary<(int From, int To), Side> sides = [];
    private readonly int[] welded;

    /// <summary>Links vertices that are the same corner of one face; <see cref="FaceOf"/> returns the number that they share.</summary>
    private readonly int[] faces;
    private readonly Dictionary<int, FaceCorner> corners = [];
    private readonly Dictionary<int, List<(int, int)>> meetings = [];

    /// <summary>A side of a triangle: its two corners in the triangle's order, and the direction from the side into the triangle.</summary>
    private readonly record struct Side(int From, int To, int Part, Vector3 Normal, Vector3 Inwards, float Depth);

    /// <summary>A quad, or a triangle if C and D are the same. A and B belong to the mesh part that the strip is drawn with.</summary>
    public readonly record struct Strip(int Part, int A, int B, int C, int D);

    /// <param name="places">Where the mesh's corners lie in the world; those at cut edges are moved.</param>
    /// <param name="isSolid">Whether something else is at a place.</param>
    public EdgeCutter(Mesh mesh, Vector3[] places, bool isMirrored, Func<Vector3, bool> isSolid)
    {
        this.places = places;
        welded = Weld();
        faces = [.. Enumerable.Range(0, places.Length)];
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            var triangles = mesh.GetTriangles(part);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
                AddTriangle(triangles[i], triangles[i + 1], triangles[i + 2], part, isMirrored);
        }

        var edges = FindEdges();
        foreach (var (side, other) in edges) Open(side, other, isSolid);
        foreach (var (side, other) in edges) AddStrip(side, other);
        foreach (var links in meetings.Values) AddCorner(links);
        MovePlaces();
    }

    public List<Strip> Strips { get; } = [];

    private int[] Weld()
    {
        var known = new Dictionary<(int, int, int), int>();
        var numbers = new int[places.Length];
        for (var i = 0; i < places.Length; i++)
        {
            // Track lies on thousandths of a unit, so the borders at which rounding changes are shifted away from them.
            var place = places[i] * 500 + new Vector3(0.25f);
            var key = ((int)MathF.Round(place.X), (int)MathF.Round(place.Y), (int)MathF.Round(place.Z));
            if (!known.TryGetValue(key, out numbers[i])) known[key] = numbers[i] = i;
        }

        return numbers;
    }

    private void AddTriangle(int a, int b, int c, int part, bool isMirrored)
    {
        var normal = Vector3.Cross(places[b] - places[a], places[c] - places[a]);
        var length = normal.Length();
        if (length < 1e-9f) return;
        normal /= isMirrored ? -length : length;
        AddSide(a, b, c, part, normal);
        AddSide(b, c, a, part, normal);
        AddSide(c, a, b, part, normal);
    }

    private void AddSide(int from, int to, int opposite, int part, Vector3 normal)
    {
        var along = Vector3.Normalize(places[to] - places[from]);
        var across = places[opposite] - places[from];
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
            if (from > to || !sides.TryGetValue((to, from), out var other)) continue;

            // Triangles that share their corners are meant to look round.
            if (side.From == other.To && side.To == other.From) continue;
            if (Vector3.Dot(side.Normal, other.Normal) < Sharp) edges.Add(side.Part <= other.Part ? (side, other) : (other, side));
            else
            {
                faces[FaceOf(side.From)] = FaceOf(other.To);
                faces[FaceOf(side.To)] = FaceOf(other.From);
            }
        }

        return edges;
    }

    private int FaceOf(int corner)
    {
        while (faces[corner] != corner) corner = faces[corner] = faces[faces[corner]];
        return corner;
    }

    private FaceCorner CornerOf(int corner)
    {
        var face = FaceOf(corner);
        if (!corners.TryGetValue(face, out var known)) corners[face] = known = new FaceCorner();
        return known;
    }

    private void Open(in Side side, in Side other, Func<Vector3, bool> isSolid)
    {
        var isOuter = Vector3.Dot(side.Normal, other.Inwards) < -0.01f && Vector3.Dot(side.Normal, other.Normal) > Blade;
        var cut = isOuter && !GoesOn(side, -side.Inwards - side.Normal, isSolid) && !GoesOn(other, -other.Inwards - other.Normal, isSolid)
            && !GoesOn(side, side.Normal + other.Normal, isSolid)
            ? MathF.Min(BoxMesh.Cut, MathF.Min(side.Depth, other.Depth) * MostOfFace)
            : 0;
        foreach (var half in new[] { side, other })
        {
            var along = Vector3.Normalize(places[half.To] - places[half.From]);
            CornerOf(half.From).Add(half.Inwards, along, cut);
            CornerOf(half.To).Add(half.Inwards, -along, cut);
        }
    }

    /// <summary>
    /// Whether something solid touches an edge, which then isn't cut: it may continue one of the edge's faces, so that there should be no
    /// edge to see, or it may touch the edge from across, so that a cut would open a slit.
    /// </summary>
    private bool GoesOn(in Side side, Vector3 way, Func<Vector3, bool> isSolid)
    {
        for (var part = 0.02f; part < 1; part += 0.48f)
            if (isSolid(Vector3.Lerp(places[side.From], places[side.To], part) + way * Gap)) return true;
        return false;
    }

    private void AddStrip(in Side side, in Side other)
    {
        if (!CornerOf(side.From).Moves && !CornerOf(side.To).Moves && !CornerOf(other.From).Moves && !CornerOf(other.To).Moves) return;
        Strips.Add(new Strip(side.Part, side.From, side.To, other.From, other.To));
        Meet(side.From, other.To);
        Meet(side.To, other.From);
    }

    private void Meet(int corner, int other)
    {
        if (!meetings.TryGetValue(welded[corner], out var links)) meetings[welded[corner]] = links = [];
        links.Add((corner, other));
    }

    /// <summary>Closes the hole that the strips leave where three or more faces meet.</summary>
    private void AddCorner(List<(int First, int Second)> links)
    {
        if (links.Count < 3) return;
        var ring = new List<int> { links[0].First, links[0].Second };
        links.RemoveAt(0);
        bool EndsOn(int corner) => FaceOf(corner) == FaceOf(ring[^1]);
        while (links.FindIndex(link => EndsOn(link.First) || EndsOn(link.Second)) is var next and >= 0)
        {
            var (first, second) = links[next];
            links.RemoveAt(next);
            ring.Add(EndsOn(first) ? second : first);
        }

        for (var i = 0; i < ring.Count; i++)
            CornerOf(ring[i]).Follow(CornerOf(ring[(i + ring.Count - 1) % ring.Count]), CornerOf(ring[(i + 1) % ring.Count]));

        var part = PartOf(ring[0]);
        for (var i = 1; i + 1 < ring.Count; i++) Strips.Add(new Strip(part, ring[0], ring[i], ring[i + 1], ring[i + 1]));
    }

    private int PartOf(int corner)
    {
        foreach (var strip in Strips)
            if (strip.A == corner || strip.B == corner) return strip.Part;
        return 0;
    }

    private void MovePlaces()
    {
        for (var i = 0; i < places.Length; i++)
            if (corners.TryGetValue(FaceOf(i), out var corner)) places[i] += corner.Way;
    }

    /// <summary>A corner of one face, with the edges that leave it.</summary>
    private sealed class FaceCorner
    {
        private const float SameWay = 0.97f;
        private const float Longest = 3 * BoxMesh.Cut;

        private (Vector3 Inwards, float Cut)? first, second;
        private Vector3 closed, followed;

        public bool Moves => first is not null;

        public void Add(Vector3 inwards, Vector3 along, float cut)
        {
            if (cut == 0) closed = along;
            else if (first is null) first = (inwards, cut);
            else second = (inwards, cut);
        }

        /// <summary>Moves a corner without cut edges along with its neighbours; otherwise it would stick out between them.</summary>
        public void Follow(FaceCorner before, FaceCorner after)
        {
            if (!Moves && before.Moves && after.Moves) followed = before.Way + after.Way;
        }

        /// <summary>How far the corner moves: away from cut edges, and along uncut ones.</summary>
        public Vector3 Way
        {
            get
            {
                if (first is not var (a, cutA)) return followed;
                if (second is var (b, cutB))
                {
                    var cosine = Vector3.Dot(a, b);
                    if (cosine > SameWay) return (a * cutA + b * cutB) / 2;
                    var rest = MathF.Max(1 - cosine * cosine, 0.05f);
                    return Shorten((a * (cutA - cosine * cutB) + b * (cutB - cosine * cutA)) / rest);
                }

                var slant = Vector3.Dot(closed, a);
                return slant > 0.3f ? closed * (cutA / slant) : a * cutA;
            }
        }

        private static Vector3 Shorten(Vector3 way) => way.Length() is var length && length > Longest ? way * (Longest / length) : way;
    }
}
