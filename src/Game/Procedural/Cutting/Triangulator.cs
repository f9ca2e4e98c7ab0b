namespace Rollendra.Game.Procedural;

/// <summary>Fills polygons with triangles by ear clipping.</summary>
internal static class Triangulator
{
    /// <summary>
    /// Returns the corners in the given winding order, and the triangles. A polygon that crosses itself is filled as far as possible.
    /// </summary>
    public static (Vector2[] Corners, int[] Triangles) Fill(IReadOnlyList<Vector2> polygon, bool clockWise)
    {
        var corners = Area(polygon) > 0 == clockWise ? [.. polygon.Reverse()] : polygon.ToArray();
        var rest = Enumerable.Range(0, corners.Length).ToList();
        var triangles = new List<int>();
        while (rest.Count >= 3)
        {
            var ear = Enumerable.Range(0, rest.Count).FirstOrDefault(at => IsEar(corners, rest, at, clockWise));
            var before = rest[(ear + rest.Count - 1) % rest.Count];
            var after = rest[(ear + 1) % rest.Count];
            triangles.AddRange(before, rest[ear], after);
            rest.RemoveAt(ear);
        }

        return (corners, [.. triangles]);
    }

    /// <summary>Positive for a counterclockwise polygon.</summary>
    private static float Area(IReadOnlyList<Vector2> polygon)
    {
        var sum = 0f;
        for (var i = 0; i < polygon.Count; i++) sum += Cross(polygon[i], polygon[(i + 1) % polygon.Count]);
        return sum / 2;
    }

    private static float Cross(Vector2 a, Vector2 b) => a.x * b.y - a.y * b.x;

    private static float Side(Vector2 a, Vector2 b, Vector2 point) => Cross(b - a, point - a);

    private static bool IsEar(Vector2[] corners, List<int> rest, int at, bool clockWise)
    {
        var sign = clockWise ? -1 : 1;
        var a = corners[rest[(at + rest.Count - 1) % rest.Count]];
        var b = corners[rest[at]];
        var c = corners[rest[(at + 1) % rest.Count]];
        if (Side(a, b, c) * sign <= 0) return false;

        foreach (var index in rest)
        {
            var point = corners[index];
            if (point == a || point == b || point == c) continue;
            if (Side(a, b, point) * sign >= 0 && Side(b, c, point) * sign >= 0 && Side(c, a, point) * sign >= 0) return false;
        }

        return true;
    }
}
