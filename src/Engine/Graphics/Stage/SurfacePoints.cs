using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Scatters points over those parts of a curved thing that face upwards.</summary>
internal static class SurfacePoints
{
    private const float Spacing = 0.25f;

    /// <summary>Triangles are too steep if the y of their normal is below this.</summary>
    private const float MinNormalY = 0.3f;
    private const int MaxSteps = 400;
    private const float MinWidth = 0.8f;

    /// <summary>The fraction of a thing's outline, seen from above, that its surface has to fill at least.</summary>
    private const float MinFilledFraction = 0.12f;

    /// <summary>
    /// Spreads points evenly over all surfaces of a part that face up. Rails, arches and the like get none, because they are too narrow to
    /// darken anything.
    /// </summary>
    /// <param name="visit">Gets each point.</param>
    public static void Scatter(StagePart part, Allowance points, Action<Vector3> visit)
    {
        var size = part.Bounds.Size;
        if (MathF.Min(size.x, size.z) < MinWidth) return;

        // Half the y of such a normal is the triangle's area, seen from above.
        var triangles = FindFacingUp(part);
        var area = triangles.Sum(triangle => triangle.Normal.Y) / 2;
        if (area < size.x * size.z * MinFilledFraction) return;
        foreach (var (a, ab, ac, _) in triangles)
        {
            // The points lie on a grid along two sides of the triangle.
            var steps = Math.Clamp((int)(MathF.Max(ab.Length(), ac.Length()) / Spacing) + 1, 1, MaxSteps);
            var count = (steps + 1) * (steps + 2) / 2;
            if (!points.Spend(count)) return;
            for (var i = 0; i <= steps; i++)
                for (var k = 0; k <= steps - i; k++) visit(a + ab * (i / (float)steps) + ac * (k / (float)steps));
        }
    }

    /// <summary>The triangles that face upwards. The length of their normals is twice their area.</summary>
    private static List<(Vector3 A, Vector3 Ab, Vector3 Ac, Vector3 Normal)> FindFacingUp(StagePart part)
    {
        var found = new List<(Vector3, Vector3, Vector3, Vector3)>();
        var mirror = part.ToWorld.GetDeterminant() < 0 ? -1 : 1;
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var indices = part.Mesh.GetTriangles(i);
            for (var first = 0; first + 2 < indices.Length; first += 3)
            {
                var a = Place(indices[first]);
                var (ab, ac) = (Place(indices[first + 1]) - a, Place(indices[first + 2]) - a);
                var normal = Vector3.Cross(ab, ac) * mirror;
                if (normal.Y > normal.Length() * MinNormalY) found.Add((a, ab, ac, normal));
            }
        }

        return found;

        Vector3 Place(int vertex) => Vector3.Transform(part.Mesh.Vertices[vertex], part.ToWorld);
    }
}
