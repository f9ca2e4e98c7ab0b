using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A flat beam along a curve: the floor of a bend, or its rim.</summary>
public sealed class ProceduralBoxCurve : EditablePiece
{
    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [field: Stored]
    public BezierCurve Curve { get; set => Change(ref field, value); } = new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(0, 0, -2.2091391f)),
        new BezierPoint(new Vector3(4, 0, -4), new Vector3(-2.2091391f, 0, 0), new Vector3(2.2091391f, 0, 0)),
        new BezierPoint(new Vector3(8, 0, -8), new Vector3(0, 0, 2.2091391f)),
    ]);

    /// <summary>Width and thickness.</summary>
    [BuilderField][field: Stored] public Vector2 Size { get; set => Change(ref field, value); } = new(2, 0.25f);

    /// <summary>Where the beam's upper edge beside the curve lies: sideways and up.</summary>
    [BuilderField][field: Stored] public Vector2 Offset { get; set => Change(ref field, value); } = new(-1, 0);

    [BuilderField][field: Stored] public Vector2 Segments { get; set => Change(ref field, value); } = new(8, 1);

    /// <summary>The part of the curve that the beam follows.</summary>
    [BuilderField][field: Stored] public DualRange CurveRange { get; set => Change(ref field, value); } = new(0, 1, 0, 1);

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float Rotate { get; set => Change(ref field, value); }

    [BuilderField][field: Stored] public Vector2 UvScale { get; set => Change(ref field, value); } = new(0.5f, 0.5f);

    [BuilderField][field: Stored] public bool ExtendDown { get; set => Change(ref field, value); }

    [BuilderField]
    [field: Stored]
    public Options RenderSides { get; set => Change(ref field, value); } =
        Choices.Sides("Top", "Bottom", "Left", "Right");

    protected override IEnumerable<object> GetMeshParams() =>
        ["boxcurve", Curve, Size, Offset, Segments, CurveRange, Rotate, UvScale, ExtendDown, RenderSides];

    protected override Mesh generateMesh() => new CurveMeshBuilder
    {
        Curve = Curve,
        Segments = Segments,
        TopUvScale = Pattern(1, Size.x),
        BottomUvScale = Pattern(1, Size.x),
        LeftUvScale = Pattern(1, Size.y),
        RightUvScale = Pattern(1, Size.y),
        FrontUvScale = Pattern(Size.x, Size.y),
        BackUvScale = Pattern(Size.x, Size.y),
        CurveRotateAngle = Rotate,
        ExtendDown = ExtendDown,
        Thickness = Size.y,
        ProfileCurve = new BezierCurve(
            [new BezierPoint(new Vector3(Size.x + Offset.x, Offset.y, 0)), new BezierPoint(new Vector3(Offset.x, Offset.y, 0))]),
        CurveOffset = new Vector2(CurveRange.Lower, CurveRange.Upper),
        RenderTop = RenderSides.HasOption("Top"),
        RenderBottom = RenderSides.HasOption("Bottom"),
        RenderLeft = RenderSides.HasOption("Left"),
        RenderRight = RenderSides.HasOption("Right"),
        RenderFront = RenderSides.HasOption("Front"),
        RenderBack = RenderSides.HasOption("Back"),
        WrapWidth = Curve.close,
        UseUvsOnSides = true,
    }.Build();

    private Vector2 Pattern(float along, float across) => new Vector2(UvScale.x * along, UvScale.y * across) * 4;

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
