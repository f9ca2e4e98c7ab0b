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

    /// <summary>The margins round the arch below, in the order top, end, bottom, start. Those at end and start are in rows.</summary>
    public Vector4 heightOffset;

    public BezierCurve heightProfile = Profiles.Hollow();

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "slide", radius, width, angleLength, depth, slope, uvScale, depthProfile, slopeProfile, depthProgressionProfile, segments, height,
        heightOffset, heightProfile,
    ];

    protected override Mesh generateMesh()
    {
        var steps = Steps.Of(segments);
        var (rows, columns) = ((int)steps.x + 1, (int)steps.y + 1);
        var slopeAt = slopeProfile.Heights();
        var depthAt = depthProfile.Heights();
        var progressionAt = depthProgressionProfile.Heights();
        var slide = new SlideMesh(rows, columns, resolve);
        return MeshParts.Stack(slide.Surface(uvScale), MeshParts.Merge(
            slide.Side(i => slide.First(i) - Depth(i), slide.First, 0),
            slide.Side(slide.Last, i => slide.Last(i) - Depth(i), columns - 1),
            slide.Below(i => slide.Last(i) - Depth(i), i => slide.First(i) - Depth(i))));

        Vector3 resolve(float row, int column)
        {
            var way = row / (rows - 1);
            var drop = slope * (1 - slopeAt(way))
                + depth * (1 - depthAt((float)column / (columns - 1))) * progressionAt(way);
            return circlePos(row, column).SetY(-drop);
        }

        Vector3 circlePos(float row, int column)
        {
            var angle = -row * (angleLength / steps.x) * MathF.PI / 180;
            var distance = radius + width * 0.5f - column * (width / steps.y);
            return new Vector3(distance * MathF.Cos(angle) - radius, 0, distance * MathF.Sin(angle));
        }

        Vector3 Depth(int row)
        {
            var span = rows - 1 - heightOffset.w - heightOffset.y;
            var arch = heightProfile.HeightAt(span > 0 ? (row - heightOffset.w) / span : 0);
            var body = heightOffset.x + (height - heightOffset.x - heightOffset.z) * arch;

            // The arch mustn't cut through the gutter, where it would catch marbles.
            for (var k = 1; k < columns - 1; k++) body = MathF.Max(body, slide.First(row).y - resolve(row, k).y);
            return Vector3.Up * body;
        }
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
