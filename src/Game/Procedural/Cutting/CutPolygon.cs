namespace Rollendra.Game.Procedural;

internal readonly record struct CutCorner(Vector3 Position, Vector3 Normal, Vector2 Uv)
{
    public static CutCorner Between(in CutCorner a, in CutCorner b, float fraction) => new(
        Vector3.Lerp(a.Position, b.Position, fraction),
        Vector3.Lerp(a.Normal, b.Normal, fraction).Normalized,
        Vector2.Lerp(a.Uv, b.Uv, fraction));
}

/// <summary>A flat, convex piece of a body's surface.</summary>
/// <param name="SubMesh">The submesh, and so the material, that the piece belongs to.</param>
internal sealed record CutPolygon(CutCorner[] Corners, Plane Plane, int SubMesh)
{
    /// <summary>How far a corner may lie from an edge to count as lying on it.</summary>
    private const float Tolerance = 1e-3f;

    /// <summary>Corners that are closer to an end of an edge than this fraction of its length count as that end.</summary>
    private const float EndFraction = 1e-3f;

    /// <summary>Twice the area of a triangle. Below it, the corners count as lying in one line.</summary>
    private const float MinDoubleArea = 1e-10f;

    /// <summary>Null if the corners lie in one line.</summary>
    public static CutPolygon? Create(CutCorner[] corners, int subMesh)
    {
        // Normalized isn't used here: the cross product of a small triangle is so short that it would give zero.
        var normal = Vector3.Cross(corners[1].Position - corners[0].Position, corners[2].Position - corners[0].Position);
        var length = normal.Length;
        return length > MinDoubleArea ? new CutPolygon(corners, new Plane(normal / length, corners[0].Position), subMesh) : null;
    }

    /// <summary>Returns the same polygon facing the other way.</summary>
    public CutPolygon Flipped()
    {
        CutCorner[] corners = [.. Corners.Reverse().Select(corner => corner with { Normal = -corner.Normal })];
        return new CutPolygon(corners, new Plane(-Plane.normal, -Plane.distance), SubMesh);
    }

    public CutCorner Middle => new(
        Array.ConvertAll(Corners, corner => corner.Position).Average(),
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
            var (distance, nextDistance) = (distances[i], distances[next]);
            if (distance >= 0) front.Add(Corners[i]);
            if (distance <= 0) back.Add(Corners[i]);

            var edgeStaysOnOneSide = distance * nextDistance >= 0;
            if (edgeStaysOnOneSide) continue;

            var crossing = CutCorner.Between(Corners[i], Corners[next], distance / (distance - nextDistance));
            front.Add(crossing);
            back.Add(crossing);
        }

        return (this with { Corners = [.. front] }, this with { Corners = [.. back] });
    }

    /// <summary>
    /// Adds the corners of other polygons that lie on this polygon's edges. This removes T-junctions between polygons, where gaps would
    /// flicker.
    /// </summary>
    public CutPolygon WithCornersOnEdges(CornerIndex index)
    {
        var corners = new List<CutCorner>();
        for (var i = 0; i < Corners.Length; i++)
        {
            var (from, to) = (Corners[i], Corners[(i + 1) % Corners.Length]);
            corners.Add(from);

            // The index always finds the two ends of the edge itself.
            var nearby = index.FindAround(from.Position, to.Position, Tolerance);
            if (nearby.Count > 2) corners.AddRange(CornersOnEdge(from, to, nearby));
        }

        return corners.Count == Corners.Length ? this : this with { Corners = [.. corners] };
    }

    /// <summary>Returns new corners for those points that lie on the edge between its ends, in their order along the edge.</summary>
    private static IEnumerable<CutCorner> CornersOnEdge(CutCorner from, CutCorner to, List<Vector3> points)
    {
        var edge = to.Position - from.Position;
        var onEdge = new List<(Vector3 Position, float Fraction)>();
        foreach (var point in points)
        {
            var fraction = Vector3.Dot(point - from.Position, edge) / edge.LengthSquared;
            var isBetweenEnds = fraction > EndFraction && fraction < 1 - EndFraction;
            if (isBetweenEnds && Vector3.Distance(from.Position + edge * fraction, point) < Tolerance) onEdge.Add((point, fraction));
        }

        return onEdge.OrderBy(point => point.Fraction)
            .Select(point => CutCorner.Between(from, to, point.Fraction) with { Position = point.Position });
    }
}
