/*
 * Sweeps an editable profile along an editable Bézier curve, with CurveMeshBuilder doing the
 * geometry. The stored fields hold the settings and the properties replace them through Change.
 * generateMesh copies the properties into a builder almost unchanged, turning the named choices
 * into switches, and setMesh passes the finished mesh on. The names in the choices therefore have
 * to match the strings that generateMesh looks up.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A gutter along a curve, for which authors can set most of what <see cref="CurveMeshBuilder"/> offers.</summary>
public sealed class ProceduralEasySlide : EditablePiece
{
    /// <summary>
    /// Drops by 6 over a distance of 6. Both handles lie along z, so the slide is level where it
    /// starts and where it ends.
    /// </summary>
    [Stored]
    private BezierCurve curve = new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(0, 0, -3.3137088f)),
        new BezierPoint(new Vector3(0, -6, -6), new Vector3(0, 0, 3.3137088f)),
    ]);

    [Stored] private Vector2 curveOffset = new(0, 1);
    [Stored] private float curveRotateAngle;
    [Stored] private Vector2 segments = new(8, 12);
    [Stored] private Vector2 uvScale = new(2, 0.5f);
    [Stored] private Vector2 curveSideOffset;
    [Stored] private float thickness = 1;
    [Stored] private bool extendDown;

    /// <summary>
    /// A U that is 2 wide and 1 deep, with its lowest point on the curve itself. It runs from
    /// positive to negative x, the same direction as the profile of ProceduralBoxCurve.
    /// </summary>
    [Stored]
    private BezierCurve profileCurve = new(
    [
        new BezierPoint(new Vector3(1, 1, 0), default, new Vector3(0, -0.28f, 0)),
        new BezierPoint(Vector3.Zero, new Vector3(0.56f, 0, 0), new Vector3(-0.56f, 0, 0)),
        new BezierPoint(new Vector3(-1, 1, 0), new Vector3(0, -0.28f, 0)),
    ]);

    [Stored] private Options renderSides = Choices.Sides("Top", "Front", "Back");
    /// <summary>
    /// The first list holds the possible choices, and the names after it are those chosen at the
    /// start. generateMesh looks these up by the same strings, so renaming one here alone would
    /// switch its effect off.
    /// </summary>
    [Stored]
    private Options wrapping =
        Choices.Create(["Smooth Width", "Smooth Height", "Wrap Width", "Wrap Height"], "Smooth Width", "Smooth Height");
    [Stored] private bool enableFalloff;
    /// <summary>
    /// Keeps its value while enableFalloff is off, so switching the falloff on again brings back
    /// the same shape.
    /// </summary>
    [Stored] private BezierCurve profileFalloffCurve = Profiles.Bump();
    /// <summary>
    /// Without X, the falloff leaves the width of the profile alone and by default changes only the
    /// other two axes.
    /// </summary>
    [Stored] private Options profileFalloffCurveAxis = Choices.Axes("Y", "Z");

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    public BezierCurve Curve { get => curve; set => Change(ref curve, value); }

    /// <summary>Start (x) and end (y) of the part of the curve that the slide follows, from 0 to 1.</summary>
    [BuilderField] public Vector2 CurveOffset { get => curveOffset; set => Change(ref curveOffset, value); }

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    public float CurveRotateAngle { get => curveRotateAngle; set => Change(ref curveRotateAngle, value); }

    [BuilderField] public Vector2 Segments { get => segments; set => Change(ref segments, value); }

    [BuilderField] public Vector2 UvScale { get => uvScale; set => Change(ref uvScale, value); }

    [BuilderField] public Vector2 CurveSideOffset { get => curveSideOffset; set => Change(ref curveSideOffset, value); }

    [BuilderField] public float Thickness { get => thickness; set => Change(ref thickness, value); }

    [BuilderField] public bool ExtendDown { get => extendDown; set => Change(ref extendDown, value); }

    [BuilderField] public BezierCurve ProfileCurve { get => profileCurve; set => Change(ref profileCurve, value); }

    [BuilderField] public Options RenderSides { get => renderSides; set => Change(ref renderSides, value); }

    [BuilderField] public Options Wrapping { get => wrapping; set => Change(ref wrapping, value); }

    [BuilderField] public bool EnableFalloff { get => enableFalloff; set => Change(ref enableFalloff, value); }

    /// <summary>Scales the profile along the slide: the height (y) of this curve is the factor.</summary>
    [BuilderField] public BezierCurve ProfileFalloffCurve { get => profileFalloffCurve; set => Change(ref profileFalloffCurve, value); }

    [BuilderField]
    public Options ProfileFalloffCurveAxis { get => profileFalloffCurveAxis; set => Change(ref profileFalloffCurveAxis, value); }

    /// <summary>
    /// Names the kind of piece, then each setting that generateMesh reads, so a new one belongs in
    /// both places. The falloff curve is listed even while EnableFalloff is off and the builder
    /// gets null instead.
    /// </summary>
    protected override IEnumerable<object> GetMeshParams() =>
    [
        "easySlide", Curve, CurveOffset, CurveRotateAngle, Segments, UvScale, CurveSideOffset, Thickness, ExtendDown, RenderSides,
        Wrapping, ProfileCurve, EnableFalloff, ProfileFalloffCurve, ProfileFalloffCurveAxis,
    ];

    /// <summary>
    /// A null falloff curve is how the builder is told not to scale the profile; the three axis
    /// switches are set regardless. The sides are chosen last, through WithSides, which has to come
    /// before Build because Build returns the mesh and ends the setup.
    /// </summary>
    protected override Mesh generateMesh() => new CurveMeshBuilder
    {
        Curve = Curve,
        Segments = Segments,
        UvScale = UvScale,
        CurveSideOffset = CurveSideOffset,
        CurveRotateAngle = CurveRotateAngle,
        ExtendDown = ExtendDown,
        Thickness = Thickness,
        ProfileCurve = ProfileCurve,
        ProfileFalloffCurve = EnableFalloff ? ProfileFalloffCurve : null,
        FalloffX = ProfileFalloffCurveAxis.HasOption("X"),
        FalloffY = ProfileFalloffCurveAxis.HasOption("Y"),
        FalloffZ = ProfileFalloffCurveAxis.HasOption("Z"),
        CurveOffset = CurveOffset,
        SmoothWidth = Wrapping.HasOption("Smooth Width"),
        SmoothHeight = Wrapping.HasOption("Smooth Height"),
        WrapWidth = Wrapping.HasOption("Wrap Width"),
        WrapHeight = Wrapping.HasOption("Wrap Height"),
    }.WithSides(RenderSides).Build();

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
