namespace Rollendra.Game.Procedural;

internal readonly record struct CutCorner(Vector3 Place, Vector3 Normal, Vector2 Uv)
{
    public static CutCorner Between(in CutCorner a, in CutCorner b, float part) => new(
        Vector3.Lerp(a.Place, b.Place, part), Vector3.Lerp(a.Normal, b.Normal, part).Normalized, Vector2.Lerp(a.Uv, b.Uv, part));
}

/// <summary>A flat, convex piece of a body's surface.</summary>
/// <param name="Part">The submesh, and so the material, that the piece belongs to.</param>
internal sealed record CutPolygon(CutCorner[] Corners, Plane Plane, int Part)
{
    private const float Near = 1e-3f;

    /// <summary>Null if the corners lie in one line.</summary>
    public static CutPolygon? Of(CutCorner[] corners, int part)
    {
        // Normalized isn't used here: the cross product of a small triangle is so short that it would give zero.
        var normal = Vector3.Cross(corners[1].Place - corners[0].Place, corners[2].Place - corners[0].Place);
        var length = normal.Length;
        return length > 1e-10f ? new CutPolygon(corners, new Plane(normal / length, corners[0].Place), part) : null;
    }

    /// <summary>The same piece, but facing the other way.</summary>
    public CutPolygon Turned() => new(
        [.. Corners.Reverse().Select(corner => corner with { Normal = -corner.Normal })], new Plane(-Plane.normal, -Plane.distance), Part);

    public CutCorner Middle => new(
        Array.ConvertAll(Corners, corner => corner.Place).Average(),
        Array.ConvertAll(Corners, corner => corner.Normal).Average().Normalized,
        Corners.Aggregate(Vector2.Zero, (sum, corner) => sum + corner.Uv) / Corners.Length);

    /// <summary>Cuts the polygon along a plane, given the distance of each corner from that plane.</summary>
    public (CutPolygon Front, CutPolygon Back) Split(float[] distances)
    {
        var front = new List<CutCorner>();
        var back = new List<CutCorner>();
        for (var i = 0; i < Corners.Length; i++)
        {
            var next = (i + 1) % Corners.Length;
            var (here, there) = (distances[i], distances[next]);
            if (here >= 0) front.Add(Corners[i]);
            if (here <= 0) back.Add(Corners[i]);
            if (here * there >= 0) continue;

            var between = CutCorner.Between(Corners[i], Corners[next], here / (here - there));
            front.Add(between);
            back.Add(between);
        }

        return (this with { Corners = [.. front] }, this with { Corners = [.. back] });
    }

    /// <summary>
    /// Adds the corners of other polygons that lie on this polygon's edges. Unless surfaces meet corner to corner, gaps flicker between
    /// them when they are drawn.
    /// </summary>
    public CutPolygon Meet(CornerIndex index)
    {
        var corners = new List<CutCorner>();
        for (var i = 0; i < Corners.Length; i++)
        {
            var (from, to) = (Corners[i], Corners[(i + 1) % Corners.Length]);
            var way = to.Place - from.Place;
            corners.Add(from);
            var others = index.Around(from.Place, to.Place, Near);
            if (others.Count <= 2) continue;
            corners.AddRange(others.Select(other => (Place: other, Part: Vector3.Dot(other - from.Place, way) / way.LengthSquared))
                .Where(other => other.Part > Near && other.Part < 1 - Near)
                .Where(other => Vector3.Distance(from.Place + way * other.Part, other.Place) < Near)
                .OrderBy(other => other.Part)
                .Select(other => CutCorner.Between(from, to, other.Part) with { Place = other.Place }));
        }

        return corners.Count == Corners.Length ? this : this with { Corners = [.. corners] };
    }
}
