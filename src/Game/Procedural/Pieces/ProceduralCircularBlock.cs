using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Procedural;

/// <summary>A disc or a slice of one.</summary>
public sealed class ProceduralCircularBlock : ProceduralBase
{
    /// <summary>Half of the width, the thickness, and half of the length.</summary>
    public Vector3 size = new(2, 1, 2);

    /// <summary>How much higher the top is at its +x end than at its -x end (x), and at its +z end than at its -z end (y).</summary>
    public Vector2 slope;

    public int segments = 36;

    /// <summary>The size of the slice in degrees.</summary>
    public float angle = 360;

    public Vector2 uv = new(2, 2);
    public bool onlyTop;

    private bool IsWhole => angle == 360;

    protected override IEnumerable<object> GetMeshParams() =>
        ["circularBlock", Transform.LocalScale, size, slope, segments, angle, uv, onlyTop];

    protected override Mesh generateMesh()
    {
        var top = getCircle(Vector3.Zero, false);
        if (onlyTop) return top;

        var bottom = getCircle(Vector3.Down * size.y, true);
        var steps = top.Vertices.Length - 2;
        var wall = GenerateGrid(
            (x, y) => new VertexResult((y == 0 ? top : bottom).Vertices[x + 1], Vector2.Zero, Outwards(angle * x / steps)),
            steps + 1, 2, true, true, IsWhole, false, false, true);
        var caps = MeshParts.Merge(top, bottom);
        return IsWhole ? MeshParts.Stack(caps, wall) : MeshParts.Stack(caps, wall, getInnerSides(top.Vertices, bottom.Vertices));
    }

    /// <summary>The normal of the wall, perpendicular to the rim, which is an ellipse if length and width differ.</summary>
    private Vector3 Outwards(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector3(cos * size.z, 0, sin * size.x).Normalized;
    }

    private Mesh getCircle(Vector3 offset, bool ccw)
    {
        var steps = Steps.Along(segments);
        var density = new Vector2(Transform.LocalScale.x * uv.x, Transform.LocalScale.z * uv.y) * 0.25f;
        var vertices = new Vector3[steps + 2];
        var pattern = new Vector2[steps + 2];
        var triangles = new List<int>();
        vertices[0] = new Vector3(0, slope.Sum() * 0.5f, 0) + offset;
        for (var i = 0; i <= steps; i++)
        {
            var (sin, cos) = MathF.SinCos(angle / steps * i * MathF.PI / 180);
            var height = (cos * 0.5f + 0.5f) * slope.x + (sin * 0.5f + 0.5f) * slope.y;
            vertices[i + 1] = new Vector3(cos * size.x, height, sin * size.z) + offset;
            pattern[i + 1] = new Vector2(cos * size.x, sin * size.z) * density;
            if (i < steps) triangles.AddRange(ccw ? [0, i + 1, i + 2] : [0, i + 2, i + 1]);
        }

        var circle = new Mesh { Vertices = vertices, Uv = pattern, Triangles = [.. triangles] };
        circle.RecalculateNormals();
        circle.RecalculateBounds();
        return circle;
    }

    /// <summary>The two faces where the slice is cut.</summary>
    private static Mesh getInnerSides(Vector3[] top, Vector3[] bottom)
    {
        var a = Vector3.Distance(top[^1], top[0]);
        var b = Vector3.Distance(top[^1], bottom[^1]);
        var c = Vector3.Distance(top[0], top[1]);
        var d = Vector3.Distance(top[0], bottom[0]);
        var sides = new Mesh
        {
            Vertices = [top[^1], top[0], top[0], top[1], bottom[^1], bottom[0], bottom[0], bottom[1]],
            Uv = [new(a, b), new(0, b), new(0, d), new(c, d), new(a, 0), new(0, 0), new(0, 0), new(c, 0)],
            Triangles = [0, 5, 4, 0, 1, 5, 2, 7, 6, 2, 3, 7],
        };
        sides.RecalculateNormals();
        return sides;
    }

    protected override void setMesh(Mesh mesh)
    {
        // Only a convex body can use a convex collider: not a slice of more than 180°, and not the top alone, which has no volume.
        if (GetComponent<MeshCollider>() is { } collider) collider.Convex = !onlyTop && (IsWhole || MathF.Abs(angle) is > 0 and <= 180);
        ShowAndCollide(mesh);
    }
}
