using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A straight ramp on a body whose underside may be an arch.</summary>
public sealed class ProceduralSlideStraight : ProceduralBase
{
    /// <summary>x is the length, y the depth of the body, and z the width.</summary>
    public Vector3 size = new(2, 5, 2);

    /// <summary>Scales the heights of <see cref="slopeProfile"/>, which defines how far the slide has dropped at each point.</summary>
    public float slope = 1;

    public Vector2 uvScale = new(2, 2);
    public BezierCurve slopeProfile = Profiles.Line(1);
    public Vector2 segments = new(2, 2);

    /// <summary>The margins around the arch in the body's underside: top, end, bottom, start.</summary>
    public Vector4 heightOffset;

    public BezierCurve heightProfile = Profiles.Hollow();

    /// <summary>Makes the underside run parallel to the surface, instead of as an arch.</summary>
    public bool simpleHeight;

    protected override IEnumerable<object> GetMeshParams() =>
        ["slide", size, slope, uvScale, slopeProfile, segments, heightOffset, simpleHeight, heightProfile];

    /// <summary>A straight slide with its walls and underside.</summary>
    protected override Mesh generateMesh()
    {
        var steps = Steps.Limit(segments);
        var (rows, columns) = ((int)steps.x + 1, (int)steps.y + 1);
        var slide = new SlideMesh(rows, columns, resolve);
        return MeshParts.AsSubMeshes(slide.MakeSurface(uvScale), niceBottom());

        // Builds everything below the surface: the walls on both sides, and the underside.
        Mesh niceBottom() => MeshParts.Merge(
            slide.MakeWall(slide.LastEdge, BelowLastEdge, columns - 1),
            slide.MakeStrip(BelowLastEdge, BelowFirstEdge),
            slide.MakeWall(BelowFirstEdge, slide.FirstEdge, 0));

        Vector3 BelowFirstEdge(int row) => blem(slide.FirstEdge(row), row);

        Vector3 BelowLastEdge(int row) => blem(slide.LastEdge(row), row);

        // Returns a point of the surface. If the number of steps isn't whole, the slide ends a little before its full length.
        Vector3 resolve(float row, int column)
        {
            var point = slopeProfile.PointAt(row / (rows - 1));
            return new Vector3(point.x * (rows - 1) * size.x / steps.x, -point.y * slope, -column * size.z / steps.y);
        }

        // Returns the point of the underside below a point of the surface.
        Vector3 blem(Vector3 point, int row)
        {
            if (simpleHeight) return point - Vector3.Up * size.y;
            var arch = ArchAt((float)row / (rows - 1));
            return new Vector3(size.x * arch.x, point.y - size.y * arch.y, point.z);
        }
    }

    /// <summary>Returns a point of the underside, as fractions of length and depth. In both end margins, the depth is 1.</summary>
    /// <param name="progress">From 0 to 1 along the slide.</param>
    private Vector2 ArchAt(float progress)
    {
        // The margins as fractions of the length and depth.
        var start = heightOffset.w / size.x;
        var end = heightOffset.y / size.x;
        var top = heightOffset.x / size.y;
        var bottom = heightOffset.z / size.y;
        var archSize = new Vector2(1 - start - end, 1 - top - bottom);
        var archProgress = (progress - start) / archSize.x;

        // Also false if the margins leave no room for an arch, which makes the number infinite or NaN.
        var isBelowArch = archProgress >= 0 && archProgress <= 1;
        if (!isBelowArch) return new Vector2(progress, 1);

        var point = heightProfile.PointAt(archProgress);
        return new Vector2(start + point.x * archSize.x, top + point.y * archSize.y);
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
