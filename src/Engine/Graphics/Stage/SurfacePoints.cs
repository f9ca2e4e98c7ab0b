using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Spreads points over the upper side of a curved surface.</summary>
internal static class SurfacePoints
{
    private const float Spacing = 0.25f;

    /// <summary>Triangles are too steep if the y of their normalized normal is below this.</summary>
    private const float MinNormalY = 0.3f;
    private const int MaxSteps = 400;
    private const float MinWidth = 0.8f;

    /// <summary>Seen from above, the surface must cover at least this fraction of the part's bounding box.</summary>
    private const float MinCoverage = 0.12f;

    /// <summary>
    /// Calls <paramref name="visit"/> for points that are spread evenly over all triangles that face up. Narrow objects such as rails and
    /// arches are skipped, because they hardly darken anything.
    /// </summary>
    /// <param name="budget">In points. When it is used up, the remaining triangles are skipped.</param>
    public static void Scatter(StagePart part, Allowance budget, Action<Vector3> visit)
    {
        var size = part.Bounds.Size;
        if (MathF.Min(size.x, size.z) < MinWidth) return;

        // The normals aren't normalized: half of their y is the area of the triangle, seen from above.
        var triangles = FindFacingUp(part);
        var areaFromAbove = triangles.Sum(triangle => triangle.Normal.Y) / 2;
        if (areaFromAbove < size.x * size.z * MinCoverage) return;
        foreach (var (a, ab, ac, _) in triangles)
        {
            // The points lie on a grid along two sides of the triangle.
            var steps = Math.Clamp((int)(MathF.Max(ab.Length(), ac.Length()) / Spacing) + 1, 1, MaxSteps);
            var count = (steps + 1) * (steps + 2) / 2;
            if (!budget.Spend(count)) return;
            for (var i = 0; i <= steps; i++)
                for (var k = 0; k <= steps - i; k++) visit(a + ab * (i / (float)steps) + ac * (k / (float)steps));
        }
    }

    /// <summary>Returns the triangles that face upwards. The length of their normals is twice their area.</summary>
    private static List<(Vector3 A, Vector3 Ab, Vector3 Ac, Vector3 Normal)> FindFacingUp(StagePart part)
    {
        var found = new List<(Vector3, Vector3, Vector3, Vector3)>();
        var mirror = part.ToWorld.GetDeterminant() < 0 ? -1 : 1;
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var indices = part.Mesh.GetTriangles(i);
            for (var first = 0; first + 2 < indices.Length; first += 3)
            {
                var a = ToWorld(indices[first]);
                var ab = ToWorld(indices[first + 1]) - a;
                var ac = ToWorld(indices[first + 2]) - a;
                var normal = Vector3.Cross(ab, ac) * mirror;
                if (normal.Y > normal.Length() * MinNormalY) found.Add((a, ab, ac, normal));
            }
        }

        return found;

        Vector3 ToWorld(int vertex) => Vector3.Transform(part.Mesh.Vertices[vertex], part.ToWorld);
    }
}
