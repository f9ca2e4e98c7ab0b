using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Objects;

/// <summary>Which ends of a bumper rail have a round bumper. Levels store these names, so don't rename the members.</summary>
public enum CapType { None, Start, End, Both }

/// <summary>A rail along a curve that throws balls back like a round bumper.</summary>
public sealed class ProceduralBumper : Bumper
{
    private const float BaseHeight = 0.3f, TopHeight = 0.4f, TopHalfWidth = 0.35f;
    private const int SegmentsPerUnit = 2, TrianglesPerSegment = 16;

    /// <summary>Set by the template.</summary>
    public string capPrefab = "";
    public MeshFilter baseMeshFilter = null!;
    public MeshFilter topMeshFilter = null!;

    [Stored] private BezierCurve curve = BezierCurve.CreateQuadrantXz(2);
    [Stored] private CapType capType = CapType.Both;
    [Stored] private Bumper? startCap;
    [Stored] private Bumper? endCap;
    private bool loaded;

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    public BezierCurve Curve { get => curve; set => SetAndBuild(ref curve, value); }

    [BuilderField] public CapType Caps { get => capType; set => SetAndBuild(ref capType, value); }
    [BuilderField] public float MaxForce { get => maxForce; set => SetAndAdjustCaps(out maxForce, value); }
    [BuilderField] public float MinForce { get => minForce; set => SetAndAdjustCaps(out minForce, value); }
    [BuilderField] public float BumperForce { get => bumperForce; set => SetAndAdjustCaps(out bumperForce, value); }

    protected override void Awake()
    {
        var materials = GetComponent<RendererFragment>()!;
        materials.OnLoadedEvent += AdjustCaps;
        materials.Materials.OnValueChanged += _ => AdjustCaps();
        Build();
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        loaded = true;
        Build();
    }

    protected override void OnCollisionEnter(Collision collision) => ThrowBack(collision);

    private void SetAndBuild<T>(ref T setting, T value)
    {
        setting = value;
        if (loaded) Build();
    }

    private void SetAndAdjustCaps(out float force, float value)
    {
        force = value;
        AdjustCaps();
    }

    /// <summary>Rebuilds the rail's meshes and the round bumpers at its ends.</summary>
    public void Build()
    {
        // The rail is divided into segments along its length, but not across its width.
        var segments = Steps.Limit(new Vector2(curve.length * SegmentsPerUnit, 1));
        var triangles = segments.x * TrianglesPerSegment;

        // If the level's budget is used up, build an empty mesh.
        var shown = LevelBudget.Current.TryReserve(this, BudgetKind.Triangles, triangles) ? curve : new BezierCurve([]);
        var topBuilder = CreateBarBuilder(shown, TopHeight);
        topBuilder.ProfileCurve = new([new BezierPoint(Vector3.Right * TopHalfWidth), new BezierPoint(Vector3.Left * TopHalfWidth)]);
        var (topMesh, anchors) = topBuilder.BuildWithAnchors();
        topMeshFilter.SharedMesh = topMesh;
        baseMeshFilter.SharedMesh = CreateBarBuilder(shown, BaseHeight).Build();
        this.GetOrAddComponent<MeshCollider>().Mesh = baseMeshFilter.SharedMesh;
        BumperRenderer = baseMeshFilter.GetComponent<MeshRenderer>();

        DestroyNow(startCap?.SceneObject);
        DestroyNow(endCap?.SceneObject);
        var hasStartCap = anchors.Length > 0 && capType is CapType.Start or CapType.Both;
        var hasEndCap = anchors.Length > 0 && capType is CapType.End or CapType.Both;
        startCap = hasStartCap ? BuildCap(anchors[0].Point) : null;
        endCap = hasEndCap ? BuildCap(anchors[^1].Point) : null;
        AdjustCaps();
        ResetFlashingMaterials();
    }

    /// <summary>Creates a mesh builder for a bar of the given height that stands on the curve.</summary>
    private static CurveMeshBuilder CreateBarBuilder(BezierCurve curve, float height) => new()
    {
        Curve = curve,
        Segments = new Vector2(MathF.Floor(curve.length * SegmentsPerUnit), 1),

        // Raises the bar's upper side. Its thickness then reaches down to the curve.
        CurveSideOffset = new Vector2(0, height),
        Thickness = height,
        MergeAllMeshes = true,
        RenderBottom = true,
        RenderLeft = true,
        RenderRight = true,
        RenderFront = true,
        RenderBack = true,
    };

    public Bumper BuildCap(Vector3 position)
    {
        var cap = TemplateRegistry.Create(capPrefab, Transform);
        cap.Transform.LocalPosition = position;

        // Lets a click on the cap select the rail in the level editor.
        cap.AddComponent<GameObjectEditorHandler>();
        return cap.GetComponent<Bumper>()!;
    }

    public void AdjustCaps()
    {
        if (startCap != null) AdjustCaps(startCap!);
        if (endCap != null) AdjustCaps(endCap!);
    }

    public void AdjustCaps(Bumper cap)
    {
        cap.bumperForce = bumperForce;
        cap.minForce = minForce;
        cap.maxForce = maxForce;
        var top = topMeshFilter.GetComponent<MeshRenderer>()!;
        cap.BumperRenderer!.SharedMaterials = [BumperRenderer!.SharedMaterial!, top.SharedMaterial!];
    }
}
