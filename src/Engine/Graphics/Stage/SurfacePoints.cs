using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Scatters points over those parts of a curved thing that face upwards.</summary>
internal static class SurfacePoints
{
    private const float Spacing = 0.25f;
    private const float Steepest = 0.3f;
    private const int MostSteps = 400;
    private const float Narrowest = 0.8f;

    /// <summary>Rails, arches and the like get no points, because they are too narrow to darken anything.</summary>
    public static void Scatter(StagePart part, Allowance points, Action<Vector3> take)
    {
        var size = part.Bounds.Size;
        if (MathF.Min(size.x, size.z) < Narrowest) return;

        var triangles = Facing(part);
        var area = triangles.Sum(triangle => triangle.Normal.Y) / 2;
        if (area < size.x * size.z * 0.12f) return;
        foreach (var (a, ab, ac, _) in triangles)
        {
            var steps = Math.Clamp((int)(MathF.Max(ab.Length(), ac.Length()) / Spacing) + 1, 1, MostSteps);
            if (!points.Spend((steps + 1) * (steps + 2) / 2)) return;
            for (var i = 0; i <= steps; i++)
                for (var k = 0; k <= steps - i; k++) take(a + ab * (i / (float)steps) + ac * (k / (float)steps));
        }
    }

    private static List<(Vector3 A, Vector3 Ab, Vector3 Ac, Vector3 Normal)> Facing(StagePart part)
    {
        var found = new List<(Vector3, Vector3, Vector3, Vector3)>();
        var turn = part.ToWorld.GetDeterminant() < 0 ? -1 : 1;
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var indices = part.Mesh.GetTriangles(i);
            for (var at = 0; at + 2 < indices.Length; at += 3)
            {
                var a = Place(indices[at]);
                var (ab, ac) = (Place(indices[at + 1]) - a, Place(indices[at + 2]) - a);
                var normal = Vector3.Cross(ab, ac) * turn;
                if (normal.Y > normal.Length() * Steepest) found.Add((a, ab, ac, normal));
            }
        }

        return found;

        Vector3 Place(int vertex) => Vector3.Transform(part.Mesh.Vertices[vertex], part.ToWorld);
    }
}
