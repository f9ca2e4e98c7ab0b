using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A gutter along a curve, with every setting of the sweep in the author's hands.</summary>
public sealed class ProceduralEasySlide : EditablePiece
{
    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [field: Stored]
    public BezierCurve Curve { get; set => Change(ref field, value); } = new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(0, 0, -3.3137088f)),
        new BezierPoint(new Vector3(0, -6, -6), new Vector3(0, 0, 3.3137088f)),
    ]);

    /// <summary>The part of the curve that the slide follows.</summary>
    [BuilderField][field: Stored] public Vector2 CurveOffset { get; set => Change(ref field, value); } = new(0, 1);

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float CurveRotateAngle { get; set => Change(ref field, value); }

    [BuilderField][field: Stored] public Vector2 Segments { get; set => Change(ref field, value); } = new(8, 12);

    [BuilderField][field: Stored] public Vector2 UvScale { get; set => Change(ref field, value); } = new(2, 0.5f);

    [BuilderField][field: Stored] public Vector2 CurveSideOffset { get; set => Change(ref field, value); }

    [BuilderField][field: Stored] public float Thickness { get; set => Change(ref field, value); } = 1;

    [BuilderField][field: Stored] public bool ExtendDown { get; set => Change(ref field, value); }

    [BuilderField]
    [field: Stored]
    public BezierCurve ProfileCurve { get; set => Change(ref field, value); } = new(
    [
        new BezierPoint(new Vector3(1, 1, 0), default, new Vector3(0, -0.28f, 0)),
        new BezierPoint(Vector3.Zero, new Vector3(0.56f, 0, 0), new Vector3(-0.56f, 0, 0)),
        new BezierPoint(new Vector3(-1, 1, 0), new Vector3(0, -0.28f, 0)),
    ]);

    [BuilderField]
    [field: Stored]
    public Options RenderSides { get; set => Change(ref field, value); } =
        Choices.Sides("Top", "Front", "Back");

    [BuilderField]
    [field: Stored]
    public Options Wrapping { get; set => Change(ref field, value); } =
        Choices.Of(["Smooth Width", "Smooth Height", "Wrap Width", "Wrap Height"], "Smooth Width", "Smooth Height");

    [BuilderField][field: Stored] public bool EnableFalloff { get; set => Change(ref field, value); }

    /// <summary>How much of the profile is left, as a height along the curve.</summary>
    [BuilderField][field: Stored] public BezierCurve ProfileFalloffCurve { get; set => Change(ref field, value); } = Profiles.Bump();

    [BuilderField][field: Stored] public Options ProfileFalloffCurveAxis { get; set => Change(ref field, value); } = Choices.Axes("Y", "Z");

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "easySlide", Curve, CurveOffset, CurveRotateAngle, Segments, UvScale, CurveSideOffset, Thickness, ExtendDown, RenderSides,
        Wrapping, ProfileCurve, EnableFalloff, ProfileFalloffCurve, ProfileFalloffCurveAxis,
    ];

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
        RenderTop = RenderSides.HasOption("Top"),
        RenderBottom = RenderSides.HasOption("Bottom"),
        RenderLeft = RenderSides.HasOption("Left"),
        RenderRight = RenderSides.HasOption("Right"),
        RenderFront = RenderSides.HasOption("Front"),
        RenderBack = RenderSides.HasOption("Back"),
        SmoothWidth = Wrapping.HasOption("Smooth Width"),
        SmoothHeight = Wrapping.HasOption("Smooth Height"),
        WrapWidth = Wrapping.HasOption("Wrap Width"),
        WrapHeight = Wrapping.HasOption("Wrap Height"),
    }.Build();

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
