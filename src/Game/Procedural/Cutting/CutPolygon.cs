namespace Rollendra.Game.Procedural;

internal readonly record struct CutCorner(Vector3 Place, Vector3 Normal, Vector2 Uv)
{
    public static CutCorner Between(in CutCorner a, in CutCorner b, float part) => new(
        Vector3.Lerp(a.Place, b.Place, part), Vector3.Lerp(a.Normal, b.Normal, part).Normalized, Vector2.Lerp(a.Uv, b.Uv, part));
}

/// <summary>A flat piece of a body's surface, without dents.</summary>
/// <param name="Part">The part of the mesh, and so the material, that it belongs to.</param>
internal sealed record CutPolygon(CutCorner[] Corners, Plane Plane, int Part)
{
    private const float Near = 1e-3f;

    /// <summary>None for corners that lie in one line.</summary>
    public static CutPolygon? Of(CutCorner[] corners, int part)
    {
        // Small triangles are scaled up: their cross product is too short for the usual unit vector.
        var normal = Vector3.Cross(corners[1].Place - corners[0].Place, corners[2].Place - corners[0].Place);
        var length = normal.Length;
        return length > 1e-10f ? new CutPolygon(corners, new Plane(normal / length, corners[0].Place), part) : null;
    }

    /// <summary>The same piece seen from behind.</summary>
    public CutPolygon Turned() => new(
        [.. Corners.Reverse().Select(corner => corner with { Normal = -corner.Normal })], new Plane(-Plane.normal, -Plane.distance), Part);

    public CutCorner Middle => new(
        Array.ConvertAll(Corners, corner => corner.Place).Average(),
        Array.ConvertAll(Corners, corner => corner.Normal).Average().Normalized,
        Corners.Aggregate(Vector2.Zero, (sum, corner) => sum + corner.Uv) / Corners.Length);

    /// <summary>Cuts the polygon where it crosses a plane.</summary>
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
    /// Takes up the corners of others that lie on its own edges: only surfaces that meet corner to corner stay closed when they are
    /// drawn.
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
