using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Procedural;

/// <summary>A disc or a slice of one.</summary>
public sealed class ProceduralCircularBlock : ProceduralBase
{
    /// <summary>Half of the width, the thickness, and half of the length.</summary>
    public Vector3 size = new(2, 1, 2);

    /// <summary>How much the top rises along the x axis (x) and along the z axis (y), from one end to the other.</summary>
    public Vector2 slope;

    public int segments = 36;

    /// <summary>The size of the slice in degrees.</summary>
    public float angle = 360;

    public Vector2 uv = new(2, 2);
    public bool onlyTop;

    private bool IsWhole => angle == 360;

    protected override IEnumerable<object> GetMeshParams() =>
        ["circularBlock", Transform.LocalScale, size, slope, segments, angle, uv, onlyTop];

    /// <summary>A cylinder, or a slice of one: two circles and the wall between them.</summary>
    protected override Mesh generateMesh()
    {
        var top = getCircle(Vector3.Zero, ccw: false);
        if (onlyTop) return top;

        var bottom = getCircle(Vector3.Down * size.y, ccw: true);

        // A circle has one vertex in its middle, and one more on its rim than it has steps.
        var steps = top.Vertices.Length - 2;
        var wall = GenerateGrid(
            WallCorner, steps + 1, 2, smoothW: true, smoothH: true, wrapW: IsWhole, wrapH: false, clockWise: false, adjustNormals: true);
        var caps = MeshParts.Merge(top, bottom);
        if (IsWhole) return MeshParts.AsSubMeshes(caps, wall);
        return MeshParts.AsSubMeshes(caps, wall, getInnerSides(top.Vertices, bottom.Vertices));

        VertexResult WallCorner(int step, int row)
        {
            var circle = row == 0 ? top : bottom;
            return new VertexResult(circle.Vertices[step + 1], Vector2.Zero, Outwards(angle * step / steps));
        }
    }

    /// <summary>The normal of the wall, perpendicular to the rim, which is an ellipse if length and width differ.</summary>
    private Vector3 Outwards(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector3(cos * size.z, 0, sin * size.x).Normalized;
    }

    /// <summary>Builds a disc as a fan of triangles from the middle (vertex 0) to the rim.</summary>
    /// <param name="ccw">Whether the triangles are counterclockwise, as seen from above.</param>
    private Mesh getCircle(Vector3 offset, bool ccw)
    {
        var steps = Steps.LimitAlong(segments);
        var density = new Vector2(Transform.LocalScale.x * uv.x, Transform.LocalScale.z * uv.y) * UvPerUnit;
        var vertices = new Vector3[steps + 2];
        var uvs = new Vector2[steps + 2];
        var triangles = new List<int>();

        // The top rises by slope.x from its lowest to its highest x, and by slope.y along z. In the middle, it has risen by half of both.
        vertices[0] = new Vector3(0, slope.Sum() * 0.5f, 0) + offset;
        for (var i = 0; i <= steps; i++)
        {
            var (sin, cos) = MathF.SinCos(angle / steps * i * MathF.PI / 180);
            var (fractionAlongX, fractionAlongZ) = (cos * 0.5f + 0.5f, sin * 0.5f + 0.5f);
            var height = fractionAlongX * slope.x + fractionAlongZ * slope.y;
            vertices[i + 1] = new Vector3(cos * size.x, height, sin * size.z) + offset;
            uvs[i + 1] = new Vector2(cos * size.x, sin * size.z) * density;
            if (i < steps) triangles.AddRange(ccw ? [0, i + 1, i + 2] : [0, i + 2, i + 1]);
        }

        var circle = new Mesh { Vertices = vertices, Uv = uvs, Triangles = [.. triangles] };
        circle.RecalculateNormals();
        circle.RecalculateBounds();
        return circle;
    }

    /// <summary>Builds the faces where the slice is cut: from the end of its rim to the middle, and from there to the start.</summary>
    /// <param name="top">The vertices of the upper circle: the middle, then the rim.</param>
    private static Mesh getInnerSides(Vector3[] top, Vector3[] bottom)
    {
        var endLength = Vector3.Distance(top[^1], top[0]);
        var endHeight = Vector3.Distance(top[^1], bottom[^1]);
        var startLength = Vector3.Distance(top[0], top[1]);
        var middleHeight = Vector3.Distance(top[0], bottom[0]);

        // The vertices 0, 1, 5 and 4 are the corners of the first face, 2, 3, 7 and 6 those of the second. No vertices are shared.
        var sides = new Mesh
        {
            Vertices = [top[^1], top[0], top[0], top[1], bottom[^1], bottom[0], bottom[0], bottom[1]],
            Uv =
            [
                new(endLength, endHeight), new(0, endHeight), new(0, middleHeight), new(startLength, middleHeight),
                new(endLength, 0), new(0, 0), new(0, 0), new(startLength, 0),
            ],
            Triangles = [0, 5, 4, 0, 1, 5, 2, 7, 6, 2, 3, 7],
        };
        sides.RecalculateNormals();
        return sides;
    }

    protected override void setMesh(Mesh mesh)
    {
        // Only a convex body can use a convex collider: not a slice of more than 180°, and not the top alone, which has no volume.
        var isConvex = !onlyTop && (IsWhole || MathF.Abs(angle) is > 0 and <= 180);
        if (GetComponent<MeshCollider>() is { } collider) collider.Convex = isConvex;
        ShowAndCollide(mesh);
    }
}
