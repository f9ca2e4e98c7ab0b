using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A solid ramp whose surface bends from the floor up into a wall.</summary>
public sealed class ProceduralCurve : ProceduralBase
{
    public float radius = 1;

    /// <summary>How far the surface bends, in degrees.</summary>
    public float angle = 90;

    public int segments = 1;
    public Vector2 uvScale = new(2, 2);

    protected override IEnumerable<object> GetMeshParams() => ["curve", Transform.LocalScale.x, radius, angle, segments, uvScale];

    protected override Mesh generateMesh()
    {
        var steps = Steps.Along(segments);
        var (left, right) = (Edge(steps, 0), Edge(steps, 1));
        return MeshParts.Stack(Surface(left, right), MeshParts.Merge(Side(0, [.. left.Reverse()]), Side(1, right)));
    }

    private Vector3[] Edge(int steps, float x)
    {
        var points = new Vector3[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var (sin, cos) = MathF.SinCos((angle / steps * i - 90) * MathF.PI / 180);
            points[i] = new Vector3(x, radius * sin + radius, radius * cos - radius);
        }

        return points;
    }

    private Mesh Surface(Vector3[] left, Vector3[] right)
    {
        var surface = Strip.Between(left, right);

        // The length is rounded to whole units, so that the pattern continues without a break on the next piece.
        var length = MathF.Max(MathF.Round(radius * 2 * MathF.PI * angle / 360), 1);
        var density = uvScale * 0.25f * new Vector2(Transform.LocalScale.x, length / (left.Length - 1));
        surface.Uv = [.. Enumerable.Range(0, 2 * left.Length).Select(i => density * new Vector2(i % 2, i / 2))];
        surface.SquareNormals([0, 1], WayAt(0));
        surface.SquareNormals([2 * left.Length - 2, 2 * left.Length - 1], WayAt(angle));
        return surface;
    }

    private static Vector3 WayAt(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector3(0, sin, cos);
    }

    /// <summary>A fan of triangles from the lower corner at the wall.</summary>
    private Mesh Side(float x, Vector3[] edge)
    {
        var corner = new Vector3(x, 0, 0);
        var normal = Vector3.Cross(edge[0] - corner, edge[^1] - corner).Normalized;
        var triangles = new List<int>();
        for (var i = 1; i < edge.Length; i++) triangles.AddRange(0, i, i + 1);
        return new Mesh
        {
            Vertices = [corner, .. edge],
            Normals = [.. Enumerable.Repeat(normal, edge.Length + 1)],
            Uv = [new Vector2(uvScale.y, 0), .. edge.Select((_, i) => Pattern(i))],
            Triangles = [.. triangles],
        };

        Vector2 Pattern(int i)
        {
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180 / (edge.Length - 1) * i - MathF.PI / 2);
            return new Vector2(cos, sin + 1) * uvScale.y;
        }
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
