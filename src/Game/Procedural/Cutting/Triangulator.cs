namespace Rollendra.Game.Procedural;

/// <summary>Fills polygons with triangles by ear clipping.</summary>
internal static class Triangulator
{
    /// <summary>
    /// Returns the corners in the given winding order, and the triangles. A polygon that crosses itself is filled as far as possible.
    /// </summary>
    public static (Vector2[] Corners, int[] Triangles) Fill(IReadOnlyList<Vector2> polygon, bool clockWise)
    {
        var isCounterclockwise = SignedArea(polygon) > 0;
        var corners = isCounterclockwise == clockWise ? [.. polygon.Reverse()] : polygon.ToArray();
        var remaining = Enumerable.Range(0, corners.Length).ToList();
        var triangles = new List<int>();
        while (remaining.Count >= 3)
        {
            // A polygon that crosses itself may have no ear left. Its first corner is then cut off, so that the loop ends.
            var ear = Enumerable.Range(0, remaining.Count).FirstOrDefault(index => IsEar(corners, remaining, index, clockWise));
            var before = remaining[(ear + remaining.Count - 1) % remaining.Count];
            var after = remaining[(ear + 1) % remaining.Count];
            triangles.AddRange(before, remaining[ear], after);
            remaining.RemoveAt(ear);
        }

        return (corners, [.. triangles]);
    }

    /// <summary>Positive for a counterclockwise polygon.</summary>
    private static float SignedArea(IReadOnlyList<Vector2> polygon)
    {
        var sum = 0f;
        for (var i = 0; i < polygon.Count; i++) sum += Cross(polygon[i], polygon[(i + 1) % polygon.Count]);
        return sum / 2;
    }

    private static float Cross(Vector2 a, Vector2 b) => a.x * b.y - a.y * b.x;

    /// <summary>Positive if the point lies to the left of the line from a to b.</summary>
    private static float SideOfLine(Vector2 a, Vector2 b, Vector2 point) => Cross(b - a, point - a);

    /// <summary>
    /// Whether the corner can be cut off as a triangle with its two neighbours: it has to stick out, and no other corner may lie in there.
    /// </summary>
    /// <param name="remaining">The corners that aren't cut off yet.</param>
    /// <param name="index">The corner's index in <paramref name="remaining"/>.</param>
    private static bool IsEar(Vector2[] corners, List<int> remaining, int index, bool clockWise)
    {
        var inwards = clockWise ? -1 : 1;
        var a = corners[remaining[(index + remaining.Count - 1) % remaining.Count]];
        var b = corners[remaining[index]];
        var c = corners[remaining[(index + 1) % remaining.Count]];
        if (SideOfLine(a, b, c) * inwards <= 0) return false;

        foreach (var other in remaining)
        {
            var point = corners[other];
            if (point == a || point == b || point == c) continue;

            var isInTriangle = SideOfLine(a, b, point) * inwards >= 0
                && SideOfLine(b, c, point) * inwards >= 0
                && SideOfLine(c, a, point) * inwards >= 0;
            if (isInTriangle) return false;
        }

        return true;
    }
}
