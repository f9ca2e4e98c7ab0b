using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A round rail along a curve in space.</summary>
public sealed class ProceduralRail2 : EditablePiece
{
    private const float StepsPerUnit = 8;

    /// <summary>With fewer sides than this, the rail is shaded flat, because its edges are meant to be seen.</summary>
    private const int MinRoundSegments = 12;

    [Stored] private BezierCurve curve = BezierCurve.CreateSecondQuadrantXz(0.5f).Offset(Vector3.Up * 0.5f);
    [Stored] private FloatRange curveRange = new(0, 1);
    [Stored] private float radius = 0.25f;
    [Stored] private float angleOffset;
    [Stored] private Vector2 curveOffset;
    [Stored] private bool autoSegments = true;
    [Stored] private int segments = 12;
    [Stored] private float subdivide = 1;
    [Stored] private bool autoSmooth = true;
    [Stored] private bool smoothWidth = true;
    [Stored] private bool smoothHeight = true;

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    public BezierCurve Curve { get => curve; set => Change(ref curve, value); }

    /// <summary>The part of the curve that the rail follows.</summary>
    [BuilderField(Min = 0, Max = 1, Modifier = AttributeModifier.Advanced)]
    public FloatRange CurveRange { get => curveRange; set => Change(ref curveRange, value); }

    [BuilderField] public float Radius { get => radius; set => Change(ref radius, value); }

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    public float AngleOffset { get => angleOffset; set => Change(ref angleOffset, value); }

    /// <summary>How far beside and above the curve the rail runs.</summary>
    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public Vector2 CurveOffset { get => curveOffset; set => Change(ref curveOffset, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public bool AutoSegments { get => autoSegments; set => Change(ref autoSegments, value); }

    /// <summary>Steps round the rail; those along it follow from its length.</summary>
    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public int Segments { get => segments; set => Change(ref segments, value); }

    [BuilderField(Min = 0.25f, Max = 4, Format = "{0:F2}", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    public float Subdivide { get => subdivide; set => Change(ref subdivide, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public bool AutoSmooth { get => autoSmooth; set => Change(ref autoSmooth, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public bool SmoothWidth { get => smoothWidth; set => Change(ref smoothWidth, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public bool SmoothHeight { get => smoothHeight; set => Change(ref smoothHeight, value); }

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "rail2", Curve, CurveRange, Radius, AngleOffset, CurveOffset, AutoSegments, Segments, Subdivide, AutoSmooth, SmoothWidth,
        SmoothHeight,
    ];

    protected override Mesh generateMesh()
    {
        var isRound = AutoSmooth ? Segments >= MinRoundSegments : SmoothHeight;
        return new CurveMeshBuilder
        {
            Curve = Curve,
            Segments = new Vector2(MathF.Floor(Curve.length * StepsPerUnit * Subdivide), Segments),
            ProfileCurve = BezierCurve.CreateCircleXy(Radius),
            WrapWidth = Curve.close,
            WrapHeight = true,
            CloseEnds = !Curve.close,
            SmoothWidth = AutoSmooth || SmoothWidth,
            SmoothHeight = isRound,
            GenerateNormals = isRound,

            // In the builder, these two have other names: the distance from the curve is CurveSideOffset, and the range is CurveOffset.
            CurveSideOffset = CurveOffset,
            CurveOffset = new Vector2(CurveRange.LowerBound, CurveRange.UpperBound),
            CurveRotateAngle = AngleOffset,
        }.Build();
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
