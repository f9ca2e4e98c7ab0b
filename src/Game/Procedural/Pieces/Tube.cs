using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A pipe that marbles roll through, with rings round it.</summary>
public sealed class Tube : Component, IBlockLoaded
{
    private const float StepsPerUnit = 2;

    /// <summary>Rings with fewer sides are meant to show them.</summary>
    private const int RoundFrom = 12;

    /// <summary>Carries the surface that is seen and felt from within.</summary>
    [Stored] private SceneObject inner = null!;
    [Stored] private SceneObject outer = null!;

    /// <summary>What rings are copied from; never shown itself.</summary>
    [Stored] private SceneObject circle = null!;
    [Stored] private Transform circles = null!;

    private readonly Dictionary<float, Mesh> cachedCircleMeshes = [];
    private CurveAnchor[] anchors = [];
    private bool loaded;

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [field: Stored] public BezierCurve Curve { get; set => Change(ref field, value); } = Profiles.Line(0);

    [BuilderField][field: Stored] public float Radius { get; set => Change(ref field, value); } = 1;

    [BuilderField(Min = 0.25f, Max = 4, Format = "{0:F2}", Modifier = AttributeModifier.Slider | AttributeModifier.Advanced)]
    [field: Stored] public float Subdivide { get; set => Change(ref field, value); } = 1;

    /// <summary>How much of the radius is left, as a height along the pipe.</summary>
    [BuilderField(Modifier = AttributeModifier.Curve2D | AttributeModifier.Advanced)]
    [field: Stored] public BezierCurve RadiusFalloff { get; set => Change(ref field, value); } = Profiles.Line(1);

    /// <summary>Sides of the pipe.</summary>
    [BuilderField][field: Stored] public int Segments { get; set => Change(ref field, value); } = 4;

    [BuilderField(Modifier = AttributeModifier.Advanced)]
    [field: Stored] public Vector2 Uvs { get; set => Change(ref field, value); } = Vector2.One;

    [BuilderField(Min = 0, Max = 360, Format = "{0:F0} °", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float Angle { get; set => Change(ref field, value); } = 45;

    /// <summary>How much of the turn applies, as a height along the pipe.</summary>
    [BuilderField(Modifier = AttributeModifier.Curve2D | AttributeModifier.Advanced)]
    [field: Stored] public BezierCurve? AngleFalloff { get; set => Change(ref field, value); } = Profiles.Line(1);

    /// <summary>The number of rings.</summary>
    [BuilderField][field: Stored] public int Bands { get; set => ChangeBands(ref field, value); } = 4;

    [BuilderField][field: Stored] public int BandSegments { get; set => ChangeBands(ref field, value); } = 4;

    [BuilderField][field: Stored] public float BandRadius { get; set => ChangeBands(ref field, value); } = 0.25f;

    /// <summary>Tells which objects of the template take the surfaces and the rings.</summary>
    public void Use(SceneObject innerSurface, SceneObject outerSurface, SceneObject ring, Transform rings) =>
        (inner, outer, circle, circles) = (innerSurface, outerSurface, ring, rings);

    public void OnLoaded()
    {
        if (!loaded && GetComponent<RendererFragment>() is { } renderer) renderer.Materials.OnValueChanged += _ => RestyleBands();
        loaded = true;
        Build();
    }

    /// <summary>The block's materials only know the ring from which the others are copied.</summary>
    private void RestyleBands()
    {
        var materials = circle.GetComponent<MeshRenderer>()!.SharedMaterials;
        foreach (var band in circles.GetComponentsInChildren<MeshRenderer>(includeInactive: true)) band.SharedMaterials = [.. materials];
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        if (loaded) Build();
    }

    private void ChangeBands<T>(ref T field, T value)
    {
        field = value;
        if (loaded) PlaceBands();
    }

    public void Build()
    {
        var steps = Steps.Of(new Vector2(MathF.Floor(Curve.length * StepsPerUnit * Subdivide), Segments));
        if (!LevelBudget.Current.TryDraw(this, BudgetKind.Triangles, 4 * steps.x * steps.y)) return;
        (var pipe, anchors) = new CurveMeshBuilder
        {
            Curve = Curve,
            ProfileCurve = BezierCurve.CreateCircleXy(Radius),
            ProfileFalloffCurve = RadiusFalloff,
            WrapHeight = true,
            SmoothHeight = Segments >= RoundFrom,
            UvScale = Uvs,
            CurveRotateAngle = Angle,
            CurveRotateAngleFalloff = AngleFalloff,
            Segments = steps,
        }.BuildWithAnchors();

        Show(outer, pipe);
        Show(inner, TurnedInsideOut(pipe));
        PlaceBands();
    }

    private static void Show(SceneObject surface, Mesh mesh)
    {
        surface.GetComponent<MeshFilter>()!.Mesh = mesh;
        if (surface.GetComponent<MeshCollider>() is { } collider) collider.Mesh = mesh;
    }

    private static Mesh TurnedInsideOut(Mesh pipe) => new()
    {
        Vertices = pipe.Vertices,
        Uv = pipe.Uv,
        Normals = Utils.FlipNormals(pipe.Normals),
        Triangles = Utils.FlipIndices(pipe.Triangles),
        Bounds = pipe.Bounds,
    };

    private void PlaceBands()
    {
        cachedCircleMeshes.Clear();
        circles.DestroyChildren();
        if (anchors.Length == 0) return;

        var directions = Array.ConvertAll(anchors, anchor => anchor.Direction);
        var count = Steps.Bands(Bands);
        var steps = Steps.Of(new Vector2(Segments, BandSegments));
        if (!LevelBudget.Current.TryDraw(circles, BudgetKind.Objects, count, SceneObject.Name)) return;
        if (!LevelBudget.Current.TryDraw(circles, BudgetKind.Triangles, 2.0 * count * steps.x * steps.y, SceneObject.Name)) return;
        for (var i = 0; i < count; i++) PlaceBand(count > 1 ? (float)i / (count - 1) : 0, directions);
    }

    private void PlaceBand(float part, Vector3[] directions)
    {
        var radius = Radius * (RadiusFalloff.pointCount > 0 ? RadiusFalloff.GetPointAt(part, false).y : 1);
        if (!cachedCircleMeshes.TryGetValue(radius, out var mesh)) cachedCircleMeshes[radius] = mesh = GetCircleMesh(radius);

        var band = Copies.Make(circle, circles);
        band.GetComponent<MeshFilter>()!.SharedMesh = mesh;
        band.GetComponent<MeshRenderer>()!.Enabled = true;

        // An odd number of sides begins with a corner at the top, but a ring with a side.
        var start = Segments % 2 != 0 ? 360f / Segments * 0.5f : 0;
        var turn = AngleFalloff is { pointCount: > 0 } falloff ? falloff.GetPointAt(part, false).y : 1;
        band.Transform.LocalPosition = Curve.GetPointAt(part, false);
        band.Transform.LocalRotation =
            Quaternion.LookRotation(directions.Lerp(part)) * Quaternion.Euler(90, 0, 0) * Quaternion.Euler(0, start - Angle * turn, 0);
    }

    private Mesh GetCircleMesh(float radius) => new CurveMeshBuilder
    {
        Curve = BezierCurve.CreateCircleXz(radius + BandRadius * 0.5f),
        ProfileCurve = BezierCurve.CreateCircleXy(BandRadius),
        WrapWidth = true,
        WrapHeight = true,
        SmoothWidth = Segments >= RoundFrom,
        SmoothHeight = BandSegments >= RoundFrom,
        CurveRotateAngle = 45,
        Segments = new Vector2(Segments, BandSegments),
    }.Build();
}
