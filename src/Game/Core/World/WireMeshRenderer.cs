using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>
/// Draws boxes, cylinders and curves for the editor, using a line prefab (of length 1, from its origin along +x) and a sphere prefab. The
/// caller has to destroy the returned objects.
/// </summary>
public sealed class WireMeshRenderer
{
    private const float FilledAlpha = 0.2f;

    /// <summary>Corner indices of the six faces of a box.</summary>
    private static readonly int[][] faces = [[0, 1, 2, 3], [4, 5, 6, 7], [0, 1, 5, 4], [1, 2, 6, 5], [2, 3, 7, 6], [3, 0, 4, 7]];

    /// <summary>Corner indices of the triangles of a box, two for each face.</summary>
    private static readonly int[] boxTriangles =
        [0, 1, 2, 0, 2, 3, 1, 5, 6, 1, 6, 2, 2, 6, 7, 2, 7, 3, 3, 7, 4, 3, 4, 0, 0, 4, 5, 0, 5, 1, 4, 7, 6, 4, 6, 5];

    public SceneObject CreateBounds(Vector3 cen, Vector3 ext, Color color, float width, MeshRenderer linePrefab)
    {
        var box = new SceneObject("Bounding Box");
        var corners = Corners(cen, ext);
        foreach (var face in faces)
            drawRect(box.Transform, corners[face[0]], corners[face[1]], corners[face[2]], corners[face[3]], width, color, linePrefab);
        return box;
    }

    /// <summary>Creates a translucent box without lines. The last two parameters have no effect.</summary>
    public SceneObject CreateBoundsFilled(Vector3 cen, Vector3 ext, Color color, float width, MeshRenderer linePrefab)
    {
        var box = CreateFilled(Corners(cen, ext), boxTriangles, color);
        var renderer = box.GetComponent<MeshRenderer>()!;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        renderer.ReceiveShadows = false;
        return box;
    }

    /// <summary>Creates a vertical cylinder without caps. Its bottom is at y = 0.</summary>
    public SceneObject CreateCylinder(float height, float radius, Color color, float width, MeshRenderer linePrefab, int segments)
    {
        var cylinder = new SceneObject("Bounding Box");
        DrawQuads(cylinder.Transform, Sides(height, radius, segments), width, color, linePrefab);
        return cylinder;
    }

    /// <summary>Like <see cref="CreateCylinder"/>, but with translucent sides in addition to the lines.</summary>
    public SceneObject CreateCylinderFilled(float height, float radius, Color color, float width, MeshRenderer linePrefab, int segments)
    {
        var cylinder = CreateCylinderSides(height, radius, color, segments);
        DrawQuads(cylinder.Transform, Sides(height, radius, segments), width, color, linePrefab);
        return cylinder;
    }

    /// <summary>Creates the translucent sides of a cylinder, without lines.</summary>
    public static SceneObject CreateCylinderSides(float height, float radius, Color color, int segments)
    {
        var sides = Sides(height, radius, segments);
        var triangles = new List<int>();
        for (var i = 0; i < sides.Length; i += 4) triangles.AddRange([i, i + 1, i + 2, i, i + 2, i + 3]);
        return CreateFilled(sides, [.. triangles], color);
    }

    /// <summary>Draws the curve on the ground, so that its y axis becomes the z axis. Marks its points with spheres.</summary>
    public SceneObject DrawCurve2(
        BezierCurve curve, Color pathColor, Color pointColor, float width, MeshRenderer linePrefab, MeshRenderer spherePrefab,
        int segmentsPerPoint, bool fill)
    {
        var samples = Array.ConvertAll(curve.ApproximatePoints(segmentsPerPoint, false), sample => sample.FromXY().ToXZ());
        var drawn = DrawCurve(samples, pathColor, width, linePrefab);
        foreach (var point in curve.Points) drawPoint(drawn.Transform, point.Position.FromXY().ToXZ(), 2 * width, pointColor, spherePrefab);
        return drawn;
    }

    public SceneObject DrawCurve(Vector3[] points, Color pathColor, float width, MeshRenderer linePrefab)
    {
        var drawn = new SceneObject("Curve");
        for (var i = 0; i + 1 < points.Length; i++) dawLine(drawn.Transform, points[i], points[i + 1], width, pathColor, linePrefab);
        return drawn;
    }

    public void drawRect(Transform parent, Vector3 a, Vector3 b, Vector3 c, Vector3 d, float width, Color color, MeshRenderer linePrefab)
    {
        dawLine(parent, a, b, width, color, linePrefab);
        dawLine(parent, b, c, width, color, linePrefab);
        dawLine(parent, c, d, width, color, linePrefab);
        dawLine(parent, d, a, width, color, linePrefab);
    }

    public Transform dawLine(Transform parent, Vector3 start, Vector3 end, float width, Color color, MeshRenderer linePrefab)
    {
        var line = parent.InstantiateChild(linePrefab);
        line.Material!.Color = color;
        line.Transform.LocalPosition = start;
        line.Transform.LocalScale = new Vector3((end - start).Length, width, width);
        line.Transform.LocalRotation = Quaternion.FromToRotation(Vector3.Right, end - start);
        return line.Transform;
    }

    public void drawPoint(Transform parent, Vector3 position, float radius, Color color, MeshRenderer spherePrefab)
    {
        var sphere = parent.InstantiateChild(spherePrefab);
        sphere.Material!.Color = color;
        sphere.Transform.LocalPosition = position;
        sphere.Transform.LocalScale = Vector3.One * radius;
    }

    private static Vector3[] Corners(Vector3 cen, Vector3 ext)
    {
        Vector3[] signs =
            [new(-1, -1, -1), new(1, -1, -1), new(1, -1, 1), new(-1, -1, 1), new(-1, 1, -1), new(1, 1, -1), new(1, 1, 1), new(-1, 1, 1)];
        return Array.ConvertAll(signs, sign => cen + ext.Multiply(sign));
    }

    /// <summary>Returns the four corners of each side of a cylinder.</summary>
    private static Vector3[] Sides(float height, float radius, int segments)
    {
        var corners = new List<Vector3>();
        for (var i = 0; i < segments; i++)
        {
            var a = OnCircle(i);
            var b = OnCircle((i + 1) % segments);
            var up = Vector3.Up * height;
            corners.AddRange([a, b, b + up, a + up]);
        }

        return [.. corners];

        Vector3 OnCircle(int i)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau / segments * i);
            return new Vector3(cosine * radius, 0, sine * radius);
        }
    }

    private void DrawQuads(Transform parent, Vector3[] corners, float width, Color color, MeshRenderer linePrefab)
    {
        for (var i = 0; i < corners.Length; i += 4)
            drawRect(parent, corners[i], corners[i + 1], corners[i + 2], corners[i + 3], width, color, linePrefab);
    }

    /// <summary>Creates a translucent object of any shape. Its name is always "Cube" for compatibility.</summary>
    private static SceneObject CreateFilled(Vector3[] vertices, int[] triangles, Color color)
    {
        var mesh = new Mesh { Vertices = vertices, Triangles = triangles };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        var material = new Material { Color = color.WithAlpha(FilledAlpha) };
        RenderModeUtils.SetupMaterialWithBlendMode(material, RenderModeUtils.Mode.Transparent);

        var root = new SceneObject("Cube") { Layer = Layers.InGameEditor };
        root.AddComponent<MeshFilter>().SharedMesh = mesh;
        root.AddComponent<MeshRenderer>().SharedMaterial = material;
        return root;
    }
}
