using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A gutter along a curve that narrows and widens on its way.</summary>
public sealed class ProceduralFreeSlide : ProceduralBase
{
    public BezierCurve curve = new(
    [
        new BezierPoint(new Vector3(0, 6, 0), default, new Vector3(3.3137088f, 0, 0)),
        new BezierPoint(new Vector3(6, 0, 0), new Vector3(-3.3137088f, 0, 0)),
    ]);

    private const int LeftWall = 1, RightWall = 2, StartCap = 3, EndCap = 4;

    /// <summary>Width and height of the profile.</summary>
    public Vector2 curveInnerSize = new(2, 1);

    /// <summary>The part of the curve that the slide follows.</summary>
    public Vector2 curveOffset = new(0, 1);

    public Vector2 segments = new(8, 12);
    public Vector2 uvScale = new(2, 0.5f);
    public Vector2 curveSideOffset;
    public float thickness = 1;
    public bool extendDown;

    /// <summary>1 and 2 are the walls along the two sides, 3 and 4 the caps at the start and the end.</summary>
    public HashSet<int> walls = [LeftWall, RightWall, StartCap, EndCap];

    public bool smoothWidth = true;
    public bool smoothHeight = true;
    public bool wrapWidth;
    public bool wrapHeight;
    public BezierCurve profileCurve = Profiles.Hollow(-0.5f);

    /// <summary>Scales the profile along the slide: the height (y) of this curve is the factor.</summary>
    public BezierCurve profileFalloffCurve = Profiles.Bump(-0.5f);

    public Options profileFalloffCurveAxis = Choices.Axes("X", "Y", "Z");

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "freeSlide", curve, curveInnerSize, curveOffset, segments, uvScale, curveSideOffset, thickness, extendDown, walls, smoothWidth,
        smoothHeight, wrapWidth, wrapHeight, profileCurve, profileFalloffCurve, profileFalloffCurveAxis,
    ];

    protected override Mesh generateMesh() => new CurveMeshBuilder
    {
        Curve = curve,
        Segments = segments,
        TopUvScale = uvScale,
        CurveSideOffset = curveSideOffset,
        ExtendDown = extendDown,
        KeepUpright = true,
        Thickness = thickness,
        ProfileCurve = new BezierCurve(profileCurve.Points),

        // Authors draw the profile as seen from behind, so its x is reversed.
        ProfileScale = new Vector2(-curveInnerSize.x, curveInnerSize.y),
        ProfileFalloffCurve = profileFalloffCurve,
        FalloffX = profileFalloffCurveAxis.HasOption("X"),
        FalloffY = profileFalloffCurveAxis.HasOption("Y"),
        FalloffZ = profileFalloffCurveAxis.HasOption("Z"),
        CurveOffset = curveOffset,
        RenderLeft = walls.Contains(LeftWall),
        RenderRight = walls.Contains(RightWall),
        RenderBack = walls.Contains(StartCap),
        RenderFront = walls.Contains(EndCap),
        SmoothWidth = smoothWidth,
        SmoothHeight = smoothHeight,
        WrapWidth = wrapWidth,
        WrapHeight = wrapHeight,
    }.Build();

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
