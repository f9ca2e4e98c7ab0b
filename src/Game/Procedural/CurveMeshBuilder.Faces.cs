using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

public sealed partial class CurveMeshBuilder
{
    /// <summary>How much the texture coordinates grow with each step of the grid, at a scale of 1.</summary>
    public const float UvStep = 0.25f;

    private const float MinFalloff = 1e-4f;

    /// <summary>Returns the points of the surface: for each step of the path, the points of the profile there.</summary>
    private Vector3[][] SweepProfile(CurveAnchor[] anchors, Frame[] frames)
    {
        var constantProfile = ProfileFalloffCurve is null ? SampleProfile(ProfileCurve) : null;
        var points = new Vector3[anchors.Length][];
        for (var i = 0; i < points.Length; i++)
        {
            var center = anchors[i].Point;
            var frame = frames[i];
            var profile = constantProfile ?? SampleProfile(ScaleProfile(anchors[i].Falloff));
            points[i] = Array.ConvertAll(profile, point => center + frame.ToOffset(point));
        }

        return points;
    }

    private Vector2[] SampleProfile(BezierCurve curve)
    {
        var points = new Vector2[Rows];
        for (var i = 0; i < points.Length; i++)
            points[i] = ((Vector2)curve.GetPointAt(i / StepCounts.y, false) + CurveSideOffset) * ProfileScale;
        return points;
    }

    private BezierCurve ScaleProfile(float factor)
    {
        // A scale of 0 would leave the profile's Bezier handles without a length. The points would then be spread along the profile in
        // another way than at the neighbouring steps.
        if (MathF.Abs(factor) < MinFalloff) factor = MinFalloff;
        var scale = new Vector3(FalloffX ? factor : 1, FalloffY ? factor : 1, FalloffZ ? factor : 1);
        return new BezierCurve(Array.ConvertAll(ProfileCurve.Points, point => point * scale)) { close = ProfileCurve.close };
    }

    /// <summary>Builds the upper surface, the lower surface and the lids at both ends, as far as they are turned on.</summary>
    /// <param name="toBottom">For each step of the path, the vector from the top surface to the bottom.</param>
    private IEnumerable<Mesh> MakeSurfaces(Vector3[][] points, Vector3[] toBottom, Frame[] frames, CurveAnchor[] anchors)
    {
        // For pipes, the normals are generated from the middle of the profile at each step.
        var centers = GenerateNormals
            ? anchors.Zip(frames, (anchor, frame) => anchor.Point + frame.ToOffset(CurveSideOffset)).ToArray()
            : null;
        if (RenderTop) yield return GenerateMesh(points, clockWise: false, offsets: null, centers, TopUvScale, anchors);
        if (RenderBottom) yield return GenerateMesh(points, clockWise: true, offsets: toBottom, centers, BottomUvScale, anchors);
        if (!CloseEnds) yield break;
        yield return MeshParts.Lid(points[0], -anchors[0].Direction);
        yield return MeshParts.Lid(points[^1], anchors[^1].Direction);
    }

    /// <param name="offsets">If given, each row of points is moved by one of these.</param>
    /// <param name="centers">If given, the normals point away from these points; otherwise they follow from the triangles.</param>
    private Mesh GenerateMesh(
        Vector3[][] points, bool clockWise, Vector3[]? offsets, Vector3[]? centers, Vector2 uvScale, CurveAnchor[] anchors)
    {
        var mesh = ProceduralBase.GenerateGrid(
            Corner, Columns, Rows, SmoothWidth, SmoothHeight, WrapWidth, WrapHeight, clockWise, adjustNormals: true);
        if (centers is null && SmoothWidth && !WrapWidth) StraightenEndNormals(mesh, anchors, VerticesOf);
        return mesh;

        VertexResult Corner(int x, int y) => new(
            offsets is null ? points[x][y] : points[x][y] + offsets[x],
            new Vector2(x * uvScale.x, y * uvScale.y) * UvStep,
            centers is null ? Vector3.Zero : (points[x][y] - centers[x]).Normalized);

        // Returns the indices of the vertices at one step of the path. With SmoothHeight, GridMesh stores the vertices step by step.
        // Otherwise it stores them by strips that run along the path, and each strip has two vertices at every step.
        IEnumerable<int> VerticesOf(int step)
        {
            if (SmoothHeight) return Enumerable.Range(step * Rows, Rows);
            return Enumerable.Range(0, Rows - 1).SelectMany(strip => Enumerable.Range(2 * (strip * Columns + step), 2));
        }
    }

    /// <summary>Builds the walls between the upper and lower surface, as far as they are turned on.</summary>
    /// <param name="toBottom">For each step of the path, the vector from the top surface to the bottom.</param>
    private IEnumerable<Mesh> MakeSides(Vector3[][] points, Vector3[] toBottom, CurveAnchor[] anchors)
    {
        if (RenderLeft) yield return MakeWall(Rows - 1, flip: false, LeftUvScale);
        if (RenderRight) yield return MakeWall(0, flip: true, RightUvScale);
        if (RenderBack) yield return MakeCap(0, flip: false, BackUvScale);
        if (RenderFront) yield return MakeCap(points.Length - 1, flip: true, FrontUvScale);

        // Builds a wall along the path. Its upper edge follows one point of the profile.
        Mesh MakeWall(int profileIndex, bool flip, Vector2 uvScale)
        {
            var upperEdge = Array.ConvertAll(points, profile => profile[profileIndex]);
            var wall = ExtendToMesh(upperEdge, toBottom, flip, WrapWidth, UseUvsOnSides, uvScale);
            if (!WrapWidth) StraightenEndNormals(wall, anchors, VerticesAt);
            return wall;
        }

        // A wall has one vertex at its upper edge and one at its lower edge for each step.
        static IEnumerable<int> VerticesAt(int step) => [2 * step, 2 * step + 1];

        // Builds the wall at one end of the path. It is as high as the side walls there, so that no gap is left where the path slopes.
        Mesh MakeCap(int step, bool flip, Vector2 uvScale) =>
            ExtendToMesh(points[step], [.. Enumerable.Repeat(toBottom[step], Rows)], flip, WrapHeight, UseUvsOnSides, uvScale);
    }

    /// <summary>Builds a strip of triangles between a line of points and a copy of it that is moved by the offsets.</summary>
    /// <param name="wrap">True if the last point repeats the first: the strip is then a closed ring.</param>
    public static Mesh ExtendToMesh(Vector3[] inVerts, Vector3[] offsets, bool flip, bool wrap, bool useUvs, Vector2 uvScale)
    {
        var movedLine = inVerts.Zip(offsets, (point, offset) => point + offset).ToArray();
        var strip = flip ? Strip.Between(movedLine, inVerts, wrap) : Strip.Between(inVerts, movedLine, wrap);
        if (!useUvs) return strip;

        var uv = new Vector2[strip.Vertices.Length];
        for (var i = 0; i < uv.Length; i++)
        {
            // The vertices come from both lines in turn. A flipped strip begins with the moved line, others with the original one.
            var isOnSecondLine = i % 2 == 1;
            var isOnMovedLine = isOnSecondLine != flip;
            uv[i] = new Vector2(i / 2 * uvScale.x, isOnMovedLine ? uvScale.y : 0) * UvStep;
        }

        strip.Uv = uv;
        return strip;
    }

    /// <summary>
    /// Makes the normals at both ends perpendicular to the path, so that they match those of the next piece. Ends that twist or taper are
    /// left alone, since their surface isn't parallel to the path.
    /// </summary>
    /// <param name="verticesAt">Returns the indices of the vertices at a step of the path.</param>
    private static void StraightenEndNormals(Mesh mesh, CurveAnchor[] anchors, Func<int, IEnumerable<int>> verticesAt)
    {
        foreach (var (end, neighbour) in new[] { (0, 1), (anchors.Length - 1, anchors.Length - 2) })
        {
            var twists = anchors[end].Roll != anchors[neighbour].Roll;
            var tapers = anchors[end].Falloff != anchors[neighbour].Falloff;
            if (!twists && !tapers) mesh.MakeNormalsPerpendicular(verticesAt(end), anchors[end].Direction);
        }
    }
}
