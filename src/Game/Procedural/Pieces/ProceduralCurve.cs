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
        var steps = Steps.LimitAlong(segments);
        var left = GetEdge(steps, x: 0);
        var right = GetEdge(steps, x: 1);
        var surface = MakeSurface(left, right);
        var sides = MeshParts.Merge(MakeSide(0, [.. left.Reverse()]), MakeSide(1, right));
        return MeshParts.AsSubMeshes(surface, sides);
    }

    /// <summary>Returns the points of an arc that begins at the floor and bends upwards.</summary>
    private Vector3[] GetEdge(int steps, float x)
    {
        var points = new Vector3[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var (sin, cos) = MathF.SinCos((angle / steps * i - 90) * MathF.PI / 180);
            points[i] = new Vector3(x, radius * sin + radius, radius * cos - radius);
        }

        return points;
    }

    private Mesh MakeSurface(Vector3[] left, Vector3[] right)
    {
        var surface = Strip.Between(left, right);

        // The length is rounded to whole units, so that the pattern continues without a break on the next piece.
        var length = MathF.Max(MathF.Round(radius * 2 * MathF.PI * angle / 360), 1);
        var density = uvScale * UvPerUnit * new Vector2(Transform.LocalScale.x, length / (left.Length - 1));

        // The strip's corners alternate between the left and the right edge.
        surface.Uv = [.. Enumerable.Range(0, 2 * left.Length).Select(i => density * new Vector2(i % 2, i / 2))];

        // The normals at both ends have to match those of the next pieces of track.
        surface.MakeNormalsPerpendicular([0, 1], DirectionAt(0));
        surface.MakeNormalsPerpendicular([2 * left.Length - 2, 2 * left.Length - 1], DirectionAt(angle));
        return surface;
    }

    /// <summary>The direction in which the surface rises after it has bent by an angle.</summary>
    private static Vector3 DirectionAt(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector3(0, sin, cos);
    }

    /// <summary>Builds one side of the ramp: a fan of triangles from the corner on the floor, opposite the arc.</summary>
    private Mesh MakeSide(float x, Vector3[] edge)
    {
        var corner = new Vector3(x, 0, 0);
        var normal = Vector3.Cross(edge[0] - corner, edge[^1] - corner).Normalized;
        var triangles = new List<int>();
        for (var i = 1; i < edge.Length; i++) triangles.AddRange(0, i, i + 1);
        return new Mesh
        {
            Vertices = [corner, .. edge],
            Normals = [.. Enumerable.Repeat(normal, edge.Length + 1)],
            Uv = [new Vector2(uvScale.y, 0), .. edge.Select((_, i) => UvAt(i))],
            Triangles = [.. triangles],
        };

        // The corner has the texture coordinates (1, 0), before scaling. The arc runs around (0, 1), and begins below that at (0, 0).
        Vector2 UvAt(int i)
        {
            var radiansPerStep = angle * MathF.PI / 180 / (edge.Length - 1);
            var (sin, cos) = MathF.SinCos(radiansPerStep * i - MathF.PI / 2);
            return new Vector2(cos, sin + 1) * uvScale.y;
        }
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
