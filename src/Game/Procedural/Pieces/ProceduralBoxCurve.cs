/*
 * Sweeps a flat, straight profile along a Bézier curve and leaves the geometry to
 * CurveMeshBuilder. The stored fields hold the settings, and the properties replace them through
 * Change. generateMesh reads the properties and works out the profile and texture scales from
 * Size, Offset and UvScale each time, and setMesh passes the result on.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A flat beam along a curve: the floor of a bend, or its rim.</summary>
public sealed class ProceduralBoxCurve : EditablePiece
{
    /// <summary>The uv scale at which <see cref="CurveMeshBuilder"/> draws the whole pattern on each step.</summary>
    private const float PatternPerStep = 1 / CurveMeshBuilder.UvStep;

    /// <summary>
    /// Two quarter circles of radius 4 that form an S, turning from -z to +x and back to -z.
    /// Handles are relative to their points, and 0.5523 times the radius is the length that brings
    /// a Bézier curve close to a quarter circle.
    /// </summary>
    [Stored]
    private BezierCurve curve = new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(0, 0, -2.2091391f)),
        new BezierPoint(new Vector3(4, 0, -4), new Vector3(-2.2091391f, 0, 0), new Vector3(2.2091391f, 0, 0)),
        new BezierPoint(new Vector3(8, 0, -8), new Vector3(0, 0, 2.2091391f)),
    ]);

    [Stored] private Vector2 size = new(2, 0.25f);
    /// <summary>
    /// Does not follow the width: if only the width grows to 4, the beam reaches from x = -1 to x =
    /// 3 and is off centre.
    /// </summary>
    [Stored] private Vector2 offset = new(-1, 0);
    [Stored] private Vector2 segments = new(8, 1);
    [Stored] private DualRange curveRange = new(0, 1, 0, 1);
    [Stored] private float rotate;
    [Stored] private Vector2 uvScale = new(0.5f, 0.5f);
    [Stored] private bool extendDown;
    [Stored] private Options renderSides = Choices.Sides("Top", "Bottom", "Left", "Right");

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    public BezierCurve Curve { get => curve; set => Change(ref curve, value); }

    /// <summary>Width and thickness.</summary>
    [BuilderField] public Vector2 Size { get => size; set => Change(ref size, value); }

    /// <summary>Moves the beam sideways (x) and up (y). It is centred on the curve if x is minus half its width.</summary>
    [BuilderField] public Vector2 Offset { get => offset; set => Change(ref offset, value); }

    [BuilderField] public Vector2 Segments { get => segments; set => Change(ref segments, value); }

    /// <summary>The part of the curve that the beam follows.</summary>
    [BuilderField] public DualRange CurveRange { get => curveRange; set => Change(ref curveRange, value); }

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    public float Rotate { get => rotate; set => Change(ref rotate, value); }

    [BuilderField] public Vector2 UvScale { get => uvScale; set => Change(ref uvScale, value); }

    [BuilderField] public bool ExtendDown { get => extendDown; set => Change(ref extendDown, value); }

    [BuilderField] public Options RenderSides { get => renderSides; set => Change(ref renderSides, value); }

    /// <summary>
    /// Names the kind of piece, then each setting that generateMesh reads. A new setting that
    /// shapes the mesh has to be added here too.
    /// </summary>
    protected override IEnumerable<object> GetMeshParams() =>
        ["boxcurve", Curve, Size, Offset, Segments, CurveRange, Rotate, UvScale, ExtendDown, RenderSides];

    /// <summary>
    /// The profile is only a line, by default from x = 1 to x = -1 at height 0, and the thickness
    /// is given separately. A closed curve also wraps the mesh along its width setting.
    /// </summary>
    protected override Mesh generateMesh() => new CurveMeshBuilder
    {
        Curve = Curve,
        Segments = Segments,
        TopUvScale = UvScaleFor(1, Size.x),
        BottomUvScale = UvScaleFor(1, Size.x),
        LeftUvScale = UvScaleFor(1, Size.y),
        RightUvScale = UvScaleFor(1, Size.y),
        FrontUvScale = UvScaleFor(Size.x, Size.y),
        BackUvScale = UvScaleFor(Size.x, Size.y),
        CurveRotateAngle = Rotate,
        ExtendDown = ExtendDown,
        Thickness = Size.y,
        ProfileCurve = new BezierCurve(
            [new BezierPoint(new Vector3(Size.x + Offset.x, Offset.y, 0)), new BezierPoint(new Vector3(Offset.x, Offset.y, 0))]),
        CurveOffset = new Vector2(CurveRange.Lower, CurveRange.Upper),
        WrapWidth = Curve.close,
        UseUvsOnSides = true,
    }.WithSides(RenderSides).Build();

    /// <summary>
    /// Multiplying by PatternPerStep cancels the builder's own uv step. With the defaults, the top
    /// gets (0.5, 1) patterns per step and the left and right sides get (0.5, 0.125), so the
    /// density across a face stays the same whatever its width.
    /// </summary>
    private Vector2 UvScaleFor(float length, float width) => new Vector2(UvScale.x * length, UvScale.y * width) * PatternPerStep;

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
