using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A pipe that marbles roll through. Ring-shaped bands are spread along its outside.</summary>
public sealed class Tube : RebuiltPiece
{
    private const float StepsPerUnit = 2;

    /// <summary>With fewer segments than this, the pipe and its bands are shaded flat, because their edges are meant to be seen.</summary>
    private const int MinRoundSegments = 12;

    /// <summary>Has the inner surface of the pipe, which marbles roll on.</summary>
    [Stored] private SceneObject inner = null!;
    [Stored] private SceneObject outer = null!;

    /// <summary>The band from which all others are copied. It is never shown itself.</summary>
    [Stored] private SceneObject circle = null!;

    /// <summary>The parent of all visible bands.</summary>
    [Stored] private Transform circles = null!;

    [Stored] private BezierCurve curve = Profiles.Line(0);
    [Stored] private float radius = 1;
    [Stored] private float subdivide = 1;
    [Stored] private BezierCurve radiusFalloff = Profiles.Line(1);
    [Stored] private int segments = 4;
    [Stored] private Vector2 uvs = Vector2.One;
    [Stored] private float angle = 45;
    [Stored] private BezierCurve? angleFalloff = Profiles.Line(1);
    [Stored] private int bands = 4;
    [Stored] private int bandSegments = 4;
    [Stored] private float bandRadius = 0.25f;

    /// <summary>The meshes of the bands, by the radius of the pipe.</summary>
    private readonly Dictionary<float, Mesh> cachedCircleMeshes = [];
    private CurveAnchor[] anchors = [];

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    public BezierCurve Curve { get => curve; set => Change(ref curve, value); }

    [BuilderField] public float Radius { get => radius; set => Change(ref radius, value); }

    [BuilderField(Min = 0.25f, Max = 4, Format = "{0:F2}", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    public float Subdivide { get => subdivide; set => Change(ref subdivide, value); }

    /// <summary>Scales the radius along the pipe: the height (y) of this curve is the factor.</summary>
    [BuilderField(Modifier = AttributeModifier.Curve2D | AttributeModifier.Advanced)]
    public BezierCurve RadiusFalloff { get => radiusFalloff; set => Change(ref radiusFalloff, value); }

    /// <summary>The number of sides that the pipe has.</summary>
    [BuilderField] public int Segments { get => segments; set => Change(ref segments, value); }

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    public Vector2 Uvs { get => uvs; set => Change(ref uvs, value); }

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    public float Angle { get => angle; set => Change(ref angle, value); }

    /// <summary>Scales <see cref="Angle"/> along the pipe: the height (y) of this curve is the factor.</summary>
    [BuilderField(Modifier = AttributeModifier.Curve2D | AttributeModifier.Advanced)]
    public BezierCurve? AngleFalloff { get => angleFalloff; set => Change(ref angleFalloff, value); }

    [BuilderField] public int Bands { get => bands; set => ChangeBands(ref bands, value); }

    [BuilderField] public int BandSegments { get => bandSegments; set => ChangeBands(ref bandSegments, value); }

    [BuilderField] public float BandRadius { get => bandRadius; set => ChangeBands(ref bandRadius, value); }

    /// <summary>Called by the template of the tube, which makes these child objects.</summary>
    /// <param name="band">The hidden band from which all others are copied.</param>
    /// <param name="bandParent">Gets the copies as its children.</param>
    public void SetParts(SceneObject innerSurface, SceneObject outerSurface, SceneObject band, Transform bandParent)
    {
        inner = innerSurface;
        outer = outerSurface;
        circle = band;
        circles = bandParent;
    }

    public override void OnLoaded()
    {
        if (!Loaded && GetComponent<RendererFragment>() is { } renderer) renderer.Materials.OnValueChanged += _ => RestyleBands();
        base.OnLoaded();
    }

    /// <summary>
    /// Called after new materials were assigned to the block. Of the bands, only the hidden one has got them, so this copies them to the
    /// visible ones.
    /// </summary>
    private void RestyleBands()
    {
        var materials = circle.GetComponent<MeshRenderer>()!.SharedMaterials;
        foreach (var band in circles.GetComponentsInChildren<MeshRenderer>(includeInactive: true)) band.SharedMaterials = [.. materials];
    }

    private void ChangeBands<T>(ref T field, T value)
    {
        field = value;
        if (Loaded) RebuildBands();
    }

    /// <summary>Builds the outer surface of the pipe, the same surface inside out for its inner side, and the bands.</summary>
    public override void Build()
    {
        var steps = Steps.Limit(new Vector2(MathF.Floor(Curve.length * StepsPerUnit * Subdivide), Segments));

        // Each cell of the grid has two triangles in the outer surface, and two in the inner one.
        if (!LevelBudget.Current.TryChangeReservation(this, BudgetKind.Triangles, 4 * steps.x * steps.y)) return;
        (var pipe, anchors) = new CurveMeshBuilder
        {
            Curve = Curve,
            ProfileCurve = BezierCurve.CreateCircleXy(Radius),
            ProfileFalloffCurve = RadiusFalloff,
            WrapHeight = true,
            SmoothHeight = Segments >= MinRoundSegments,
            UvScale = Uvs,
            CurveRotateAngle = Angle,
            CurveRotateAngleFalloff = AngleFalloff,
            Segments = steps,
        }.BuildWithAnchors();

        SetMesh(outer, pipe);
        SetMesh(inner, InsideOut(pipe));
        RebuildBands();
    }

    private static void SetMesh(SceneObject surface, Mesh mesh)
    {
        surface.GetComponent<MeshFilter>()!.Mesh = mesh;
        if (surface.GetComponent<MeshCollider>() is { } collider) collider.Mesh = mesh;
    }

    private static Mesh InsideOut(Mesh pipe) => new()
    {
        Vertices = pipe.Vertices,
        Uv = pipe.Uv,
        Normals = Utils.FlipNormals(pipe.Normals),
        Triangles = Utils.FlipIndices(pipe.Triangles),
        Bounds = pipe.Bounds,
    };

    /// <summary>Replaces all bands with new ones, evenly spread along the pipe.</summary>
    private void RebuildBands()
    {
        cachedCircleMeshes.Clear();
        circles.DestroyChildren();
        if (anchors.Length == 0) return;

        var directions = Array.ConvertAll(anchors, anchor => anchor.Direction);
        var count = Steps.LimitBands(Bands);
        var steps = Steps.Limit(new Vector2(Segments, BandSegments));
        var triangles = (long)(2.0 * count * steps.x * steps.y);
        if (!new BlockWeight(count, triangles).TryReserveFor(circles, SceneObject.Name)) return;
        for (var i = 0; i < count; i++)
        {
            var progress = count > 1 ? (float)i / (count - 1) : 0;
            AddBand(progress, directions);
        }
    }

    /// <summary>Adds one band around the pipe.</summary>
    /// <param name="progress">From 0 to 1 along the pipe.</param>
    /// <param name="directions">The pipe's direction at each of its steps.</param>
    private void AddBand(float progress, Vector3[] directions)
    {
        var radiusFactor = RadiusFalloff.pointCount > 0 ? RadiusFalloff.GetPointAt(progress, normalize: false).y : 1;
        var pipeRadius = Radius * radiusFactor;
        if (!cachedCircleMeshes.TryGetValue(pipeRadius, out var mesh))
        {
            mesh = GetCircleMesh(pipeRadius);
            cachedCircleMeshes[pipeRadius] = mesh;
        }

        var band = Copies.Make(circle, circles);
        band.GetComponent<MeshFilter>()!.SharedMesh = mesh;
        band.GetComponent<MeshRenderer>()!.Enabled = true;

        // With an odd number of sides, the band would have a side where the pipe has a corner. So it is rotated by half a side.
        var halfSide = Segments % 2 != 0 ? 360f / Segments * 0.5f : 0;
        var angleFactor = AngleFalloff is { pointCount: > 0 } falloff ? falloff.GetPointAt(progress, normalize: false).y : 1;

        // The band's mesh lies flat. First it is rolled about its axis like the pipe, then stood upright, then turned along the pipe.
        var roll = Quaternion.Euler(0, halfSide - Angle * angleFactor, 0);
        var upright = Quaternion.Euler(90, 0, 0);
        var alongPipe = Quaternion.LookRotation(directions.Lerp(progress));
        band.Transform.LocalPosition = Curve.GetPointAt(progress, normalize: false);
        band.Transform.LocalRotation = alongPipe * upright * roll;
    }

    private Mesh GetCircleMesh(float pipeRadius) => new CurveMeshBuilder
    {
        Curve = BezierCurve.CreateCircleXz(pipeRadius + BandRadius * 0.5f),
        ProfileCurve = BezierCurve.CreateCircleXy(BandRadius),
        WrapWidth = true,
        WrapHeight = true,
        SmoothWidth = Segments >= MinRoundSegments,
        SmoothHeight = BandSegments >= MinRoundSegments,

        // With four sides, the band then lies flat on the pipe instead of on an edge.
        CurveRotateAngle = 45,
        Segments = new Vector2(Segments, BandSegments),
    }.Build();
}
