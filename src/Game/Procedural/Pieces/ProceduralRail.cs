using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A round rail along a curve that is drawn on the ground. A second curve gives the rail's height.</summary>
public sealed class ProceduralRail : ProceduralBase
{
    /// <summary>Drawn in x and y, laid out in x and z.</summary>
    public BezierCurve curveXZ = new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(0, 0.2761424f, 0)),
        new BezierPoint(new Vector3(1, 1, 0), new Vector3(-0.2761424f, 0, 0)),
    ]);

    public Vector2 curveSize = Vector2.One;

    /// <summary>Start (x) and end (y) of the part of the curve that the rail follows, from 0 to 1.</summary>
    public Vector2 curveOffset = new(0, 1);

    public float innerRadius = 1;
    public float angleOffsetDeg;

    /// <summary>How far beside the curve the rail runs.</summary>
    public float curveSideOffset;

    public float slope = 1;

    /// <summary>Steps along the rail and round it.</summary>
    public Vector2 segments = new(12, 12);

    public bool smoothWidth = true;
    public bool smoothHeight = true;
    public bool wrapWidth;
    public bool wrapHeight = true;

    /// <summary>The height of the rail (y) at each position along the curve (x).</summary>
    public BezierCurve slopeProfile = Profiles.Line(0);

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "rail", curveXZ, curveSize, curveOffset, innerRadius, angleOffsetDeg, curveSideOffset, slope, segments, smoothWidth, smoothHeight,
        wrapWidth, wrapHeight, slopeProfile,
    ];

    /// <summary>Builds a pipe from rings of points along the curve. Its ends are closed, unless they are joined to each other.</summary>
    protected override Mesh generateMesh()
    {
        var steps = Steps.Limit(segments);
        var pointsPerRing = (int)steps.y + 1;
        var rings = GetRings(steps);
        var mesh = GenerateGrid(
            (x, y) => Corner(rings[x], y), rings.Length, pointsPerRing,
            smoothWidth, smoothHeight, wrapWidth, wrapHeight, clockWise: false, adjustNormals: true);

        // The grid's normals point away from the middle of the rail, which makes it look round. Recalculating them shows its edges.
        if (!smoothHeight) mesh.RecalculateNormals();
        var hasEnds = !wrapWidth;
        if (!hasEnds) return mesh;
        return MeshParts.Merge(mesh, CloseEnd(rings[0], -rings[0].Direction), CloseEnd(rings[^1], rings[^1].Direction));

        Mesh CloseEnd(Ring ring, Vector3 outwards) =>
            MeshParts.Lid([.. Enumerable.Range(0, pointsPerRing).Select(i => Corner(ring, i).Vertex)], outwards);

        VertexResult Corner(Ring ring, int index)
        {
            var rotation = Quaternion.AngleAxis(angleOffsetDeg + index * (360 / steps.y), -ring.Direction);
            var outwards = rotation * ring.Up;
            return new VertexResult(ring.Center + outwards * innerRadius, Vector2.Zero, outwards);
        }
    }

    /// <summary>Calculates the centre and the orientation of each ring of points around the rail.</summary>
    private Ring[] GetRings(Vector2 steps)
    {
        var path = new (float Position, float Height)[(int)steps.x + 1];
        for (var i = 0; i < path.Length; i++)
        {
            var point = slopeProfile.PointAt(i / steps.x);
            path[i] = (point.x, point.y * slope);
        }

        var rings = new Ring[path.Length];
        var direction = Vector3.Forward;
        var left = Vector3.Left;
        for (var i = 0; i < rings.Length; i++)
        {
            // Where the rail turns back on itself or is vertical, use the directions of the previous step.
            var ownDirection = DirectionAt(path, i);
            if (ownDirection != Vector3.Zero) direction = ownDirection;
            var ownLeft = Vector3.Cross(Vector3.Up, -direction).Normalized;
            if (ownLeft != Vector3.Zero) left = ownLeft;

            var up = Vector3.Cross(left, direction);
            var right = Vector3.Cross(up, direction);
            var center = getCurvePoint(path[i].Position, path[i].Height) + right * curveSideOffset;
            rings[i] = new Ring(center, direction, up);
        }

        return rings;
    }

    /// <summary>Returns the rail's direction at a step. It is horizontal at both ends, to match horizontal track.</summary>
    private Vector3 DirectionAt((float Position, float Height)[] path, int i)
    {
        const float measuredFraction = 0.001f;
        var (position, height) = path[i];
        if (i == 0) return (getCurvePoint(position + measuredFraction, height) - getCurvePoint(position, height)).Normalized;
        if (i == path.Length - 1)
            return (getCurvePoint(position, height) - getCurvePoint(position - measuredFraction, height)).Normalized;

        var (before, after) = (path[i - 1], path[i + 1]);
        return (getCurvePoint(after.Position, after.Height) - getCurvePoint(before.Position, before.Height)).Normalized;
    }

    /// <param name="position">From 0 to 1 along the part of the curve that the rail follows.</param>
    private Vector3 getCurvePoint(float position, float height)
    {
        var point = curveXZ.PointAt(curveOffset.x + (curveOffset.y - curveOffset.x) * Math.Clamp(position, 0, 1));
        return new Vector3(point.x * curveSize.x, height, point.y * curveSize.y);
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);

    private readonly record struct Ring(Vector3 Center, Vector3 Direction, Vector3 Up);
}
