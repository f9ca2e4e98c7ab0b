using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Objects;

/// <summary>Saws a hole into a block during the race. When the blade has followed the dashed line, the piece inside falls out.</summary>
public sealed class Saw : Component, IBlockLoaded
{
    private const int MaxResolution = 64;
    private const float DropDepth = 20;

    public SawAnimation blade = null!;

    /// <summary>The dashed line along which the saw cuts.</summary>
    public MeshFilter dashes = null!;
    public ParticleSystem dust = null!;

    [Stored] private BezierCurve path = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 3), true);
    [Stored] private (SceneObject? Inner, SceneObject? Outer) cut;

    /// <summary>Parent of the target when it was cut. Stored, so that a saw that is copied with its target doesn't cut it again.</summary>
    [Stored] private Transform? group;
    private bool loaded;
    private bool triggered;

    [BuilderField][field: Stored] public bool AutoPlay { get; set; } = true;
    [BuilderField][field: Stored] public ProceduralBlock? Target { get; set; }

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [DrawPath(Color = "0xff0000")]
    public BezierCurve Path
    {
        get => path;
        set
        {
            path = value ?? path;
            if (loaded) OnLoaded();
        }
    }

    [BuilderField][field: Stored] public int Resolution { get; set; } = 4;

    /// <summary>Speed of the blade while it advances, in units per second.</summary>
    [BuilderField][field: Stored] public float Speed { get; set; } = 1;

    /// <summary>Strokes per second. The blade advances during one stroke and rests during the next.</summary>
    [BuilderField][field: Stored] public float Frequency { get; set; } = 2;
    [BuilderField][field: Stored] public float Delay { get; set; }

    /// <summary>Saws from below.</summary>
    [BuilderField][field: Stored] public bool Flipped { get; set; }

    [BuilderField]
    public void EnableTrigger()
    {
        triggered = true;
        blade.Active = true;
    }

    private Vector3[] SamplePath()
    {
        var stepsPerSegment = Math.Clamp(Resolution, 1, MaxResolution) * 8;
        return [.. path.ApproximatePoints(stepsPerSegment, true).Where(point => point.IsFinite).Distinct()];
    }

    public void OnLoaded()
    {
        loaded = true;
        var flat = Array.ConvertAll(SamplePath(), point => point.SetY(0));

        // Repeat the first point at the end, to close the path.
        var outline = new Course([.. flat, .. flat.Take(1)]);
        var mesh = outline.Band(width: 0.16f, stripeLength: 0.3f);

        // The mesh has about as many triangles as vertices.
        var fitsBudget = LevelBudget.Current.TryReserve(dashes, BudgetKind.Triangles, mesh.Vertices.Length, Name);
        dashes.SharedMesh = fitsBudget ? mesh : null;
        blade.Transform.LocalPosition = outline.PointAt(0);
        blade.Transform.LocalRotation = Quaternion.LookRotation(outline.PointAt(0.1f) - outline.PointAt(0));
    }

    /// <summary>Splits the target. The inner piece stays in place until the blade has cut all the way round.</summary>
    protected override void Start()
    {
        var height = Transform.Position.y;
        blade.speed = Speed;
        blade.delay = Delay;
        blade.frequency = Frequency;
        blade.Flipped = Flipped;
        blade.OnDone += Drop;
        blade.Setup(SamplePath().Select(point => Transform.TransformPoint(point).SetY(height)));
        blade.Active = AutoPlay || triggered;

        // TryClaim sets the group. It returns false if this saw was copied together with a target that is already cut.
        if (Target is null || !MeshSplitter.TryClaim(Target.SceneObject, ref group)) return;

        cut = MeshSplitter.Split(SceneObject, Target.SceneObject, path, Resolution);
        if (cut.Inner is null) return;
        cut.Inner.Layer = Target.SceneObject.Layer;
        cut.Inner.GetComponent<MeshRenderer>()!.LeavesHole = true;
    }

    /// <summary>Lets the sawn-out piece fall and fade.</summary>
    private void Drop()
    {
        dashes.SceneObject.Active = false;
        if (cut.Inner is not { IsAlive: true } piece) return;

        var renderer = piece.GetComponent<MeshRenderer>()!;
        StirUpDust(renderer.Bounds);

        renderer.KeepsMoving = true;
        var materials = renderer.Materials;
        materials.DOFade(0, 1).Delayed(0.5f).Eased(Ease.InQuad).OwnedBy(piece).OnStart(MakeTransparent);

        // The tween moves the piece in physics steps. With a body, the piece is drawn smoothly between them.
        piece.AddComponent<Rigidbody>().IsKinematic = true;
        piece.Transform.TweenHeight(piece.Transform.Position.y - DropDepth, 1.5f).Eased(Ease.InCubic).On(TweenClock.Physics)
            .OnComplete(() => DestroyLater(piece));

        void MakeTransparent() => Array.ForEach(materials, item => item.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade));
    }

    private void StirUpDust(Bounds hole)
    {
        dust.Transform.Position = hole.center.SetY(Transform.Position.y);
        dust.StartExtents = hole.extents.SetY(0);
        dust.Emit(40);
        Utils.PlayEffect(Sounds.Find("click-clack"), dust.Transform.Position).MinDistance = 5;
    }
}
