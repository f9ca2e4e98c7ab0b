using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A round rail along a curve in space.</summary>
public sealed class ProceduralRail2 : EditablePiece
{
    private const float StepsPerUnit = 8;

    /// <summary>Rings with fewer sides are meant to show them.</summary>
    private const int RoundFrom = 12;

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [field: Stored]
    public BezierCurve Curve { get; set => Change(ref field, value); } =
        BezierCurve.CreateSecondQuadrantXz(0.5f).Offset(Vector3.Up * 0.5f);

    /// <summary>The part of the curve that the rail follows.</summary>
    [BuilderField(Min = 0, Max = 1, Modifier = AttributeModifier.Advanced)]
    [field: Stored] public FloatRange CurveRange { get; set => Change(ref field, value); } = new(0, 1);

    [BuilderField][field: Stored] public float Radius { get; set => Change(ref field, value); } = 0.25f;

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    [field: Stored] public float AngleOffset { get; set => Change(ref field, value); }

    /// <summary>How far beside and above the curve the rail runs.</summary>
    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public Vector2 CurveOffset { get; set => Change(ref field, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public bool AutoSegments { get; set => Change(ref field, value); } = true;

    /// <summary>Steps round the rail; those along it follow from its length.</summary>
    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public int Segments { get; set => Change(ref field, value); } = 12;

    [BuilderField(Min = 0.25f, Max = 4, Format = "{0:F2}", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    [field: Stored] public float Subdivide { get; set => Change(ref field, value); } = 1;

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public bool AutoSmooth { get; set => Change(ref field, value); } = true;

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public bool SmoothWidth { get; set => Change(ref field, value); } = true;

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public bool SmoothHeight { get; set => Change(ref field, value); } = true;

    protected override IEnumerable<object> GetMeshParams() =>
    [
        "rail2", Curve, CurveRange, Radius, AngleOffset, CurveOffset, AutoSegments, Segments, Subdivide, AutoSmooth, SmoothWidth,
            SmoothHeight,
    ];

    protected override Mesh generateMesh()
    {
        var isRound = AutoSmooth ? Segments >= RoundFrom : SmoothHeight;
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
            CurveSideOffset = CurveOffset,
            CurveOffset = new Vector2(CurveRange.LowerBound, CurveRange.UpperBound),
            CurveRotateAngle = AngleOffset,
        }.Build();
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
