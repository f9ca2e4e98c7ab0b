using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A gutter that winds down round a vertical axis. The underside of its body is an arch.</summary>
public sealed class ProceduralSlide : ProceduralBase
{
    /// <summary>From the axis to the middle of the slide.</summary>
    public float radius = 1;

    public float width = 1;

    /// <summary>How far the slide winds round the axis, in degrees.</summary>
    public float angleLength = 360;

    /// <summary>How deep the gutter is where it is deepest.</summary>
    public float depth = 0.4f;

    /// <summary>How far the slide leads down from start to end.</summary>
    public float slope = 1;

    public Vector2 uvScale = new(2, 2);
    public BezierCurve depthProfile = Profiles.Hollow();
    public BezierCurve slopeProfile = new(
    [
        new BezierPoint(new Vector3(0, 1, 0), default, new Vector3(0.1f, 0, 0)),
        new BezierPoint(new Vector3(1, 0, 0), new Vector3(-0.1f, 0, 0)),
    ]);

    /// <summary>Scales the depth along the slide: the height (y) of this curve is the factor.</summary>
    public BezierCurve depthProgressionProfile = Profiles.Bump(0);

    public Vector2 segments = new(2, 2);
    public float height = 5;

    /// <summary>The margins around the arch in the body's underside: top, end (in rows), bottom, start (in rows).</summary>
    public Vector4 heightOffset;

    public BezierCurve heightProfile = Profiles.Hollow();

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "slide", radius, width, angleLength, depth, slope, uvScale, depthProfile, slopeProfile, depthProgressionProfile, segments, height,
        heightOffset, heightProfile,
    ];

    /// <summary>A bent gutter that leads down, on a body with an arch below.</summary>
    protected override Mesh generateMesh()
    {
        var steps = Steps.Limit(segments);
        var (rows, columns) = ((int)steps.x + 1, (int)steps.y + 1);
        var slopeAt = slopeProfile.CachedHeights();
        var depthAt = depthProfile.CachedHeights();
        var depthFactorAt = depthProgressionProfile.CachedHeights();
        var slide = new SlideMesh(rows, columns, resolve);
        var surface = slide.MakeSurface(uvScale);
        var body = MeshParts.Merge(
            slide.MakeWall(BelowFirstEdge, slide.FirstEdge, 0),
            slide.MakeWall(slide.LastEdge, BelowLastEdge, columns - 1),
            slide.MakeStrip(BelowLastEdge, BelowFirstEdge));
        return MeshParts.AsSubMeshes(surface, body);

        // Returns a point of the surface. The row may be a fraction.
        Vector3 resolve(float row, int column)
        {
            var progress = row / (rows - 1);
            var acrossFraction = (float)column / (columns - 1);
            var drop = slope * (1 - slopeAt(progress)) + depth * (1 - depthAt(acrossFraction)) * depthFactorAt(progress);
            return circlePos(row, column).SetY(-drop);
        }

        // Returns the horizontal position of a point of the surface, with a height of 0.
        Vector3 circlePos(float row, int column)
        {
            var angle = -row * (angleLength / steps.x) * MathF.PI / 180;
            var distance = radius + width * 0.5f - column * (width / steps.y);
            return new Vector3(distance * MathF.Cos(angle) - radius, 0, distance * MathF.Sin(angle));
        }

        Vector3 BelowFirstEdge(int row) => slide.FirstEdge(row) - Vector3.Up * BodyDepth(row);

        Vector3 BelowLastEdge(int row) => slide.LastEdge(row) - Vector3.Up * BodyDepth(row);

        // Returns the height of the body in a row, from the edges of the slide down to the arch.
        float BodyDepth(int row)
        {
            var (topMargin, endMargin, bottomMargin, startMargin) = (heightOffset.x, heightOffset.y, heightOffset.z, heightOffset.w);
            var archRows = rows - 1 - startMargin - endMargin;
            var arch = heightProfile.HeightAt(archRows > 0 ? (row - startMargin) / archRows : 0);
            var bodyDepth = topMargin + (height - topMargin - bottomMargin) * arch;

            // The arch mustn't cut through the gutter, where it would catch marbles.
            for (var column = 1; column < columns - 1; column++)
                bodyDepth = MathF.Max(bodyDepth, slide.FirstEdge(row).y - resolve(row, column).y);
            return bodyDepth;
        }
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
