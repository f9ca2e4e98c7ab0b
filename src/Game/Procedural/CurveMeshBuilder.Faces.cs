using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

public sealed partial class CurveMeshBuilder
{
    /// <summary>How much the texture coordinates grow with each step of the grid, at a scale of 1.</summary>
    private const float UvStep = 0.25f;

    private const float LeastFalloff = 1e-4f;

    /// <summary>The points of the surface, one row of the profile for each step of the path.</summary>
    private Vector3[][] SweepProfile(CurveAnchor[] anchors, Frame[] frames)
    {
        var plain = ProfileFalloffCurve is null ? Profile(ProfileCurve) : null;
        var points = new Vector3[anchors.Length][];
        for (var i = 0; i < points.Length; i++)
        {
            var center = anchors[i].Point;
            var frame = frames[i];
            points[i] = Array.ConvertAll(plain ?? Profile(Shrink(anchors[i].Falloff)), point => center + frame.Place(point));
        }

        return points;
    }

    private Vector2[] Profile(BezierCurve curve)
    {
        var points = new Vector2[Rows];
        for (var i = 0; i < points.Length; i++)
            points[i] = ((Vector2)curve.GetPointAt(i / Counts.y, false) + CurveSideOffset) * ProfileScale;
        return points;
    }

    private BezierCurve Shrink(float factor)
    {
        // Handles of length 0 would spread the points along the profile differently than in the step before.
        if (MathF.Abs(factor) < LeastFalloff) factor = LeastFalloff;
        var scale = new Vector3(FalloffX ? factor : 1, FalloffY ? factor : 1, FalloffZ ? factor : 1);
        return new BezierCurve(Array.ConvertAll(ProfileCurve.Points, point => point * scale)) { close = ProfileCurve.close };
    }

    private IEnumerable<Mesh> Surfaces(Vector3[][] points, Vector3[] depths, Frame[] frames, CurveAnchor[] anchors)
    {
        var centers = GenerateNormals
            ? anchors.Zip(frames, (anchor, frame) => anchor.Point + frame.Place(CurveSideOffset)).ToArray()
            : null;
        if (RenderTop) yield return GenerateMesh(points, false, null, centers, TopUvScale, anchors);
        if (RenderBottom) yield return GenerateMesh(points, true, depths, centers, BottomUvScale, anchors);
        if (!CloseEnds) yield break;
        yield return MeshParts.Lid(points[0], -anchors[0].Direction);
        yield return MeshParts.Lid(points[^1], anchors[^1].Direction);
    }

    /// <param name="centers">If given, the normals point away from these points; otherwise they follow from the triangles.</param>
    private Mesh GenerateMesh(
        Vector3[][] points, bool clockWise, Vector3[]? offsets, Vector3[]? centers, Vector2 uvScale, CurveAnchor[] anchors)
    {
        var mesh = ProceduralBase.GenerateGrid(Corner, Columns, Rows, SmoothWidth, SmoothHeight, WrapWidth, WrapHeight, clockWise, true);
        if (centers is null && SmoothWidth && !WrapWidth) SquareEnds(mesh, anchors, CornersOf);
        return mesh;

        VertexResult Corner(int x, int y) => new(
            offsets is null ? points[x][y] : points[x][y] + offsets[x],
            new Vector2(x * uvScale.x, y * uvScale.y) * UvStep,
            centers is null ? Vector3.Zero : (points[x][y] - centers[x]).Normalized);

        IEnumerable<int> CornersOf(int x) => SmoothHeight
            ? Enumerable.Range(x * Rows, Rows)
            : Enumerable.Range(0, Rows - 1).SelectMany(y => Enumerable.Range(2 * (y * Columns + x), 2));
    }

    private IEnumerable<Mesh> Sides(Vector3[][] points, Vector3[] depths, CurveAnchor[] anchors)
    {
        if (RenderLeft) yield return Along(Rows - 1, false, LeftUvScale);
        if (RenderRight) yield return Along(0, true, RightUvScale);
        if (RenderBack) yield return Across(0, false, BackUvScale);
        if (RenderFront) yield return Across(points.Length - 1, true, FrontUvScale);

        Mesh Along(int row, bool flip, Vector2 uvScale)
        {
            var strip = ExtendToMesh(Array.ConvertAll(points, column => column[row]), depths, flip, WrapWidth, UseUvsOnSides, uvScale);
            if (!WrapWidth) SquareEnds(strip, anchors, x => [2 * x, 2 * x + 1]);
            return strip;
        }

        // Caps must reach as deep as the sides do at that end; otherwise a piece that ends on a slope would have a gap.
        Mesh Across(int column, bool flip, Vector2 uvScale) =>
            ExtendToMesh(points[column], [.. Enumerable.Repeat(depths[column], Rows)], flip, WrapHeight, UseUvsOnSides, uvScale);
    }

    /// <summary>A strip between a line of points and a copy of it in which each point is moved by its offset.</summary>
    /// <param name="wrap">True if the last point repeats the first: the strip is then a closed ring.</param>
    public static Mesh ExtendToMesh(Vector3[] inVerts, Vector3[] offsets, bool flip, bool wrap, bool useUvs, Vector2 uvScale)
    {
        var moved = inVerts.Zip(offsets, (point, offset) => point + offset).ToArray();
        var strip = flip ? Strip.Between(moved, inVerts, wrap) : Strip.Between(inVerts, moved, wrap);
        if (!useUvs) return strip;

        var uv = new Vector2[strip.Vertices.Length];
        for (var i = 0; i < uv.Length; i++)
            uv[i] = new Vector2(i / 2 * uvScale.x, (i % 2 == 1) != flip ? uvScale.y : 0) * UvStep;
        strip.Uv = uv;
        return strip;
    }

    /// <summary>
    /// Makes the normals at both ends perpendicular to the path, to match the next piece. Ends that twist or taper are left alone, since
    /// their surface isn't parallel to the path.
    /// </summary>
    private static void SquareEnds(Mesh mesh, CurveAnchor[] anchors, Func<int, IEnumerable<int>> cornersOf)
    {
        foreach (var (end, next) in new[] { (0, 1), (anchors.Length - 1, anchors.Length - 2) })
            if (anchors[end].Roll == anchors[next].Roll && anchors[end].Falloff == anchors[next].Falloff)
                mesh.SquareNormals(cornersOf(end), anchors[end].Direction);
    }
}
