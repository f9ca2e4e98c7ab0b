using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A straight ramp on a body whose underside may be an arch.</summary>
public sealed class ProceduralSlideStraight : ProceduralBase
{
    /// <summary>Length, depth of the body and width.</summary>
    public Vector3 size = new(2, 5, 2);

    /// <summary>The drop for a height of 1 in <see cref="slopeProfile"/>.</summary>
    public float slope = 1;

    public Vector2 uvScale = new(2, 2);
    public BezierCurve slopeProfile = Profiles.Line(1);
    public Vector2 segments = new(2, 2);

    /// <summary>The margins round the arch below, in the order top, end, bottom, start.</summary>
    public Vector4 heightOffset;

    public BezierCurve heightProfile = Profiles.Hollow();

    /// <summary>Makes the underside run parallel to the surface, instead of as an arch.</summary>
    public bool simpleHeight;

    protected override IEnumerable<object> GetMeshParams() =>
        ["slide", size, slope, uvScale, slopeProfile, segments, heightOffset, simpleHeight, heightProfile];

    protected override Mesh generateMesh()
    {
        var steps = Steps.Of(segments);
        var (rows, columns) = ((int)steps.x + 1, (int)steps.y + 1);
        var slide = new SlideMesh(rows, columns, resolve);
        return MeshParts.Stack(slide.Surface(uvScale), niceBottom());

        Mesh niceBottom() => MeshParts.Merge(
            slide.Side(slide.Last, i => blem(slide.Last(i), i), columns - 1),
            slide.Below(i => blem(slide.Last(i), i), i => blem(slide.First(i), i)),
            slide.Side(i => blem(slide.First(i), i), slide.First, 0));

        Vector3 resolve(float row, int column)
        {
            var point = slopeProfile.PointAt(row / (rows - 1));
            return new Vector3(point.x * (rows - 1) * size.x / steps.x, -point.y * slope, -column * size.z / steps.y);
        }

        Vector3 blem(Vector3 point, int row)
        {
            if (simpleHeight) return point - Vector3.Up * size.y;
            var arch = ArchAt((float)row / (rows - 1));
            return new Vector3(size.x * arch.x, point.y - size.y * arch.y, point.z);
        }
    }

    /// <summary>A point of the underside, as fractions of length and depth. The margins at both ends have the full depth.</summary>
    private Vector2 ArchAt(float way)
    {
        var start = heightOffset.w / size.x;
        var top = heightOffset.x / size.y;
        var span = new Vector2(1 - start - heightOffset.y / size.x, 1 - top - heightOffset.z / size.y);
        var within = (way - start) / span.x;
        if (!(within >= 0 && within <= 1)) return new Vector2(way, 1);

        var point = heightProfile.PointAt(within);
        return new Vector2(start + point.x * span.x, top + point.y * span.y);
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
